// The Sponge saturates colours, or takes them towards grey.
#include "TOOLPROJ/brushwork/Frame/LevelTables.h"
#include "TOOLPROJ/brushwork/Frame/Tools.h"
#include "TOOLPROJ/brushwork/Strokes/Stroke.h"
#include "TOOLPROJ/kits/raster/Arithmetic.h"

namespace {
constexpr int32_t kDesaturateItem = 2;
constexpr int32_t kColorPlanes = 3;

// For planes by themselves: half the distance from the middle, and twice the contrast around it.
constexpr LevelTable kDesaturateTable =
    TableOf([](int32_t level) { return 64 + (level + (level >= 128)) / 2; });
constexpr LevelTable kSaturateTable = Adjusted(TableOf([](int32_t level) {
                                                   const int32_t rest = 255 - level;
                                                   return level < 128
                                                              ? int32_t(level * level / 127.5 + 0.5)
                                                              : 255 - int32_t(rest * rest / 127.0 + 0.5);
                                               }),
                                               -1, {149, 175, 179, 186, 187, 196, 197, 204, 208, 234});

// Moves the components of each pixel towards its lightness, or as far away from it.
void SpongeRows(const ShortRect& tile, Rows source, Rows coverage, OutRows result, bool desaturates) {
    for (int32_t row = 0; row < Height(tile); ++row) {
        const uint8_t *in = source.At(row, 0).data, *weights = coverage.At(row, 0).data;
        uint8_t* out = result.At(row, 0).data;
        for (int32_t i = 0; i < Width(tile); ++i, in += kColorPlanes, out += kColorPlanes) {
            const auto [least, most] = std::minmax({in[0], in[1], in[2]});
            const int32_t lightness = (least + most) >> 1;
            for (int32_t plane = 0; plane < kColorPlanes; ++plane) {
                const uint8_t grayer = MixBytes(in[plane], lightness, weights[i]);
                out[plane] = desaturates ? grayer : uint8_t(std::clamp(2 * in[plane] - grayer, 0, 255));
            }
        }
    }
}

class SpongeStroke : public Stroke {
    using Stroke::Stroke;

    Status ApplyTile(const ShortRect& tile) override {
        const bool desaturates = options.modeItem == kDesaturateItem;
        const int32_t planes = CountColorPlanes(*record);
        const ImageMode imageMode = record->imageMode;
        if (planes < kColorPlanes || (imageMode != kRgbMode && imageMode != kCmykMode))
            return ApplyTable(tile, HasLightness() ? 1 : 0, planes,
                              (desaturates ? kDesaturateTable : kSaturateTable).data());
        if (const Status status = AskForPlanes(*record, tile, tile, 0, kColorPlanes)) return status;
        const OutRows coverage = Coverage(*record), result = Output(*record);
        return PaintUnmatted(TransparencyOf(*record).mask, tile, kColorPlanes, Input(*record), coverage,
                             result,
                             [&](Rows source) { SpongeRows(tile, source, coverage, result, desaturates); });
    }
};

using O = PaintToolOptions;
constexpr OptionField kFields[] = {SwitchField(&O::fadeSwitch, 0, 0),
                                   FadeStepsField(4, 100),
                                   SwitchField(&O::fadeSize, 8, 105),
                                   SwitchField(&O::fadeStrength, 12, 106),
                                   SwitchField(&O::pressureSize, 16, 101),
                                   SwitchField(&O::pressureStrength, 20, 102),
                                   BrushField(24, 10),
                                   ModeField(28, kDesaturateItem),
                                   StrengthField(30, 128)};
constexpr OptionsRecord SpongeOptions{.version = 257, .size = 32, .fields = kFields};

constexpr StrokeRules kRules{
    .stamp = StampCoverageToLevel, .redraw = RedrawRule::kBeforeWastedArea, .countsWholeSeconds = true};
} // namespace

const PaintTool kSponge{.code = FourCC("spng"),
                        .id = 16160,
                        .resource = 5370,
                        .shortcut = 'd',
                        .texts = kSpongeTexts,
                        .sliderName = kPressureText,
                        .traits = kUsesBrushes,
                        .options = &SpongeOptions,
                        .modes = &kOwnModes,
                        .contextMenu = ContextMenuKind::kSpongeModes,
                        .begin = RunStroke<SpongeStroke>,
                        .stroke = &kRules,
                        .entry = StrokeEntry};

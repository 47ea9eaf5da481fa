// Burn and Dodge darken and lighten the shadows, the midtones or the highlights.
#include "TOOLPROJ/brushwork/Frame/LevelTables.h"
#include "TOOLPROJ/brushwork/Frame/Tools.h"
#include "TOOLPROJ/brushwork/Strokes/Stroke.h"

namespace {
// What full exposure makes of each level, for the three ranges.
using ToneTables = std::array<LevelTable, 3>;

constexpr LevelTable kSquares = TableOf([](int32_t level) { return (level * level + 127) / 255; });
constexpr ToneTables BurnToneTables = {TableOf([](int32_t level) { return 2 * (level - 127); }),
                                       Adjusted(Adjusted(kSquares, 1, {91, 134, 160, 164, 181, 230, 236}), -1,
                                                {136, 179, 192, 203, 208, 214, 221, 234, 242, 243}),
                                       TableOf([](int32_t level) { return level / 2; })};

// The square root, with a gentler beginning.
constexpr LevelTable kRoots = TableOf([](int32_t level) {
    constexpr std::array kDarkest = {0,  4,  8,  12, 15, 19, 23, 26, 30, 33, 37, 40, 43, 46,
                                     49, 52, 55, 58, 61, 63, 66, 69, 71, 73, 76, 78, 80};
    if (size_t(level) < kDarkest.size()) return kDarkest[size_t(level)];
    int32_t root = level;
    while ((root + 1) * (root + 1) <= 255 * level) ++root;
    return root;
});
constexpr ToneTables DodgeToneTables = {
    TableOf([](int32_t level) { return 128 + level / 2; }),
    Adjusted(kRoots, 1, {31,  40,  44,  79,  87,  93,  99,  108, 112, 116, 120, 127, 131, 134, 137, 140,
                         143, 146, 149, 152, 155, 160, 163, 166, 168, 171, 176, 181, 186, 188, 193, 195,
                         196, 198, 200, 202, 205, 207, 209, 211, 212, 214, 218, 220, 222, 224, 225, 227,
                         229, 231, 233, 235, 237, 239, 241, 243, 245, 247, 249, 251, 253}),
    TableOf([](int32_t level) { return 2 * level - 1; })};

template <const ToneTables& tables> class ToneStroke : public Stroke {
    using Stroke::Stroke;

    Status ApplyTile(const ShortRect& tile) override {
        const size_t range = size_t(options.modeItem - 1);
        return ApplyTable(tile, 0, HasLightness() ? 1 : CountColorPlanes(*record),
                          tables[range < tables.size() ? range : 0].data());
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
                                   ModeField(28),
                                   StrengthField(30, 128)};
constexpr OptionsRecord ToneOptions{.version = 257, .size = 32, .fields = kFields};

constexpr StrokeRules kBurnRules{
    .stamp = StampCoverageBuildUp, .redraw = RedrawRule::kWastedArea, .countsWholeSeconds = true};
constexpr StrokeRules kDodgeRules{.stamp = StampCoverageBuildUp, .redraw = RedrawRule::kWastedArea};
} // namespace

const PaintTool kBurn{.code = FourCC("burn"),
                      .id = 16040,
                      .resource = 5240,
                      .shortcut = 'n',
                      .texts = kBurnTexts,
                      .sliderName = kExposureText,
                      .traits = kUsesBrushes,
                      .options = &ToneOptions,
                      .modes = &kOwnModes,
                      .contextMenu = ContextMenuKind::kToneRanges,
                      .begin = RunStroke<ToneStroke<BurnToneTables>>,
                      .stroke = &kBurnRules,
                      .entry = StrokeEntry};

const PaintTool kDodge{.code = FourCC("dodj"),
                       .id = 16050,
                       .resource = 5250,
                       .shortcut = 'o',
                       .texts = kDodgeTexts,
                       .sliderName = kExposureText,
                       .traits = kUsesBrushes | kForwardsKeys,
                       .options = &ToneOptions,
                       .modes = &kOwnModes,
                       .contextMenu = ContextMenuKind::kToneRanges,
                       .begin = RunStroke<ToneStroke<DodgeToneTables>>,
                       .stroke = &kDodgeRules,
                       .entry = StrokeEntry};

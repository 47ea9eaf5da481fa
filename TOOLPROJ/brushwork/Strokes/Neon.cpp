// The Neon paints a line with a core of the foreground colour in a glow of the background colour.
#include "TOOLPROJ/brushwork/Frame/LevelTables.h"
#include "TOOLPROJ/brushwork/Frame/Tools.h"
#include "TOOLPROJ/brushwork/Strokes/Stroke.h"
#include "TOOLPROJ/kits/raster/Arithmetic.h"
#include "TOOLPROJ/kits/raster/Sampling.h"

namespace {
// The colour for each coverage; the more glow, the later it turns from the halo's to the core's.
LevelTable GlowTable(int32_t glow, int32_t core, int32_t halo) {
    return TableOf([=](int32_t coverage) {
        const bool isHalo = coverage == 0 || glow == 255;
        const int32_t part =
            isHalo ? 0 : int32_t(255 * ComputeSchlickBias((255 - glow) / 255.0, coverage / 255.0));
        return (core * part + halo * (255 - part)) / 255;
    });
}

void GlowRows(const ShortRect& tile, Rows source, Rows coverage, OutRows result, const LevelTable& table) {
    for (int32_t row = 0; row < Height(tile); ++row) {
        const uint8_t *in = source.At(row, 0).data, *weights = coverage.At(row, 0).data;
        uint8_t* out = result.At(row, 0).data;
        for (int32_t i = 0; i < Width(tile); ++i)
            out[i] = uint8_t(Over255(in[i] * (255 - weights[i]) + table[weights[i]] * weights[i]));
    }
}

class NeonStroke : public Stroke {
    using Stroke::Stroke;

    // The slider is the glow here; the dabs are of full strength.
    Status Begin() override {
        BuildGlowTables(std::exchange(options.strength, kFull));
        return kNoError;
    }

    void BuildGlowTables(int32_t glow) {
        for (int32_t plane = 0; plane < record->planes; ++plane)
            tables.push_back(plane < kColorBytes
                                 ? GlowTable(glow, record->foreColor[plane], record->backColor[plane])
                                 : GlowTable(glow, 0, kFull));
    }

    Status ApplyTile(const ShortRect& tile) override {
        if (record->outTransparencyMask) {
            if (const Status status = AskForPlanes(*record, tile, tile, record->outLayerPlanes))
                return status;
            Combine(ImageOps().AddCoverageToAlphaRows, tile, Input(*record), Coverage(*record),
                    Output(*record));
        }
        for (int32_t plane = 0; plane < CountColorPlanes(*record); ++plane) {
            if (const Status status = AskForPlanes(*record, tile, tile, plane)) return status;
            const OutRows coverage = Coverage(*record), result = Output(*record);
            const auto glow = [&](Rows source) {
                GlowRows(tile, source, coverage, result, tables[size_t(plane)]);
            };
            if (const Status status =
                    PaintUnmatted(FixedMaskOf(*record), tile, 1, Input(*record), coverage, result, glow))
                return status;
        }
        return kNoError;
    }

    std::vector<LevelTable> tables; // of each plane
};

constexpr OptionField kFields[] = {SwitchField(&PaintToolOptions::pressureSize, 0, 100), BrushField(8, 10),
                                   StrengthField(12, 200)};
constexpr OptionsRecord NeonToolOptions{
    .version = 0x1100101, .size = 16, .fields = kFields, .keepsPressureEnabled = true};

constexpr StrokeRules kRules{
    .stamp = StampCoverageToLevel, .redraw = RedrawRule::kWastedArea, .countsWholeSeconds = true};
} // namespace

const PaintTool kNeon{.code = FourCC("neon"),
                      .id = 16110,
                      .resource = 5310,
                      .shortcut = 't',
                      .texts = kNeonTexts,
                      .sliderName = kGlowText,
                      .traits = kUsesBrushes | kForwards,
                      .options = &NeonToolOptions,
                      .contextMenu = ContextMenuKind::kDimmedMenu,
                      .begin = RunStroke<NeonStroke>,
                      .stroke = &kRules,
                      .entry = StrokeEntry};

#include "TOOLPROJ/brushwork/Fills/BlendRendering.h"

#include "Platform/Windows/Kernel.h"
#include "TOOLPROJ/brushwork/Fills/BlendIndex.h"
#include "TOOLPROJ/kits/raster/Rows.h"

namespace {
constexpr int32_t kLevels = 256, kFullTurn = 0x10000;

LevelTable BuildOpacityRamp(int32_t opacity, bool foregroundFirst) {
    return TableOf([=](int32_t index) { return opacity * (foregroundFirst ? 255 - index : index) / 255; });
}

HSVColor ToHsv(const uint8_t* color, ImageMode imageMode) {
    uint8_t rgb[3] = {color[0], color[1], color[2]};
    if (imageMode == kLabMode)
        hostGlobals->hostServices->imageModes->ConvertLabToRgbRows(1, 1, rgb, 3, 3, 1, rgb, 3, 3, 1);
    HSVColor hsv;
    host->RGBToHSV({uint16_t(rgb[0] * 257), uint16_t(rgb[1] * 257), uint16_t(rgb[2] * 257)}, &hsv);
    return hsv;
}
} // namespace

BlendRendering::BlendRendering(const FilterRecord& record, const PaintToolOptions& options,
                               PaintModeEngine mode)
    : options(options),
      mode(mode), dissolve{host->GetImageDocInfo(record.hostProc->documentRef)->dissolvePattern,
                           int32_t(GetTickCount())},
      skewCurve(BuildSkewCurve(options.skew)),
      opacityRamp(BuildOpacityRamp(options.strength, options.foregroundFirst)) {
    BuildBlendColorTables(record);
}

void BlendRendering::BuildBlendColorTables(const FilterRecord& record) {
    if (options.colorKind != kTwoColors) return BuildSpectrum(record);
    for (int32_t plane = 0; plane < kColorBytes; ++plane) {
        const int32_t first = record.foreColor[plane], change = record.backColor[plane] - first;
        for (int32_t i = 0; i < kLevels; ++i)
            colorTables[size_t(plane * kLevels + i)] = uint8_t(first + change * i / 255.0);
    }
}

void BlendRendering::BuildSpectrum(const FilterRecord& record) {
    const HSVColor from = ToHsv(record.foreColor, record.imageMode),
                   to = ToHsv(record.backColor, record.imageMode);
    int32_t turn = to.hue - from.hue;
    if (options.colorKind == kClockwiseSpectrum && turn > 0) turn -= kFullTurn;
    if (options.colorKind == kCounterclockwiseSpectrum && turn < 0) turn += kFullTurn;
    uint8_t* const tables = colorTables.data();
    for (int32_t i = 0; i < kLevels; ++i) {
        const double part = i / 255.0;
        RGBColor rgb;
        host->HSVToRGB({uint16_t(from.hue + int32_t(turn * part)),
                        uint16_t(from.saturation + (to.saturation - from.saturation) * part),
                        uint16_t(from.value + (to.value - from.value) * part)},
                       &rgb);
        tables[i] = uint8_t(rgb.red >> 8);
        tables[kLevels + i] = uint8_t(rgb.green >> 8);
        tables[2 * kLevels + i] = uint8_t(rgb.blue >> 8);
        tables[3 * kLevels + i] = kFull; // no black ink
    }
    if (record.imageMode == kLabMode)
        hostGlobals->hostServices->imageModes->ConvertRgbToLabRows(1, kLevels, tables, kLevels, 1, kLevels,
                                                                   tables, kLevels, 1, kLevels);
}

Status BlendRendering::RaiseTransparency(FilterRecord& record, const ShortRect& tile, Rows coverage) const {
    if (const Status status = AskForPlanes(record, tile, tile, record.outLayerPlanes)) return status;
    TileBuffer levels, whole;
    if (!options.transparent) {
        levels.fill(uint8_t(options.strength));
        coverage = {levels.data(), kTileSide};
    }
    Combine(ImageOps().AddCoverageToAlphaRows, tile, Input(record),
            PaintedCoverage(mode, tile, coverage, dissolve, whole), Output(record));
    return kNoError;
}

// With a transparent colour order the index has become the coverage of the foreground colour.
Status BlendRendering::PaintPlanes(FilterRecord& record, const PaintPass& pass, const ShortRect& tile,
                                   Rows index) const {
    if (const Status status = AskForPlanes(record, tile, tile, pass.firstPlane, pass.planes)) return status;
    constexpr uint8_t kNoColor = 0;
    const bool hasColor = pass.firstPlane < kColorBytes;
    const uint8_t* color = hasColor ? &record.foreColor[pass.firstPlane] : &kNoColor;
    const uint8_t* tables = &colorTables[hasColor ? size_t(pass.firstPlane) * kLevels : 0];
    const OutRows result = Output(record);

    const Transparency transparency = TransparencyOfPlanes(record);
    const bool isLabSaturation = pass.mode == kSaturation && record.imageMode == kLabMode;
    // Two colours cover all pixels, whatever their index is.
    const Rows coverage = transparency.isPainted || options.transparent ? index : Rows{};
    return PaintWithin(transparency, pass.mode >= kHue && !isLabSaturation, pass, tile, Input(record),
                       coverage, result, color, [&](Rows pixels) {
                           if (options.transparent)
                               return PaintColor(pass, tile, pixels, index, result, color, dissolve);
                           PaintFromTables(pass, tile, pixels, index, result, tables,
                                           uint8_t(options.strength), dissolve);
                       });
}

Status BlendRendering::RenderBlendTile(FilterRecord& record, const ShortRect& tile, ShortPoint start,
                                       ShortPoint end) const {
    TileBuffer buffer;
    const OutRows index{buffer.data(), kTileSide};
    if (options.radial)
        FillRadialBlendIndex(start, end, tile, index, options.offset, skewCurve,
                             host->GetModifierKeys() & kControlKey);
    else
        FillLinearBlendIndex(start, end, tile, index, skewCurve);

    Status status = kNoError;
    if (options.transparent) {
        ApplyLookupTable(Height(tile), Width(tile), index.data, kTileSide, index.data, kTileSide,
                         opacityRamp.data());
        record.autoMask = false;
        if (record.haveMask)
            status = LimitToSelection(
                record, tile, [&] { return Rows(index); }, index);
    }
    if (!status && record.outTransparencyMask) status = RaiseTransparency(record, tile, index);
    for (const PaintPass& pass : PassesOf(mode, record.imageMode, CountColorPlanes(record)))
        if (!status) status = PaintPlanes(record, pass, tile, index);
    return status ? status : HandBack(record);
}

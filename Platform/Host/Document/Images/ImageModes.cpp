// The Image Mode and Color Calibration suites.
#include "Core/API/ImageDocs.h"
#include "Platform/Host/Document/Images/ColorRows.h"
#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Suites.h"

namespace {
template <class Convert>
void ForEachPixel(int32_t rows, int32_t columns, const uint8_t* src, int32_t srcRowBytes, int32_t srcStep,
                  uint8_t* dst, int32_t dstRowBytes, int32_t dstStep, Convert convert) {
    for (int32_t row = 0; row < rows; ++row, src += srcRowBytes, dst += dstRowBytes)
        for (int32_t x = 0; x < columns; ++x)
            convert(src + ptrdiff_t(x) * srcStep, dst + ptrdiff_t(x) * dstStep);
}

void Put(Rgb color, uint8_t* to, int32_t planeStep) {
    to[0] = color.red, to[planeStep] = color.green, to[2 * planeStep] = color.blue;
}

void ConvertRgbToLabRows(int32_t rows, int32_t columns, const uint8_t* src, int32_t srcRowBytes,
                         int32_t srcStep, int32_t srcPlaneStep, uint8_t* dst, int32_t dstRowBytes,
                         int32_t dstStep, int32_t dstPlaneStep) {
    ForEachPixel(rows, columns, src, srcRowBytes, srcStep, dst, dstRowBytes, dstStep,
                 [=](const uint8_t* from, uint8_t* to) {
                     uint8_t lab[3];
                     LabFromRgb({from[0], from[srcPlaneStep], from[2 * srcPlaneStep]}, lab);
                     Put({lab[0], lab[1], lab[2]}, to, dstPlaneStep);
                 });
}

void ConvertLabToRgbRows(int32_t rows, int32_t columns, const uint8_t* src, int32_t srcRowBytes,
                         int32_t srcStep, int32_t srcPlaneStep, uint8_t* dst, int32_t dstRowBytes,
                         int32_t dstStep, int32_t dstPlaneStep) {
    ForEachPixel(rows, columns, src, srcRowBytes, srcStep, dst, dstRowBytes, dstStep,
                 [=](const uint8_t* from, uint8_t* to) {
                     Put(RgbFromLab(from[0], from[srcPlaneStep], from[2 * srcPlaneStep]), to, dstPlaneStep);
                 });
}

Rgb RgbFromInks(const uint8_t* from, int32_t planeStep) {
    const uint8_t inks[4] = {from[0], from[planeStep], from[2 * planeStep], from[3 * planeStep]};
    return RgbFromCmyk(inks);
}

void ConvertCmykToLabRows(int32_t rows, int32_t columns, const uint8_t* src, int32_t srcRowBytes,
                          int32_t srcStep, int32_t srcPlaneStep, uint8_t* dst, int32_t dstRowBytes,
                          int32_t dstStep, int32_t dstPlaneStep) {
    ForEachPixel(rows, columns, src, srcRowBytes, srcStep, dst, dstRowBytes, dstStep,
                 [=](const uint8_t* from, uint8_t* to) {
                     uint8_t lab[3];
                     LabFromRgb(RgbFromInks(from, srcPlaneStep), lab);
                     Put({lab[0], lab[1], lab[2]}, to, dstPlaneStep);
                 });
}

void ConvertCmykRowsToRgb(int32_t rows, int32_t columns, const uint8_t* src, int32_t srcRowBytes,
                          int32_t srcStep, int32_t srcPlaneStep, uint8_t* dst, int32_t dstRowBytes,
                          int32_t dstStep, int32_t dstPlaneStep) {
    ForEachPixel(
        rows, columns, src, srcRowBytes, srcStep, dst, dstRowBytes, dstStep,
        [=](const uint8_t* from, uint8_t* to) { Put(RgbFromInks(from, srcPlaneStep), to, dstPlaneStep); });
}

void MarkOutOfGamutLabRows(int32_t rows, int32_t columns, const uint8_t* src, int32_t srcRowBytes,
                           int32_t srcStep, int32_t srcPlaneStep, uint8_t* dst, int32_t dstRowBytes) {
    ForEachPixel(rows, columns, src, srcRowBytes, srcStep, dst, dstRowBytes, 1,
                 [=](const uint8_t* from, uint8_t* to) {
                     *to = IsPrintable(from[0], from[srcPlaneStep], from[2 * srcPlaneStep]) ? 0 : 255;
                 });
}

void MarkOutOfGamutRgbRows(int32_t rows, int32_t columns, const uint8_t* src, int32_t srcRowBytes,
                           int32_t srcStep, int32_t srcPlaneStep, uint8_t* dst, int32_t dstRowBytes) {
    ForEachPixel(rows, columns, src, srcRowBytes, srcStep, dst, dstRowBytes, 1,
                 [=](const uint8_t* from, uint8_t* to) {
                     uint8_t lab[3];
                     LabFromRgb({from[0], from[srcPlaneStep], from[2 * srcPlaneStep]}, lab);
                     *to = IsPrintable(lab[0], lab[1], lab[2]) ? 0 : 255;
                 });
}
} // namespace

void BuildImageModeSuites() {
    auto& modes = HostSuite<ImageModeSuite>("Image Mode Suite", 2);
    modes = {ConvertRgbToLabRows, ConvertLabToRgbRows, ConvertCmykToLabRows, MarkOutOfGamutRgbRows,
             MarkOutOfGamutLabRows};
    hostGlobals->hostServices->imageModes = &modes;

    HostSuite<ColorCalibrationSuite>("KTR ZV Color Calibration Suite", 1) = {ConvertCmykRowsToRgb};
}

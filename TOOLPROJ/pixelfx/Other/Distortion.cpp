#include "TOOLPROJ/pixelfx/Other/Distortion.h"

#include "TOOLPROJ/kits/raster/Sampling.h"

#include <algorithm>
#include <cmath>

void FilteredRectInput(FilterRecord& record) {
    record.inRect = record.filterRect;
}

void CopyPixel(const FilterRecord& record, int32_t x, int32_t y, uint8_t* out) {
    const int32_t planes = record.inHiPlane + 1;
    const uint8_t* in = record.inData + ptrdiff_t(y) * record.inRowBytes + x * planes;
    for (int32_t plane = 0; plane < planes; ++plane) out[plane] = in[plane];
}

void SamplePixel(const FilterRecord& record, double x, double y, uint8_t* out) {
    constexpr double kSlope = -0.6;
    const int32_t width = record.inRect.right - record.inRect.left;
    const int32_t height = record.inRect.bottom - record.inRect.top;
    x = std::max(x, 0.0);
    y = std::max(y, 0.0);
    if (record.imageMode == kIndexedMode) { // numbers of colours can't be mixed
        x = std::min(std::floor(x + 0.5), width - 1.0);
        y = std::min(std::floor(y + 0.5), height - 1.0);
    }
    const int32_t column = int32_t(x), row = int32_t(y);
    if (x == column && y == row) return CopyPixel(record, column, row, out);
    const CubicCurve across(float(x - column), kSlope), down(float(y - row), kSlope);
    const int32_t planes = record.inHiPlane + 1;
    const uint8_t* lines[4];
    int32_t columns[4];
    for (int32_t i = 0; i < 4; ++i) {
        lines[i] = record.inData + ptrdiff_t(std::clamp(row - 1 + i, 0, height - 1)) * record.inRowBytes;
        columns[i] = std::clamp(column - 1 + i, 0, width - 1) * planes;
    }
    for (int32_t plane = 0; plane < planes; ++plane) {
        uint8_t block[16];
        for (int32_t i = 0; i < 16; ++i) block[i] = lines[i / 4][columns[i % 4] + plane];
        out[plane] = uint8_t(SampleBicubic(block, across, down));
    }
}

bool ServeNoAntiAlias(FilterDialog& dialog, int32_t box, uint8_t& antiAlias, int32_t item, uint32_t message) {
    if (message == kMsgDialogInit) {
        host->AddCheckBoxItem(dialog.window, box);
        host->SetDialogItemValue(dialog.window, box, !antiAlias);
        return false;
    }
    if (message != kMsgDialogItemHit || item != box) return false;
    BeginChange(dialog);
    antiAlias = host->GetDialogItemValue(dialog.window, box) == 0;
    EndChange(dialog);
    return true;
}

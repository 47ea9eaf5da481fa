#include "TOOLPROJ/pixelfx/Frame/Histograms.h"

#include "Core/API/ZVTOOL.h"
#include "Platform/Windows/Gdi.h"
#include "TOOLPROJ/kits/raster/Color.h"
#include "TOOLPROJ/kits/raster/Matte.h"
#include "TOOLPROJ/pixelfx/Frame/Transparency.h"

#include <algorithm>
#include <cstdlib>
#include <vector>

static int32_t ColorCount(const FilterRecord& record) {
    return record.imageMode == kRgbMode ? 3 : record.imageMode == kCmykMode ? 4 : 0;
}

bool HasAllColors(const FilterRecord& record) {
    const int32_t colors = ColorCount(record);
    if (colors == 0 || record.planes < colors) return false;
    for (int32_t plane = 0; plane < colors; ++plane)
        if (record.hostProc->planeChannelIds[plane] != plane) return false;
    return true;
}

namespace {
struct Pixels {
    const uint8_t* data;
    int32_t rowBytes, rows, columns;
};
} // namespace

// What is seen of the input, in one row and without the white that it lies over. Almost transparent pixels
// tell their colours but roughly.
static Pixels SeenPixels(const FilterRecord& record, const std::vector<uint8_t>& opacities,
                         std::vector<uint8_t>& seen) {
    constexpr uint8_t kSeen = 32;
    const int32_t planes = record.inHiPlane - record.inLoPlane + 1;
    const int32_t rowLength = record.inRect.right - record.inRect.left;
    std::vector<uint8_t> itsOpacities;
    seen.clear();
    for (size_t i = 0; i < opacities.size(); ++i) {
        if (opacities[i] < kSeen) continue;
        const uint8_t* pixel = record.inData + ptrdiff_t(i / size_t(rowLength)) * record.inRowBytes +
                               ptrdiff_t(i % size_t(rowLength)) * planes;
        seen.insert(seen.end(), pixel, pixel + planes);
        itsOpacities.push_back(opacities[i]);
    }
    const auto count = int32_t(itsOpacities.size());
    UnmatteRows(1, count, planes, seen.data(), 0, itsOpacities.data(), 0, seen.data(), 0);
    return {seen.data(), 0, 1, count};
}

// Asks for the planes piece by piece, and calls add(pixels) for each.
template <class Add>
static Status ForEachPiece(FilterRecord& record, int32_t firstPlane, int32_t lastPlane, Add add) {
    const ShortRect& all = record.filterRect;
    record.outRect = {};
    record.inLoPlane = int16_t(firstPlane);
    record.inHiPlane = int16_t(lastPlane);
    std::vector<uint8_t> opacities, seen;
    Status status = kNoError;
    for (int32_t top = all.top; top < all.bottom && !status; top += kMostWorkSide) {
        for (int32_t left = all.left; left < all.right && !status; left += kMostWorkSide) {
            record.inRect = {int16_t(top), int16_t(left),
                             int16_t(std::min<int32_t>(top + kMostWorkSide, all.bottom)),
                             int16_t(std::min<int32_t>(left + kMostWorkSide, all.right))};
            status = record.advanceState();
            if (!status) status = ReadOpacities(record, opacities);
            if (status) break;
            add(opacities.empty() ? Pixels{record.inData, record.inRowBytes, record.inRect.bottom - top,
                                           record.inRect.right - left}
                                  : SeenPixels(record, opacities, seen));
        }
    }
    record.inRect = {};
    return status;
}

Status AddPlaneLevels(FilterRecord& record, int32_t plane, HistogramStats* stats) {
    return ForEachPiece(record, plane, plane, [&](const Pixels& pixels) {
        AddRowsToHistogram(pixels.rows, pixels.columns, pixels.data, pixels.rowBytes, 1, stats);
    });
}

Status CountPlaneLevels(FilterRecord& record, int32_t plane, HistogramStats* stats) {
    ResetHistogram(stats);
    const Status status = AddPlaneLevels(record, plane, stats);
    ComputeHistogramStats(stats);
    return status;
}

Status CountCompositeLevels(FilterRecord& record, HistogramStats* stats) {
    const int32_t colors = ColorCount(record);
    const auto toGray = colors == 3 ? ConvertRgbRowsToGray : ComputeAlphaMeanRows;
    std::vector<uint8_t> gray(size_t(kMostWorkSide) * kMostWorkSide);
    ResetHistogram(stats);
    const Status status = ForEachPiece(record, 0, colors - 1, [&](const Pixels& pixels) {
        const auto& [data, rowBytes, rows, columns] = pixels;
        toGray(rows, columns, data, rowBytes, colors, 1, gray.data(), columns);
        AddRowsToHistogram(rows, columns, gray.data(), columns, 1, stats);
    });
    ComputeHistogramStats(stats);
    return status;
}

void DrawHistogram(HDC dc, const ShortRect& item, const ShortRect& bars, const HistogramStats& stats) {
    SelectObject(dc, GetStockObject(BLACK_PEN));
    SelectObject(dc, GetStockObject(WHITE_BRUSH));
    Rectangle(dc, item.left, item.top, item.right, item.bottom);
    const int32_t columns = bars.right - bars.left;
    const int32_t height = bars.bottom - bars.top;
    if (columns < 2 || stats.displayScale <= 0) return;
    for (int32_t column = 0; column < columns; ++column) {
        const int32_t count = stats.bins[column * 255 / (columns - 1)];
        const int32_t bar =
            int32_t(int64_t(std::min(count, stats.displayScale)) * height / stats.displayScale);
        MoveToEx(dc, bars.left + column, bars.bottom, nullptr);
        LineTo(dc, bars.left + column, bars.bottom - bar);
    }
}

uint8_t FindMedianLevel(const HistogramStats& stats, bool anyHalf) {
    int64_t above = stats.pixelCount, below = 0;
    int64_t smallest = stats.pixelCount;
    uint8_t median = 0;
    for (int32_t level = 0; level < 256; ++level) {
        const int64_t difference = std::abs(above - below);
        if (difference < smallest && (anyHalf || above >= below)) {
            smallest = difference;
            median = uint8_t(level);
        }
        above -= stats.bins[level];
        below += stats.bins[level];
    }
    return median;
}

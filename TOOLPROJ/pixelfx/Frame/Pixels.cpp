#include "TOOLPROJ/pixelfx/Frame/Pixels.h"

#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/kits/raster/Rows.h"
#include "TOOLPROJ/kits/raster/Tiles.h"
#include "TOOLPROJ/pixelfx/Frame/ImageQueries.h"
#include "TOOLPROJ/pixelfx/Frame/Transparency.h"

#include <algorithm>
#include <atomic>

bool IsColor(const FilterRecord& record, int32_t plane) {
    return record.hostProc->planeChannelIds[plane] < host->GetModeChannelCount(record.imageMode);
}

bool IsChroma(const FilterRecord& record, int32_t plane) {
    return record.imageMode == kLabMode && IsColor(record, plane) && plane > 0;
}

bool FiltersColors(const FilterRecord& record) {
    return IsColor(record, 0);
}

int32_t CountColorPlanes(const FilterRecord& record) {
    return record.planes;
}

int32_t CountAllPlanes(const FilterRecord& record) {
    return record.planes + (record.outTransparencyMask ? 1 : 0);
}

static void SelectTogether(FilterRecord& record, int32_t count) {
    record.outHiPlane = int16_t(FiltersColors(record) && record.planes >= count ? count - 1 : 0);
}

void SelectColors(FilterRecord& record) {
    SelectTogether(record, record.imageMode == kRgbMode ? 3 : record.imageMode == kCmykMode ? 4 : 1);
}

void SelectThreePlanes(FilterRecord& record) {
    SelectTogether(record, 3);
}

void SelectAllPlanes(FilterRecord& record) {
    record.outHiPlane = int16_t(std::max(CountAllPlanes(record), 1) - 1);
}

void GrowInput(FilterRecord& record, int32_t margin) {
    const ShortRect& area = record.outRect;
    record.inRect = {int16_t(area.top - margin), int16_t(area.left - margin), int16_t(area.bottom + margin),
                     int16_t(area.right + margin)};
    record.inputPadding = kEdgeReplication;
}

void WholeImageInput(FilterRecord& record) {
    record.inRect = {0, 0, record.imageSize.v, record.imageSize.h};
}

const uint8_t* InputAt(const FilterRecord& record, int32_t row, int32_t column) {
    const int32_t planes = record.inHiPlane - record.inLoPlane + 1;
    return record.inData + ptrdiff_t(row - record.inRect.top) * record.inRowBytes +
           (column - record.inRect.left) * planes;
}

uint8_t* OutputAt(const FilterRecord& record, int32_t row, int32_t column) {
    const int32_t planes = record.outHiPlane - record.outLoPlane + 1;
    return record.outData + ptrdiff_t(row - record.outRect.top) * record.outRowBytes +
           (column - record.outRect.left) * planes;
}

uint8_t ForegroundIn(const FilterRecord& record, int32_t plane) {
    return plane < 4 ? record.foreColor[plane] : 0;
}

uint8_t BackgroundIn(const FilterRecord& record, int32_t plane) {
    return plane < std::min<int32_t>(record.planes, 4) ? record.backColor[plane] : 255;
}

static void RunBands(FilterRecord& record, int32_t byRows, const ShortRect& area, BandWorker worker,
                     void* data) {
    const FilterHostExtension& extension = *record.hostProc;
    ShortRect bands[kMostBands];
    const int32_t limit = std::clamp<int32_t>(extension.bandCount, 1, kMostBands);
    const int32_t count = SplitIntoBands(byRows, limit, &area, bands);
    extension.RunBands(int16_t(count), bands, worker, data);
}

void RunRowBands(FilterRecord& record, const ShortRect& area, BandWorker worker, void* data) {
    RunBands(record, 1, area, worker, data);
}

void RunColumnBands(FilterRecord& record, const ShortRect& area, BandWorker worker, void* data) {
    RunBands(record, 0, area, worker, data);
}

void MapLevels(PixelBlock pixels, const uint8_t* table) {
    ApplyLookupTable(pixels.rows, pixels.columns * pixels.planes, pixels.data, pixels.rowBytes, pixels.data,
                     pixels.rowBytes, table);
}

static ChannelRef MaskFor(const FilterRecord& record, MaskUse use) {
    if (use == MaskUse::kNever || record.isFloating || !IsColor(record, record.outLoPlane)) return {};
    return GetImageMaskChannel(record.hostProc->documentRef);
}

namespace {
struct ChangeJob {
    const std::function<void(PixelBlock pixels, const FilterRecord& record)>& change;
    ChannelRef mask;
    std::atomic<Status> status{kNoError}; // of the bands that failed, any one
};

using TreatTileRect = decltype(MatteTileRect);
struct TreatJob {
    TreatTileRect* treat;
    ChannelRef mask;
    std::atomic<Status> status{kNoError};
};
} // namespace

static Status TreatOutput(const FilterRecord& record, const ShortRect& band, ChannelRef mask,
                          TreatTileRect* treat) {
    const int32_t planes = record.outHiPlane - record.outLoPlane + 1;
    return ForEachTilePart(band, [&](const ShortRect& part) {
        uint8_t* output = OutputAt(record, part.top, part.left);
        return treat(mask, &part, planes, output, record.outRowBytes, output, record.outRowBytes);
    });
}

static void ChangeBand(const ShortRect* band, FilterRecord* record, void* data) {
    ChangeJob& job = *static_cast<ChangeJob*>(data);
    const int32_t planes = record->outHiPlane - record->outLoPlane + 1;
    const PixelBlock pixels{OutputAt(*record, band->top, band->left), record->outRowBytes,
                            band->bottom - band->top, band->right - band->left, planes};
    if (!job.mask) {
        job.change(pixels, *record);
        return;
    }
    Status status = TreatOutput(*record, *band, job.mask, UnmatteTileRect);
    if (!status) {
        job.change(pixels, *record);
        status = TreatOutput(*record, *band, job.mask, MatteTileRect);
    }
    if (status) job.status = status;
}

static void TreatBand(const ShortRect* band, FilterRecord* record, void* data) {
    TreatJob& job = *static_cast<TreatJob*>(data);
    if (const Status status = TreatOutput(*record, *band, job.mask, job.treat)) job.status = status;
}

static Status TreatColors(FilterRecord& record, TreatTileRect* treat) {
    TreatJob job{treat, MaskFor(record, MaskUse::kWithColors)};
    if (job.mask) RunRowBands(record, record.outRect, TreatBand, &job);
    return job.status;
}

Status TakeOffWhite(FilterRecord& record) {
    return TreatColors(record, UnmatteTileRect);
}

Status LayOverWhite(FilterRecord& record) {
    return TreatColors(record, MatteTileRect);
}

Status ChangePixels(FilterRecord& record,
                    const std::function<void(PixelBlock pixels, const FilterRecord& record)>& change,
                    MaskUse maskUse) {
    ChangeJob job{change, MaskFor(record, maskUse)};
    RunRowBands(record, record.outRect, ChangeBand, &job);
    return job.status;
}

Status MapOutput(FilterRecord& record, const uint8_t* table) {
    return ChangePixels(record,
                        [table](PixelBlock pixels, const FilterRecord&) { MapLevels(pixels, table); });
}

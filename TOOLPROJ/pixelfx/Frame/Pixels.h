// The pieces of a filter's pixel work.
#pragma once

#include "Core/API/FilterRecord.h"

#include <functional>

// Which planes are colours of the image. The others are its transparency, and extra channels: selections that
// were kept and are edited, alone or after the colours. Only colours lie over white where an image is
// transparent.
bool IsColor(const FilterRecord& record, int32_t plane);
bool IsChroma(const FilterRecord& record, int32_t plane); // a or b of a Lab image
// Whether there are colours among the planes, not extra channels alone.
bool FiltersColors(const FilterRecord& record);

// Up to which plane the work goes on, with or without the transparency, which is the last.
int32_t CountColorPlanes(const FilterRecord& record);
int32_t CountAllPlanes(const FilterRecord& record);

// For selectPlanes: the colours of a pixel at once in RGB and CMYK images, or the first three planes in any.
// While only extra channels are edited there are no colours, and they are taken one by one.
void SelectColors(FilterRecord& record);
void SelectThreePlanes(FilterRecord& record);
// Each pixel with all its planes, for filters that have to find the same place for all of them.
void SelectAllPlanes(FilterRecord& record);

// For selectInput: the output with a margin, or the whole image. Beyond the image its edge pixels go on.
void GrowInput(FilterRecord& record, int32_t margin);
template <int32_t margin> void InputWithMargin(FilterRecord& record) {
    GrowInput(record, margin);
}
void WholeImageInput(FilterRecord& record);

// A pixel's first byte in the buffers, by its place in the image.
const uint8_t* InputAt(const FilterRecord& record, int32_t row, int32_t column);
uint8_t* OutputAt(const FilterRecord& record, int32_t row, int32_t column);

// What the paint and the background colour have in a plane. The background is opaque.
uint8_t ForegroundIn(const FilterRecord& record, int32_t plane);
uint8_t BackgroundIn(const FilterRecord& record, int32_t plane);

// Cut an area into as many bands as the host wants and return when the worker has computed them all.
void RunRowBands(FilterRecord& record, const ShortRect& area, BandWorker worker, void* data = nullptr);
void RunColumnBands(FilterRecord& record, const ShortRect& area, BandWorker worker, void* data = nullptr);
// As a filter's whole work on the output's rectangle.
template <BandWorker worker> Status WorkInBands(FilterRecord& record) {
    RunRowBands(record, record.outRect, worker);
    return kNoError;
}

// Pixels of the output to be changed in place, with `planes` interleaved bytes each.
struct PixelBlock {
    uint8_t* data;
    int32_t rowBytes;
    int32_t rows, columns, planes;
};
// Replaces every byte by the table's entry for it.
void MapLevels(PixelBlock pixels, const uint8_t* table);

using PixelChange = void (*)(PixelBlock pixels, const FilterRecord& record);

// An image with a transparency channel keeps its colours laid over white; a change of colours has to take
// them off it. Extra channels and floating selections aren't laid over anything.
enum class MaskUse { kNever, kWithColors };

// Changes the present pixels of the output's rectangle, band by band.
Status ChangePixels(FilterRecord& record,
                    const std::function<void(PixelBlock pixels, const FilterRecord& record)>& change,
                    MaskUse maskUse = MaskUse::kWithColors);
template <PixelChange change, MaskUse maskUse = MaskUse::kWithColors>
Status ChangeInPlace(FilterRecord& record) {
    return ChangePixels(record, change, maskUse);
}
// For tables that are chosen by the plane.
Status MapOutput(FilterRecord& record, const uint8_t* table);

// How often each level occurs in the area to be filtered, for dialogs that show it.
#pragma once

#include "Core/API/FilterRecord.h"
#include "TOOLPROJ/kits/raster/Histogram.h"

// Whether the filtered planes are all the colours of an RGB or CMYK image, which make one grey value.
bool HasAllColors(const FilterRecord& record);

// Of one plane, and of the grey value of the colours together.
Status CountPlaneLevels(FilterRecord& record, int32_t plane, HistogramStats* stats);
Status CountCompositeLevels(FilterRecord& record, HistogramStats* stats);

// Draws an item with a bar for each level, as high as `bars` at the most.
void DrawHistogram(HDC dc, const ShortRect& item, const ShortRect& bars, const HistogramStats& stats);

// The level that best divides the pixels into two halves, those below it and the others. The lower half may
// be the larger one only when `anyHalf` is set; 0 when there is no such level.
uint8_t FindMedianLevel(const HistogramStats& stats, bool anyHalf);

// Adds one to the statistics without starting them afresh; ComputeHistogramStats ends it.
Status AddPlaneLevels(FilterRecord& record, int32_t plane, HistogramStats* stats);

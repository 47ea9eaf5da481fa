// What the distortion filters share: a pixel of the output takes the input of another place. Places count
// from the top left pixel of the filtered rectangle, which is all input.
#pragma once

#include "TOOLPROJ/pixelfx/Frame/Filter.h"

// For selectInput: the whole filtered rectangle.
void FilteredRectInput(FilterRecord& record);

// Give an output pixel the input at a place inside the rectangle: the pixel there, or the value between the
// pixels by cubic convolution.
void CopyPixel(const FilterRecord& record, int32_t x, int32_t y, uint8_t* out);
void SamplePixel(const FilterRecord& record, double x, double y, uint8_t* out);

// Serves a check box "No Anti-Alias", which shows the opposite of the setting. For dialog handlers.
bool ServeNoAntiAlias(FilterDialog& dialog, int32_t box, uint8_t& antiAlias, int32_t item, uint32_t message);

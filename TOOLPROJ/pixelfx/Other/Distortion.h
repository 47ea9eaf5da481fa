// What the distortion filters share: a pixel of the output takes the input of another place. Places count
// from the top left pixel of the filtered rectangle, which is all input.
#pragma once

#include "TOOLPROJ/pixelfx/Frame/Filter.h"

// For selectInput: the whole filtered rectangle.
void FilteredRectInput(FilterRecord& record);

// The input at a place inside the rectangle, between its pixels by cubic convolution.
uint8_t SampleInput(const FilterRecord& record, double x, double y);
uint8_t InputPixel(const FilterRecord& record, int32_t x, int32_t y);

// Serves a check box "No Anti-Alias", which shows the opposite of the setting. For dialog handlers.
bool ServeNoAntiAlias(FilterDialog& dialog, int32_t box, uint8_t& antiAlias, int32_t item, uint32_t message);

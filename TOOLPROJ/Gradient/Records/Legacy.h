// The layout in which older documents keep a gradient, and both layouts in the other byte order.
#pragma once

#include "TOOLPROJ/Gradient/Records/Gradient.h"

// Empty for data that is no whole record.
std::optional<Gradient> ConvertLegacyGradient(const void* data, int32_t size);

std::vector<uint8_t> MakeLegacyGradient(const Gradient& gradient);

// Brings a record of either layout from the other byte order into this machine's, as far as the data goes.
void SwapStoredGradient(void* data, int32_t size);

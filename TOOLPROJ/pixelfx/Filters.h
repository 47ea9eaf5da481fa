#pragma once

#include "TOOLPROJ/pixelfx/Frame/Filter.h"

// All filters that the module serves, in the order in which they are registered.
std::span<const Filter* const> AllFilters();

// Null when there is none with that property list.
const Filter* FindFilter(int32_t propertyListId);

#pragma once

#include "Platform/GraphicsFilters/Support/Writing/Device.h"

// The outlines of a text's letters, in the installed font that comes nearest.
filters::Path OutlinesOf(const filters::writing::Text& text);

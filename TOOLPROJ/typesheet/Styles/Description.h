// Attributes in words, as the Styles page shows them.
#pragma once

#include "TOOLPROJ/typesheet/Attributes/TypeAttributes.h"

#include <string>

// Of the side that the palette shows: what the selection adds to its style, then a line for the style and
// for each of its bases.
std::string DescribeTypeAttributes(TypeAttributes attributes);

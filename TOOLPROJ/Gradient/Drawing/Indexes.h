// A gradient pixel by pixel: for each, its entry of the full ramp.
#pragma once

#include "TOOLPROJ/Gradient/Drawing/ByteMap.h"
#include "TOOLPROJ/Gradient/Drawing/Layout.h"

// For a rectangle of the device; a pixel is the same whichever rectangle it is asked for in.
ByteMap BuildIndexMap(const Gradient& gradient, const FillLayout& layout, const PixelRect& pixels);

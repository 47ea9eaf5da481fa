// Drawing lines with pens.
#pragma once

#include "Platform/Windows/Gdi/DeviceContext.h"

namespace gdi {

// Draws figures, given in device coordinates, with the context's pen.
void Stroke(DeviceContext& dc, const Outline& outline);

// The figures that the context's pen covers, to be filled with WINDING.
Outline Widen(const DeviceContext& dc, const Outline& outline);

// In pixels, and never less than one.
double PenWidth(const DeviceContext& dc);

// Lengths of the parts that a dashed pen draws and leaves out, in turn; none for other pens. In pixels, as
// pens one pixel wide take them, or in logical units.
std::vector<double> PenDashes(const DeviceContext& dc, bool inPixels);

} // namespace gdi

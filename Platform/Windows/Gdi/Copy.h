// Copying pixels from one picture to another.
#pragma once

#include "Platform/Windows/Gdi/DeviceContext.h"

namespace gdi {

struct PixelSource {
    const Pixels* pixels;
    RECT box;        // a side of a negative length mirrors
    bool monochrome; // 0 and 1 stand for the text and background colours of where they go
    Rgb background;  // becomes 1 where colours go into a monochrome bitmap
};

// Combines pixels of the source's box with the context's, by a ternary operation. The matrix leads from the
// source's pixels to device coordinates.
void CopyPixels(DeviceContext& dc, const Matrix& toDevice, const PixelSource& source, DWORD operation);

// The same for a logical rectangle, of which a side of a negative length mirrors. A metafile's context
// records it.
void CopyInto(DeviceContext& dc, const RECT& to, const PixelSource& source, DWORD operation);

} // namespace gdi

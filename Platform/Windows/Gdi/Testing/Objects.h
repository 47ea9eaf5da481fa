// What tests look at behind the handles.
#pragma once

#include "Platform/Windows/Gdi/Draw.h"
#include "Platform/Windows/Gdi/Scan.h"

// How many objects, contexts and metafiles exist. A program that cleans up after itself leaves the number as
// it was.
inline size_t CountDrawingObjects() {
    gdi::StockBitmap(); // is made when it is needed first, like all that always exist
    return gdi::Objects().Count();
}

inline HRGN RegionOfEllipse(int left, int top, int right, int bottom) {
    // Half a pixel back, since a pixel stands for a point.
    const gdi::Vector from{left - 0.5, top - 0.5}, to{right - 0.5, bottom - 0.5};
    gdi::Path path;
    gdi::AddRoundRectangle(path, from, to, to - from);
    return gdi::Add<HRGN>(std::make_unique<gdi::Region>(gdi::AreaInside(gdi::Flatten(path), ALTERNATE)));
}

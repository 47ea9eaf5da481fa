// The pointer in the view.
#pragma once

#include "Core/API/Input.h"

// Whether the pointer is a pen that tells its pressure.
struct Tablet {
    bool isThere = false;
};

// The point of the page where the pointer is, finer than a pixel and without snapping.
ZVFixedPoint PointerOnPage();

// Operations that modules get too: Core/API/Input.h tells what they do.
void SnapClickPoint(ZVFixedPoint* point);
void TrackRubberBand(FixedRect* bounds);
void SetTrackingOrigin(const ZVFixedPoint* point);

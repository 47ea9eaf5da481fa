// The view's matrix, pen and inks in a filter's terms.
#pragma once

#include "Core/API/Drawing.h"
#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/kits/exportfilter/Records.h"

inline ViewSettings& Settings() {
    return *hostGlobals->currentView->settings;
}

// x' = a x + c y + e, y' = b x + d y + f.
struct PageMatrix {
    double a = 1, b = 0, c = 0, d = 1, e = 0, f = 0;

    PathPoint operator()(PathPoint p) const { return {a * p.x + c * p.y + e, b * p.x + d * p.y + f}; }

    // Applies `first` before this one.
    PageMatrix After(const PageMatrix& first) const {
        const PathPoint origin = (*this)({first.e, first.f});
        return {a * first.a + c * first.b,
                b * first.a + d * first.b,
                a * first.c + c * first.d,
                b * first.c + d * first.d,
                origin.x,
                origin.y};
    }
};

// From the points of the object that is drawn to the filter's pixels.
PageMatrix GetViewMatrix();

LineState CurrentLineState();
void SetInkColor(const ViewInk& ink, bool forStroke);

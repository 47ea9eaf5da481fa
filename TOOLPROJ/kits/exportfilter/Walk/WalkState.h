// What the page walk and its hooks share.
#pragma once

#include "Core/API/Drawing.h"
#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/kits/exportfilter/Walk/PageWalk.h"

struct WalkState {
    CExportFilter* filter = nullptr;
    const ExportPortRecord* port = nullptr;
    RendererRef renderer;
    PageRef page;
    double pageScale = 1; // pixels for a point
    HookTable hookTable;
    bool isCanceled = false;

    // What one hook leaves for another.
    bool isInClipGroup = false;
    bool closesPath = false;
    double leading = 0;
    Fixed characterSpacing = 0, wordSpacing = 0;
};
extern WalkState walk;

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

// Asks the host; once it said so, error 3 is on the stack.
bool HasUserCanceled();

// What the page walk and its hooks share. The host calls the hooks without telling whom they serve, so it
// lies in one place for all; a module makes one walk at a time.
#pragma once

#include "TOOLPROJ/kits/exportfilter/Walk/PageWalk.h"
#include "TOOLPROJ/kits/exportfilter/Walk/ViewState.h"

struct WalkState {
    CExportFilter* filter = nullptr;
    const ExportPortRecord* port = nullptr;
    RendererRef renderer;
    PageRef page;
    double pageScale = 1; // pixels for a point
    HookTable hookTable;
    bool isCanceled = false;
    double pictured = 0; // pixels of this page that came as images

    // What one hook leaves for another.
    bool isInClipGroup = false;
    bool closesPath = false;
    double leading = 0;
    Fixed characterSpacing = 0, wordSpacing = 0;
};
extern WalkState walk;

// Asks the host; once it said so, error 3 is on the stack.
bool HasUserCanceled();

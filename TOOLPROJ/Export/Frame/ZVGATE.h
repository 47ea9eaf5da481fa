// The gate stands between the host's drawing and a filter: OpenExportGate, then SelectExportPage and
// ExportCurrentPage for each page, then CloseExportGate. One is open at a time.
#pragma once

#include "TOOLPROJ/Export/Frame/Bypass.h"
#include "TOOLPROJ/Export/Frame/EXFILTER.h"

// After false the view is as it was, and nothing is to be closed.
bool OpenExportGate(CExportFilter& filter, const AIExportOptions& options);
void CloseExportGate();

int32_t CountExportPages();
void SelectExportPage(int32_t number); // from 1
bool ExportCurrentPage();

// For a filter's InstallHooks. Ovals that aren't taken come as curves.
void InstallReplacements(BypassTable& table, bool takesOvals);

// From the points of what is being drawn to those of the page.
struct PageTransform {
    double m[18] = {1, 0, 0, 0, 1, 0, 0, 0, 1};

    PathPoint operator()(PathPoint p) const {
        return {m[0] * p.x + m[3] * p.y + m[6], m[1] * p.x + m[4] * p.y + m[7]};
    }
};
PageTransform GetCurrentTransform();

struct OrvaneGate {
    CExportFilter* m_pExportFilter = nullptr;
    const AIExportOptions* m_pExportOptions = nullptr;
    RendererRef m_pViewBuffer;
    PageRef m_iCurrentPageId;
    BypassTable bypasses;
    bool hostDrawsText = false;
};
extern OrvaneGate gate;

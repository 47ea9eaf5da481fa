// The gate stands between the host's drawing and a filter. An export makes one and has each page drawn
// through it; the view is as it was when the gate goes. One is open at a time.
#pragma once

#include "TOOLPROJ/Export/Frame/Bypass.h"
#include "TOOLPROJ/Export/Frame/EXFILTER.h"

class OrvaneGate {
public:
    OrvaneGate(CExportFilter& filter, const AIExportOptions& options)
        : m_pExportFilter(filter), m_pExportOptions(options) {}
    OrvaneGate(const OrvaneGate&) = delete;
    ~OrvaneGate() { CloseExportGate(); }

    // First of all; after false nothing can be exported.
    bool OpenExportGate();
    static bool IsOpen() { return open; }

    static int32_t CountExportPages();
    void SelectExportPage(int32_t number); // from 1
    bool ExportCurrentPage();

    // For the procedures in the view, which get no argument that could bring the gate along.
    static OrvaneGate& Current() { return *open; }
    CExportFilter& Filter() const { return m_pExportFilter; }
    const AIExportOptions& Options() const { return m_pExportOptions; }
    const BypassTable& Bypasses() const { return bypasses; }
    bool hostDrawsText = false;

private:
    void CloseExportGate();
    bool DrawPage(const FixedRect& frame);
    double Scale() const { return m_pExportOptions.OutputPrecisionDPI() / 72.0; }

    CExportFilter& m_pExportFilter;
    const AIExportOptions& m_pExportOptions;
    RendererRef m_pViewBuffer;
    PageRef m_iCurrentPageId;
    BypassTable bypasses;

    // The view before.
    int32_t documentState = 0;
    Fixed scaleH = 0, scaleV = 0;
    ZVFixedPoint origin{};

    static inline OrvaneGate* open = nullptr;
};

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

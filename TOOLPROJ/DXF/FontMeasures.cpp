#include "TOOLPROJ/DXF/FontMeasures.h"

#include "Core/API/Drawing.h"
#include "Core/API/ZVTOOL.h"
#include "Platform/Windows/Gdi.h"

// A large size, since the measures are whole pixels.
constexpr double kMeasuredSize = 100; // points

double FontMeasures::CapitalHeight() const {
    const double height = ascent - internalLeading;
    return hasFamily && ascent > 1 ? height / ascent : height * ascent;
}

FontMeasures MeasureFont(int16_t font) {
    const ObjectDrawProcs& view = *hostGlobals->currentView->objectProcs;
    SavedTextFont saved;
    TEXTMETRICA metrics{};
    const HDC context = view.BeginViewDrawing();
    host->SaveTextFont(&saved);
    host->SetTextFont(host->ConvertDoubleToFixed(kMeasuredSize), font, 0);
    GetTextMetricsA(context, &metrics);
    host->RestoreTextFont(&saved);
    view.EndViewDrawing();
    return {metrics.tmAscent / kMeasuredSize, metrics.tmDescent / kMeasuredSize,
            metrics.tmInternalLeading / kMeasuredSize, metrics.tmExternalLeading / kMeasuredSize,
            metrics.tmPitchAndFamily >> 4 != 0};
}

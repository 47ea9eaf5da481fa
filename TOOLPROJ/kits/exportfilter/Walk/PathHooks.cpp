// Paths and clips on their way to the filter.
#include "TOOLPROJ/kits/exportfilter/Walk/WalkState.h"

namespace {
// Answers whether any segment came of them.
bool AddParts(const PathPoint* points, const int32_t* counts, int16_t parts, bool isCurved) {
    CExportFilter& filter = *walk.filter;
    const PageMatrix toPage = GetViewMatrix();
    bool hasSegments = false;
    for (int16_t part = 0; part < parts; ++part) {
        const int32_t count = counts[part];
        if (count < 1) continue;
        filter.MoveTo(toPage(points[0]));
        if (isCurved)
            for (int32_t i = 1; i + 2 < count; i += 4)
                hasSegments |=
                    filter.CurveTo(toPage(points[i]), toPage(points[i + 1]), toPage(points[i + 2]));
        else
            for (int32_t i = 1; i < count; ++i) hasSegments |= filter.LineTo(toPage(points[i]));
        points += count;
    }
    return hasSegments;
}

int32_t SetClipHook() {
    walk.filter->ClipPath(!Settings().nonZeroWinding);
    walk.filter->PaintPath(kPaintNothing);
    return 1;
}

// Sets the colours and the line state for what is drawn, and answers how the path is painted.
int32_t PreparePainting(int32_t kind) {
    const ViewSettings& settings = Settings();
    const int32_t fill = settings.nonZeroWinding ? kPaintNonZero : kPaintEvenOdd;
    if (kind & kDrawFillWithPen) {
        SetInkColor(settings.pen, false);
        return fill;
    }
    int32_t mode = 0;
    if (kind & kDrawFrame) {
        SetInkColor(settings.pen, true);
        mode |= kPaintStroke | (walk.closesPath ? kPaintClosed : 0);
    }
    if (kind & kDrawFill) {
        SetInkColor(settings.fill, false);
        mode |= fill;
    }
    if (kind & kDrawFrame) {
        const LineState line = CurrentLineState();
        walk.filter->SetLineState(&line);
    }
    return mode ? mode : kPaintNothing;
}

template <bool kIsCurved>
int32_t PathHook(int32_t kind, const PathPoint* points, const int32_t* counts, int16_t parts) {
    if (!kind || parts < 1) return 0;
    if (kind & kDrawClip) {
        AddParts(points, counts, parts, kIsCurved);
        if (!walk.isInClipGroup) SetClipHook();
        return 0;
    }
    const int32_t mode = PreparePainting(kind);
    walk.filter->PaintPath(AddParts(points, counts, parts, kIsCurved) ? mode : kPaintNothing);
    return 0;
}

// Filters stroke with a round pen of one colour; the host makes shapes of all other lines.
int32_t StrokeShapeHook(int32_t closed) {
    const ViewSettings& settings = Settings();
    const bool isPlain =
        settings.lineStyle == 1 && (settings.pen.kind == kFillColor || !settings.pen.visible) &&
        settings.penWidth == settings.penHeight && !settings.hasDash && (closed || !settings.hasArrows);
    walk.closesPath = isPlain && closed;
    return !isPlain;
}

int32_t BeginClipHook() {
    walk.filter->BeginClip();
    walk.isInClipGroup = true;
    return 0;
}

int32_t EndClipHook() {
    walk.isInClipGroup = false;
    walk.filter->EndClip();
    return 0;
}
} // namespace

void InstallPathHooks(HookTable& table) {
    ViewDrawProcs& procs = *hostGlobals->currentView->drawProcs;
    table.InstallHook(procs.DrawViewCurves, PathHook<true>);
    table.InstallHook(procs.DrawViewPolygons, PathHook<false>);
    table.InstallHook(procs.NeedsStrokeShape, StrokeShapeHook);
    table.InstallHook(procs.BeginViewClip, BeginClipHook);
    table.InstallHook(procs.SetViewClip, SetClipHook);
    table.InstallHook(procs.EndViewClip, EndClipHook);
}

// The editor is drawn in the inverting mode, so drawing the same picture again takes it away. Only the frame
// of an object without a gradient has a colour of its own, and is painted over.
#include "TOOLPROJ/Gradient/Drawing/Layout.h"
#include "TOOLPROJ/Gradient/Editing/Editor.h"
#include "TOOLPROJ/kits/owners/Scopes.h"

namespace {

using Picture = GradientEditSession::Picture;

bool IsPlaceholder(const GradientDescription& description) {
    if (description.kind == kGradientNone) return true;
    if (description.isColor || description.startOpacity != description.endOpacity) return false;
    return description.startOpacity == kNoOpacity ||
           FromFixed(description.firstPercent) == FromFixed(description.secondPercent);
}

HandleLayout HandlesOf(const Picture& picture) {
    Fixed horizontal, vertical;
    View().GetViewScale(&horizontal, &vertical);
    HandleLayout layout =
        ComputeGradientPoints(picture.description, picture.bounds, FromFixed(std::max(horizontal, 1)));
    if (IsPlaceholder(picture.description)) layout.kind = kGradientNone;
    return layout;
}

void DrawRect(int32_t kind, const Box& box) {
    const FixedRect rect = ToFixed(box);
    View().DrawViewRect(kind, &rect);
}

void DrawOval(int32_t kind, const Box& box) {
    const FixedRect rect = ToFixed(box);
    View().DrawViewOval(kind, &rect);
}

void DrawLine(Point from, Point to) {
    View().DrawViewLine(ToFixed(from), ToFixed(to));
}

void DrawSpiralArm(const HandleLayout& layout, double position) {
    const Contour arm = layout.SpiralArm(position);
    for (size_t i = 1; i < arm.size(); ++i) DrawLine(arm[i - 1], arm[i]);
}

void DrawGradientHandles(const HandleLayout& layout, const GradientDescription& description) {
    DrawRect(kDrawFrame, layout.SquareAt(layout.first));
    for (const Point stop : layout.stops) DrawOval(kDrawFill, layout.SquareAt(stop));
    if (layout.kind == kGradientSpiral) {
        for (int32_t i = 0; i < description.stopCount; ++i) DrawSpiralArm(layout, description.positions[i]);
        DrawSpiralArm(layout, 0);
        DrawRect(kDrawFrame, layout.SquareAt(layout.SpiralEnd()));
        return;
    }
    DrawRect(kDrawFill, layout.SquareAt(layout.second));
    if (layout.kind == kGradientRadial && !(layout.flags & kGradientFullSweep))
        DrawRect(kDrawFrame, layout.SquareAt(layout.MirrorPoint()));
}

void DrawGuide(const HandleLayout& layout) {
    if (IsSweepKind(layout.kind)) DrawOval(kDrawFrame, Box::Around(layout.first, layout.GuideRadius()));
    if (layout.kind == kGradientDirectional) DrawLine(layout.first, layout.second);
    if (!IsRingKind(layout.kind)) return;
    const Box inner = Box::Around(layout.first, layout.second);
    if (layout.kind == kGradientElliptical) DrawOval(kDrawFrame, inner);
    DrawRect(kDrawFrame, inner);
    for (const double end : {0, 1}) DrawRect(kDrawFill, layout.SquareAt(layout.OnStopLine(end)));
    DrawLine(layout.OnStopLine(0), layout.OnStopLine(1));
    DrawRect(kDrawFrame, layout.bounds);
}

// The bounds alone, with their corners marked.
void DrawPlaceholder(const HandleLayout& layout) {
    ColorSpec blue;
    host->MakeColorFromRGB({0, 0, 0xffff}, &blue);
    View().SetViewMode(kDrawNormal);
    View().SetViewPen(kFillColor, &blue, sizeof blue, nullptr);
    View().SetViewFill(kFillColor, &blue, sizeof blue, nullptr);
    DrawRect(kDrawFrame, layout.bounds);
    const Contour corners = layout.bounds.Corners();
    for (size_t i = 1; i < corners.size(); ++i)
        DrawRect(kDrawFill, Box::Around(corners[i], 4 / layout.scale + 1));
}

void DrawGradientEditor(const Picture& picture, const Matrix& matrix) {
    const ObjectDrawProcs& bracket = *hostGlobals->currentView->objectProcs;
    bracket.BeginViewDrawing();
    const OnExit end(bracket.EndViewDrawing);
    const KeptViewState kept;
    const HandleLayout layout = HandlesOf(picture);
    View().ResetViewDrawing();
    View().SetViewMode(kDrawInverted);
    View().SetViewPenSize(ToFixed(1 / layout.scale), ToFixed(1 / layout.scale));
    ViewState().hasMatrix = 1;
    ViewState().matrix = matrix;
    if (layout.kind == kGradientNone) return DrawPlaceholder(layout);
    DrawGradientHandles(layout, picture.description);
    DrawGuide(layout);
}

} // namespace

HandleLayout CurrentHandles() {
    const GradientEditSession& session = *CurrentSession();
    return HandlesOf({session.description, FillBoundsOf(session.object)});
}

void RestoreGradientEditor() {
    const GradientEditSession* session = CurrentSession();
    if (session && session->shown) DrawGradientEditor(*session->shown, session->matrix);
}

void RefreshGradientEditor(bool shows) {
    GradientEditSession* session = CurrentSession();
    if (!session) return;
    if (session->shown && HandlesOf(*session->shown).kind == kGradientNone)
        host->InvalidateObject(session->object, true);
    else
        RestoreGradientEditor();
    session->shown.reset();
    if (!shows) return;
    const Box bounds = FillBoundsOf(session->object);
    GradientDescription& description = session->description;
    if (const HandleLayout layout = CurrentHandles(); IsSweepKind(layout.kind))
        description.secondPercent = PointToBoundsPercent(layout.second, bounds);
    session->shown = {description, bounds};
    RestoreGradientEditor();
}

#include "TOOLPROJ/Extrude/Drawing/View.h"

#include "TOOLPROJ/Extrude/Shading/HostColors.h"

namespace extrude {
void UseThinPen() {
    ViewState().lineStyle = 1;
    ViewProcedures().SetViewPenSize(1, 1);
    ViewProcedures().SetViewArrows(0);
    ViewProcedures().SetViewDashes(0);
}

void UsePenColor(RGBColor color) {
    const ColorSpec spec = HostColorOf(color);
    ViewProcedures().SetViewPen(kFillColor, &spec, sizeof spec, nullptr);
}

FeedbackDrawing::FeedbackDrawing(ObjectRef object) : object(object) {
    hostGlobals->currentView->objectProcs->BeginViewDrawing();
    hostGlobals->currentView->objectProcs->BeginObjectDrawing(object, &state);
    ViewProcedures().SetViewMode(kDrawInverted);
    UseThinPen();
    UsePenColor({0, 0, 0xffff});
}

FeedbackDrawing::~FeedbackDrawing() {
    hostGlobals->currentView->objectProcs->EndObjectDrawing(kDrawFrameAndFill, object, &state);
    hostGlobals->currentView->objectProcs->EndViewDrawing();
}
} // namespace extrude

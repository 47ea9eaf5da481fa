#include "Platform/Host/Document/Views/Sketch.h"

#include "Platform/Host/Document/Views/Paths.h"
#include "Platform/Host/Document/Views/View.h"
#include "Platform/Host/Document/Views/Window.h"
#include "Platform/Windows/User.h"

namespace {
// In place of whatever would be painted.
void DrawLines(int32_t kind, const ViewPath& path) {
    const View& view = CurrentView();
    const ViewSettings& settings = view.settings;
    const bool keepsPen = view.sketch != Sketch::kOutlines && kind & kDrawFrame && settings.lineStyle &&
                          settings.pen.visible && settings.pen.kind == kFillColor;
    if (keepsPen)
        LowerPath(kDrawFrame, path);
    else
        DrawThinLine(path);
}

// The modules that own objects look at these.
void TellModules(Sketch sketch) {
    hostGlobals->currentView->outlineView = sketch == Sketch::kOutlines;
    hostGlobals->draftDrawing = sketch == Sketch::kDraft;
    hostGlobals->quickDrawing = sketch == Sketch::kQuick;
}
} // namespace

Sketch ChosenSketch() {
    return CurrentView().sketch;
}

void ChooseSketch(Sketch sketch) {
    CurrentView().sketch = sketch;
    if (Document* const document = CurrentDocument()) InvalidateRect(DrawingView(*document), nullptr, false);
}

Sketch DrawnSketch() {
    return CurrentView().isSketched ? CurrentView().sketch : Sketch::kNone;
}

void DrawThinLine(const ViewPath& path) {
    View& view = CurrentView();
    ViewSettings before;
    view.drawProcs.SaveViewDrawing(&before);
    view.drawProcs.ResetViewPen();
    view.settings.penWidth = view.settings.penHeight = 0; // the thinnest that there is
    LowerPath(kDrawFrame, path);
    view.drawProcs.RestoreViewDrawing(&before);
}

SketchedView::SketchedView() {
    View& view = CurrentView();
    view.isSketched = view.sketch != Sketch::kNone;
    if (!view.isSketched) return;
    TellModules(view.sketch);
    if (view.sketch != Sketch::kDraft) view.takesPath = DrawLines;
    view.capturesLetters = view.sketch == Sketch::kOutlines;
}

SketchedView::~SketchedView() {
    View& view = CurrentView();
    if (!view.isSketched) return;
    view.isSketched = view.capturesLetters = false;
    view.takesPath = nullptr;
    TellModules(Sketch::kNone);
}

#include "Platform/Host/Document/Views/Sketch.h"

#include "Platform/Host/Document/Views/Paths.h"
#include "Platform/Host/Document/Views/View.h"
#include "Platform/Host/Document/Views/Window.h"
#include "Platform/Windows/User.h"

Sketch ChosenSketch() {
    return CurrentView().sketch;
}

void ChooseSketch(Sketch sketch) {
    CurrentView().sketch = sketch;
    if (Document* const document = CurrentDocument()) InvalidateRect(DrawingView(*document), nullptr, false);
}

Sketch DrawnSketch() {
    return CurrentView().purpose.ShownSketch();
}

bool HasLinesAlone() {
    return DrawnSketch() == Sketch::kOutlines || DrawnSketch() == Sketch::kQuick;
}

void DrawLinesAlone(int32_t kind, const ViewPath& path) {
    const ViewSettings& settings = CurrentView().settings;
    const bool keepsPen = DrawnSketch() != Sketch::kOutlines && kind & kDrawFrame && settings.lineStyle &&
                          settings.pen.visible && settings.pen.kind == kFillColor;
    if (keepsPen)
        LowerPath(kDrawFrame, path);
    else
        DrawThinLine(path);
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

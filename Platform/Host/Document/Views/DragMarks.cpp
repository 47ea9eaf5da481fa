#include "Platform/Host/Document/Views/DragMarks.h"

#include "Platform/Host/Document/Objects/Documents.h"
#include "Platform/Host/Document/Views/Paths.h"
#include "Platform/Host/Document/Views/SmoothClips.h"
#include "Platform/Host/Document/Views/View.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Host/Ground/State.h"

#include <utility>

namespace {
struct Marks {
    int drags = 0;
    DocumentRef document; // in whose window they show
    ViewPath lines;
};

void Exchange(ViewPath lines) {
    Marks& marks = State<Marks>();
    std::swap(marks.lines, lines);
    Document* const document = FindDocument(marks.document);
    for (const ViewPath* path : {&lines, &marks.lines})
        if (document && !path->points.empty()) MarkForRedraw(*document, BoundsOf(*path));
}
} // namespace

DragMarks::DragMarks() {
    Marks& marks = State<Marks>();
    ++marks.drags;
    if (const Document* const document = CurrentDocument()) marks.document = document->reference;
}

DragMarks::~DragMarks() {
    --State<Marks>().drags;
    Exchange({});
}

void DragMarks::Show(const Outline& lines) {
    ViewPath path;
    for (const Contour& contour : lines) path.Add(contour);
    Exchange(std::move(path));
}

bool HasDragMarks() {
    return State<Marks>().drags > 0;
}

// Black dashes on white, which are seen on every ground.
void DrawDragMarks() {
    constexpr int32_t kDash = 3; // pixels
    const auto& [drags, document, lines] = State<Marks>();
    if (lines.points.empty() || !(CurrentDocument()->reference == document)) return;
    const ViewDrawProcs& procs = CurrentView().drawProcs;
    ViewSettings& settings = CurrentView().settings;
    ViewSettings before;
    procs.SaveViewDrawing(&before);
    procs.ResetViewPen();
    settings.penWidth = settings.penHeight = 0; // the thinnest that there is
    const ColorSpec black = std::exchange(settings.pen.color, hostGlobals->whiteColorSpec);
    LowerPath(kDrawFrame, lines);
    settings.pen.color = black;
    settings.hasDash = 1;
    settings.dash.count = 2;
    settings.dash.lengths[0] = settings.dash.lengths[1] = PixelsToDocumentWidth(kDash);
    LowerPath(kDrawFrame, lines);
    procs.RestoreViewDrawing(&before);
}

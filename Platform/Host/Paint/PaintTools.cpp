// What a person does with the chosen paint tool.
#include "Platform/Host/Paint/PaintTools.h"

#include "Core/API/Input.h"
#include "Platform/Host/Paint/Selection.h"
#include "Platform/Host/State.h"
#include "Platform/Host/Tables.h"
#include "Platform/Host/Tools/Suites.h"

#include <cmath>
#include <deque>
#include <utility>

namespace {
// A drag that a script does.
struct ScriptedDrag {
    bool isOn = false, hasBegun = false;
    std::deque<StrokePoint> points; // the first is where the pointer is now

    bool Advance() {
        if (!std::exchange(hasBegun, true)) return true;
        if (points.size() == 1) return false;
        points.pop_front();
        return true;
    }
};

template <class Suite> const Suite* Acquire(const char* name) {
    const void* suite = nullptr;
    host->GetBasicSuite()->AcquireSuite(name, 1, &suite);
    return static_cast<const Suite*>(suite);
}
} // namespace

bool GetPointerPosition(DocumentRef document, StrokePoint* point) {
    const ScriptedDrag& drag = State<ScriptedDrag>();
    if (drag.isOn) {
        *point = drag.points.front();
        return true;
    }
    const PaintDocument* painted = FindPaintDocument(document);
    if (!painted) return false;
    ShortPoint place;
    host->GetMouseViewPoint(&place);
    const double* matrix = painted->info.viewToDocument;
    point->v = place.h * matrix[1] + place.v * matrix[4] + matrix[7];
    point->h = place.h * matrix[0] + place.v * matrix[3] + matrix[6];
    point->pressure = 0;
    return true;
}

bool AutoScrollPaintView(DocumentRef, int32_t*) {
    if (State<ScriptedDrag>().isOn) return false;
    ShortPoint place;
    ShortRect shown;
    host->GetMouseViewPoint(&place);
    host->GetViewRect(&shown);
    if (place.v >= shown.top && place.v < shown.bottom && place.h >= shown.left && place.h < shown.right)
        return false;
    host->ScrollToPoint(place, 1);
    return true;
}

bool DragPaintTool(DocumentRef document, const std::vector<StrokePoint>& points, int16_t modifiers) {
    const PaintDocument* painted = FindPaintDocument(document);
    if (!painted || points.empty()) return false;
    ScriptedDrag& drag = State<ScriptedDrag>();
    drag = {true, false, {points.begin(), points.end()}};
    // Tools that follow the mouse themselves ask the host.
    const auto advance = [] { return State<ScriptedDrag>().Advance(); };
    const auto isMouseStillDown = std::exchange(host->IsMouseStillDown, advance);
    const auto isMouseButtonDown = std::exchange(host->IsMouseButtonDown, advance);
    const DocumentRef edited = host->GetPaintEditDocument();
    EditPaintDocument(document);
    PaintBegin begin{};
    begin.point = {Fixed(std::lround(points[0].v * kFixedOne)), Fixed(std::lround(points[0].h * kFixedOne))};
    begin.document = document;
    begin.modifiers = modifiers;
    begin.modifiersValid = 1;
    begin.imageMode = painted->info.mode;
    begin.utils = Acquire<PaintUtilsSuite>("ZV Paint Utils Suite");
    begin.session = Acquire<PaintSessionSuite>("KTR ZV PESession Suite");
    const bool isTaken = host->SendToolMessage(host->GetCurrentTool(), kMsgPaintBegin, &begin);
    // A tool that leaves the press to the host moves the selection.
    const StrokePoint &first = points.front(), &last = points.back();
    if (!isTaken)
        MoveSelection(document, int32_t(std::lround(last.v - first.v)),
                      int32_t(std::lround(last.h - first.h)));
    EditPaintDocument(edited);
    host->IsMouseStillDown = isMouseStillDown;
    host->IsMouseButtonDown = isMouseButtonDown;
    drag = {};
    return isTaken;
}

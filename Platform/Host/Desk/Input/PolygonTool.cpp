// The host's polygon tool. Each click, or each pair of numbers typed into the object specification palette,
// adds a point. The first point again closes the polygon; a double click, Escape or another tool ends it.
#include "Core/API/ObjectItems.h"
#include "Platform/Host/Desk/Commands/Drawing.h"
#include "Platform/Host/Desk/Commands/EditPaths.h"
#include "Platform/Host/Desk/Input/ViewInput.h"
#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tools/Toolbox.h"

#include <utility>

namespace {
struct OpenPolygon {
    EditPathRef path; // 0 while none is being drawn
};

NumericEntryRecord EntryAt(ZVFixedPoint point) {
    constexpr double kLimit = 30000;
    return {"Create Polygon",
            {{ToPoints(point.h), "X", -kLimit, kLimit, 1, 0, 0},
             {ToPoints(point.v), "Y", -kLimit, kLimit, 1, 0, 0},
             {0, "", -kLimit, kLimit, 0, 1, 0},
             {0, "", -kLimit, kLimit, 0, 1, 0}},
            {{1, "Add", 1, 0, 0}, {1, "Finish", 1, 0, 0}},
            0,
            0,
            {}};
}

void Finish() {
    const EditPath* path = FindEditPath(std::exchange(State<OpenPolygon>().path, {}));
    if (!path) return;
    const std::vector<ZVFixedPoint> points = path->points;
    NumericEntryRecord entry{};
    EndNumericEntry(&entry);
    EndEditMode();
    if (points.size() > 1) DrawShape(kObjKindPolygon, points);
}

uint8_t Track(ListenerRef tracker, void* auxData, uint32_t message, void* params) {
    if (message == kMsgTrackerRedraw) return DefaultEditHandling(tracker, auxData, message, params);
    if (message != kMsgTrackerEnd && message != kMsgTrackerDoubleClick) return 0;
    Finish();
    if (message == kMsgTrackerDoubleClick) CompleteToolAction();
    return 1;
}

// A click needn't hit the first point as exactly as numbers do.
void AddPoint(ZVFixedPoint point, bool isTyped) {
    EditPathRef& open = State<OpenPolygon>().path;
    if (!open) {
        if (!BeginEditMode(Track)) return;
        open = NewEditPath();
        FindEditPath(open)->isPolygon = true;
    }
    std::vector<ZVFixedPoint>& points = FindEditPath(open)->points;
    const bool closes = points.size() > 2 && (isTyped ? point.h == points[0].h && point.v == points[0].v
                                                      : HitTestEditPoint(open, &point) == 0);
    SetPathPointCount(open, int32_t(points.size()) + 1);
    points.back() = closes ? points[0] : point;
    DeselectEditPoints(); // redraws them
    if (closes) {
        Finish();
        return CompleteToolAction();
    }
    NumericEntryRecord entry = EntryAt(point);
    BeginNumericEntry(&entry);
}

void TakeReply(NumericEntryRecord entry) {
    if (entry.detail == kEntryFirstButton)
        return AddPoint(ToFixedPoint({entry.fields[0].value, entry.fields[1].value}), true);
    Finish();
    CompleteToolAction();
}

uint8_t TakePolygonToolEvent(ListenerRef, void*, uint32_t message, void* params) {
    constexpr int32_t kCrossCursor = 5;
    switch (message) {
    case kMsgToolAdjustCursor:
        SetCursorShape(kCrossCursor);
        return 1;
    case kMsgToolMouseDown:
        AddPoint(static_cast<const ToolPointer*>(params)->point, false);
        return 1;
    case kMsgNumericEntryReply:
        TakeReply(**static_cast<NumericEntryRecord**>(params));
        return 1;
    case kMsgToolDeselect:
        Finish();
        return 0;
    default:
        return 0;
    }
}
} // namespace

void BuildPolygonTool() {
    ServeTool(kPolygonTool, TakePolygonToolEvent);
}

#include "Platform/Host/Desk/Commands/EditPaths.h"

#include "Core/API/Drawing.h"
#include "Platform/Host/Desk/Commands/Reach.h"
#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Document/Objects/Documents.h"
#include "Platform/Host/Document/Objects/Outlines.h"
#include "Platform/Host/Document/Views/DragMarks.h"
#include "Platform/Host/Document/Views/Tracking.h"
#include "Platform/Host/Document/Views/ViewPress.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/Mathematics/Mathematics.h"
#include "Platform/Host/Ground/RefTable.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Listeners.h"
#include "Platform/Host/Ground/Tools/Tools.h"

#include <algorithm>
#include <utility>

namespace {
constexpr size_t kSegment = 4; // points
constexpr int16_t kDragNode = 2, kDragControl = 4;
constexpr int32_t kReach = 4; // pixels

struct EditMode {
    ListenerRef tracker;
    RefTable<EditPathKind, EditPath> paths;
};

template <class Visit> void ForEachPath(Visit visit) {
    for (const EditPathRef path : State<EditMode>().paths.All()) visit(*FindEditPath(path));
}

bool IsNode(const EditPath& path, size_t index) {
    return path.isPolygon || index % kSegment == 0 || index % kSegment == kSegment - 1;
}

void Invalidate(const EditPath& path) {
    if (path.points.empty()) return;
    FixedRect area;
    GetPointsBounds(path.points.data(), int32_t(path.points.size()), &area);
    InvalidateDocRect(&area);
}
} // namespace

void EndEditMode() {
    EditMode& mode = State<EditMode>();
    for (const EditPathRef path : mode.paths.All()) {
        Invalidate(*FindEditPath(path));
        DisposeBlock(FindEditPath(path)->data);
        mode.paths.Remove(path);
    }
    if (mode.tracker) DisposeListener(std::exchange(mode.tracker, {}));
}

bool BeginEditMode(ListenerProc handler) {
    if (const ListenerRef former = State<EditMode>().tracker)
        SendToolMessage(former, kMsgTrackerEnd, nullptr);
    EndEditMode();
    const ListenerRef tracker = State<EditMode>().tracker = NewTracker(handler, 0);
    if (StartTracker(tracker)) return true;
    EndEditMode();
    return false;
}

bool SetPathPointCount(EditPathRef reference, int32_t count) {
    EditPath* path = FindEditPath(reference);
    if (!path || count < 0) return false;
    path->points.resize(size_t(count));
    path->isSelected.resize(size_t(count));
    return true;
}

static ZVFixedPoint* GetPathPoints(EditPathRef reference, int32_t* count) {
    EditPath* path = FindEditPath(reference);
    if (count) *count = path ? int32_t(path->points.size()) : 0;
    return path ? path->points.data() : nullptr;
}

// Nodes come before the control points that lie on them, and the start of a segment before the end of one.
int32_t HitTestEditPoint(EditPathRef reference, const ZVFixedPoint* point) {
    const EditPath* path = FindEditPath(reference);
    int32_t found = -1;
    size_t best = SIZE_MAX;
    for (size_t i = 0; path && i < path->points.size(); ++i) {
        if (!ViewPointsNear(DocumentToViewPoint(path->points[i]), DocumentToViewPoint(*point))) continue;
        const size_t rank = !IsNode(*path, i) ? 2 : !path->isPolygon && i % kSegment != 0;
        if (rank >= best) continue;
        best = rank;
        found = int32_t(i);
    }
    return found;
}

static bool LiesOn(const EditPath& path, ZVFixedPoint point) {
    Contour contour;
    std::ranges::transform(path.points, std::back_inserter(contour.points), ToPathPoint);
    if (!path.isPolygon) contour.points.resize(contour.points.size() / kSegment * kSegment);
    const std::vector<PathPoint> line = path.isPolygon ? contour.points : Flatten(contour, 0.25);
    const double reach = ToPoints(PixelsToDocumentWidth(kReach));
    for (size_t i = 1; i < line.size(); ++i)
        if (DistanceToLine(ToPathPoint(point), line[i - 1], line[i]) <= reach) return true;
    return false;
}

static EditPathRef HitEditPathAt(const ZVFixedPoint* point) {
    for (const EditPathRef path : State<EditMode>().paths.All())
        if (HitTestEditPoint(path, point) >= 0 || LiesOn(*FindEditPath(path), *point)) return path;
    return {};
}

// A node is the end of one segment and the start of the next.
static void SelectPoint(EditPath& path, size_t chosen) {
    const size_t count = path.points.size();
    path.isSelected[chosen] = true;
    Invalidate(path);
    if (!IsNode(path, chosen)) return;
    for (const size_t other : {(chosen + 1) % count, (chosen + count - 1) % count})
        if (IsNode(path, other) && path.points[other].h == path.points[chosen].h &&
            path.points[other].v == path.points[chosen].v)
            path.isSelected[other] = true;
}

static void SelectEditPointsInRect(const FixedRect* bounds) {
    ForEachPath([&](EditPath& path) {
        for (size_t i = 0; i < path.points.size(); ++i)
            path.isSelected[i] = IsNode(path, i) && PointInFixedRect(&path.points[i], bounds);
        Invalidate(path);
    });
}

void DeselectEditPoints() {
    ForEachPath([](EditPath& path) {
        path.isSelected.assign(path.points.size(), false);
        Invalidate(path);
    });
}

// A node takes its control points along.
static void MoveSelectedPoints(ZVFixedPoint way) {
    ForEachPath([&](EditPath& path) {
        Invalidate(path);
        for (size_t i = 0; i < path.points.size(); ++i) {
            const size_t node = IsNode(path, i) ? i : i % kSegment == 1 ? i - 1 : i + 1;
            if (path.isSelected[i] || (node < path.points.size() && path.isSelected[node]))
                path.points[i] = {Add(path.points[i].v, way.v), Add(path.points[i].h, way.h)};
        }
        Invalidate(path);
    });
}

static void DragPoint(ListenerRef tracker, EditPathRef reference, int32_t index, const TrackerPoint& press) {
    if (!FindEditPath(reference)->isSelected[size_t(index)] && !(press.modifiers & kConstrainKey))
        DeselectEditPoints();
    SelectPoint(*FindEditPath(reference), size_t(index));
    const ZVFixedPoint start = FindEditPath(reference)->points[size_t(index)];
    const auto moveTo = [&](ZVFixedPoint wanted) {
        const ZVFixedPoint last = FindEditPath(reference)->points[size_t(index)];
        MoveSelectedPoints({Subtract(wanted.v, last.v), Subtract(wanted.h, last.h)});
    };
    const DragMarks marks; // the path itself shows where it goes
    while (IsMouseStillDown() && FindEditPath(reference)) {
        const ZVFixedPoint now = PointerOnPage();
        ZVFixedPoint wanted{Add(start.v, Subtract(now.v, press.point.v)),
                            Add(start.h, Subtract(now.h, press.point.h))};
        const int16_t kind = IsNode(*FindEditPath(reference), size_t(index)) ? kDragNode : kDragControl;
        EditPointDrag drag{reference, index, kind, &wanted, 0};
        SendToolMessage(tracker, kMsgEditConstrainDrag, &drag);
        moveTo(wanted);
    }
    if (IsDragGivenUp() && FindEditPath(reference)) moveTo(start);
}

static void Press(ListenerRef tracker, const TrackerPoint& press) {
    const EditPathRef path = HitEditPathAt(&press.point);
    const int32_t index = HitTestEditPoint(path, &press.point);
    if (index >= 0) return DragPoint(tracker, path, index, press);
    FixedRect area;
    TrackRubberBand(&area);
    if (IsDragGivenUp()) return;
    SelectEditPointsInRect(&area);
}

static void Draw(const EditPath& path) {
    const ViewRecord& view = *hostGlobals->currentView;
    const ViewDrawProcs& draw = *view.drawProcs;
    const std::vector<ZVFixedPoint>& points = path.points;
    view.objectProcs->BeginViewDrawing();
    draw.ResetViewDrawing();
    const auto count = int16_t(std::min<size_t>(points.size(), INT16_MAX));
    if (path.isPolygon)
        draw.DrawViewPolygon(kDrawFrame, points.data(), count);
    else
        draw.DrawViewBezier(kDrawFrame, points.data(), int16_t(count / kSegment * kSegment));
    // Handles invert: one that lies on the one before it would take that away.
    const auto isRepeated = [&](size_t i, size_t other) {
        return i != other && points[i].h == points[other].h && points[i].v == points[other].v;
    };
    for (size_t i = 0; i < points.size(); ++i) {
        if (i > 0 && (isRepeated(i, i - 1) || isRepeated(i, 0))) continue;
        if (!IsNode(path, i) && i + 1 < points.size())
            draw.DrawViewLine(points[i], points[i % kSegment == 1 ? i - 1 : i + 1]);
        (path.isSelected[i] ? draw.DrawHandle : draw.DrawActiveHandle)(points[i]);
    }
    view.objectProcs->EndViewDrawing();
}

uint8_t DefaultEditHandling(ListenerRef tracker, void*, uint32_t message, void* params) {
    switch (message) {
    case kMsgTrackerMouseDown:
        Press(tracker, *static_cast<const TrackerPoint*>(params));
        return 1;
    case kMsgEditConstrainDrag:
        ConstrainEditPoint(static_cast<EditPointDrag*>(params));
        return 1;
    case kMsgTrackerRedraw:
        ForEachPath(Draw);
        return 1;
    case kMsgTrackerDoubleClick:
    case kMsgTrackerEnd:
        EndEditMode();
        return 1;
    default:
        return 0;
    }
}

EditPath* FindEditPath(EditPathRef path) {
    return State<EditMode>().paths.Find(path);
}

EditPathRef NewEditPath() {
    return State<EditMode>().paths.Add(std::make_unique<EditPath>());
}

void NudgeEditPoints(int16_t key) {
    MoveSelectedPoints(NudgeOf(key));
}

void ConstrainEditPoint(EditPointDrag* drag) {
    SnapClickPoint(drag->point);
}

void BuildEditPaths(InputProcs& procs) {
    procs.BeginEditMode = BeginEditMode;
    procs.EndEditMode = EndEditMode;
    procs.DefaultEditHandling = DefaultEditHandling;
    procs.NewEditPath = NewEditPath;
    procs.SetPathPointCount = SetPathPointCount;
    procs.GetPathPoints = GetPathPoints;
    procs.GetEditPathData = [](EditPathRef path) {
        return FindEditPath(path) ? FindEditPath(path)->data : nullptr;
    };
    procs.SetEditPathData = [](EditPathRef path, AnyBlock data) {
        if (FindEditPath(path)) FindEditPath(path)->data = data;
    };
    procs.HitEditPathAt = HitEditPathAt;
    procs.HitTestEditPoint = HitTestEditPoint;
    procs.SelectEditPointsInRect = SelectEditPointsInRect;
    procs.DeselectEditPoints = DeselectEditPoints;
    procs.NudgeEditPoints = NudgeEditPoints;
    procs.ConstrainEditPoint = ConstrainEditPoint;
}

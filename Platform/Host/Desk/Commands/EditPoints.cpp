// Editing the points of a polygon or a Bezier path: an edit path shows them, and each change goes back.
#include "Platform/Host/Desk/Commands/EditPaths.h"
#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Document/Objects/Changes.h"
#include "Platform/Host/Document/Objects/Model.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Selection.h"
#include "Platform/Host/Document/Views/DragMarks.h"
#include "Platform/Host/Ground/State.h"

#include <cstring>

namespace {
struct EditedPoints {
    ObjectRef object = kNoObject;
    EditPathRef path;
};

// The object's points on the page, as they are now: undo may have changed them. False when it is gone.
bool ShowPoints() {
    const auto [reference, shown] = State<EditedPoints>();
    const Object* object = FindObject(reference);
    const PointList* list = object && LayerOf(*object) ? PointsIn(*object) : nullptr;
    if (!list || !SetPathPointCount(shown, list->count)) return false;
    EditPath& path = *FindEditPath(shown);
    path.isPolygon = PlainKind(*object) == kObjKindPolygon;
    const std::optional<Matrix> matrix = PlacedMatrix(*object);
    for (int32_t i = 0; i < list->count; ++i)
        path.points[size_t(i)] = matrix ? MapPoint(ToAffine(*matrix), list->points[i]) : list->points[i];
    return true;
}

void StoreChangesSince(const std::vector<ZVFixedPoint>& before) {
    const ObjectRef reference = State<EditedPoints>().object;
    const std::vector<ZVFixedPoint>& points = FindEditPath(State<EditedPoints>().path)->points;
    const Object& object = *FindObject(reference);
    const std::optional<Matrix> matrix = PlacedMatrix(object);
    const Affine back = matrix ? Inverse(ToAffine(*matrix)).value_or(Affine{}) : Affine{};
    std::vector<uint8_t> data(&object.data[0], &object.data[object.dataSize]);
    for (size_t i = 0; i < points.size(); ++i)
        if (points[i].h != before[i].h || points[i].v != before[i].v)
            reinterpret_cast<PointList*>(data.data())->points[i] = MapPoint(back, points[i]);
    if (std::memcmp(data.data(), object.data, data.size()) == 0) return;
    ChangeObjects("Edit Points", kOperationGeometry, [&] {
        SetObjectPrivateData(reference, data.data(), int32_t(data.size()));
        MarkObjectChanged(reference, kOperationGeometry);
    });
}

uint8_t Edit(ListenerRef tracker, void* auxData, uint32_t message, void* params) {
    if (message == kMsgHandlerInit || message == kMsgHandlerDispose) return 0;
    // In the middle of a drag the object doesn't have the points yet that are shown.
    if (message == kMsgEditConstrainDrag || (message == kMsgTrackerRedraw && HasDragMarks()))
        return DefaultEditHandling(tracker, auxData, message, params);
    if (message == kMsgTrackerEnd || message == kMsgTrackerDoubleClick || !ShowPoints()) {
        ShowSelectionMarks();
        EndEditMode();
        return message == kMsgTrackerDoubleClick;
    }

    const std::vector<ZVFixedPoint> before = FindEditPath(State<EditedPoints>().path)->points;
    uint8_t isTaken = DefaultEditHandling(tracker, auxData, message, params);
    if (message == kMsgTrackerKey) {
        const int16_t key = static_cast<const TrackerKey*>(params)->character;
        NudgeEditPoints(key);
        isTaken = key != kKeyEscape;
    }
    if (message == kMsgTrackerMouseDown || message == kMsgTrackerKey) StoreChangesSince(before);
    return isTaken;
}
} // namespace

bool EditPointsOf(ObjectRef reference) {
    const Object* object = FindObject(reference);
    if (!object || !PointsIn(*object)) return false;
    SelectObjects({reference});
    if (!BeginEditMode(Edit)) return false;
    State<EditedPoints>() = {reference, NewEditPath()};
    HideSelectionMarks();
    ShowPoints();
    DeselectEditPoints();
    return true;
}

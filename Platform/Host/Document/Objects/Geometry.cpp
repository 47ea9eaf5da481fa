// The operations of ObjectGeometry.h.
#include "Core/API/ObjectMessages.h"
#include "Platform/Host/Document/Objects/Areas.h"
#include "Platform/Host/Document/Objects/Changes.h"
#include "Platform/Host/Document/Objects/Clips.h"
#include "Platform/Host/Document/Objects/Documents.h"
#include "Platform/Host/Document/Objects/Drags.h"
#include "Platform/Host/Document/Objects/Followers.h"
#include "Platform/Host/Document/Objects/ObjectAttributes.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Outlines.h"
#include "Platform/Host/Document/Objects/Parts.h"
#include "Platform/Host/Document/Objects/Selection.h"
#include "Platform/Host/Document/Objects/Table.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace {
// To be held while frames change.
std::vector<std::shared_ptr<void>> ChangeOfFrames(const Object* resized = nullptr) {
    std::vector<std::shared_ptr<void>> kept;
    for (Follower* const follower : Followers())
        if (auto each = follower->FramesWillChange(resized)) kept.push_back(std::move(each));
    return kept;
}

struct OwnedFrame {
    ObjectRef object;
    FixedRect frame;
};

void ListOwned(const Object& object, std::vector<OwnedFrame>& owned) {
    if (PlainKind(object) == kObjKindTool) owned.push_back({object.reference, object.header.localBounds});
    if (!object.members) return;
    for (const Object& member : *object.members) ListOwned(member, owned);
}

// Lets the owners of objects fit their data to the new frames, which they may correct. They see the old ones
// meanwhile.
void FitOwned(const std::vector<OwnedFrame>& owned) {
    for (const auto& [reference, before] : owned) {
        Object* object = FindObject(reference);
        if (!object || IsEqual(object->header.localBounds, before)) continue;
        FixedRect frame = std::exchange(object->header.localBounds, before);
        ResizeObjectParams params{reference, &frame};
        SendObjectMessage(reference, kMsgResizeObject, &params);
        object = FindObject(reference);
        if (!object) continue;
        object->header.localBounds = frame;
        NoteBoundsChanged(*object);
    }
}

bool IsMove(const FixedRect& from, const FixedRect& to) {
    return Subtract(to.left, from.left) == Subtract(to.right, from.right) &&
           Subtract(to.top, from.top) == Subtract(to.bottom, from.bottom);
}

// The frame of a text or a module's object follows what it shows. What clips that goes along when all of it
// moves, but isn't stretched.
void FitFrame(Object& object, const FixedRect& frame) {
    const int16_t kind = PlainKind(object);
    const bool followsContents = kind == kObjKindText || kind == kObjKindTool;
    if (!followsContents || !object.extras || IsMove(LocalBounds(object), frame))
        return SetFrame(object, frame);
    const ObjectRef clip = std::exchange(object.extras->clip, kNoObject);
    SetFrame(object, frame);
    object.extras->clip = clip;
}
} // namespace

void SetObjectFrame(ObjectRef reference, const FixedRect* frame) {
    Object* object = FindObject(reference);
    if (!object) return;
    const auto change = ChangeOfFrames();
    std::vector<OwnedFrame> owned;
    if (object->members) ListOwned(*object, owned);
    FitFrame(*object, *frame);
    FitOwned(owned);
}

namespace {
// How a move and a resize are reported to the links around them.
struct BoundsChange {
    uint32_t begin, track, end;
    int16_t operation;
};
constexpr BoundsChange kMove{kMsgObjectChangeBegin, kMsgObjectChangeTrack, kMsgObjectChangeEnd,
                             kOperationMove};
constexpr BoundsChange kResize{kMsgObjectReshapeBegin, kMsgObjectReshapeTrack, kMsgObjectReshapeEnd,
                               kOperationResize};

// The owners of links learn where the object is, then where it goes, which they may correct, and when it is
// there. During a drag they hear of each step.
template <class Work>
void ChangeBounds(ObjectRef reference, const BoundsChange& change, FixedRect target, const DragStep& step,
                  Work work) {
    LinkMessageParams params{};
    FixedRect bounds;
    GetObjectPlacedBounds(reference, &bounds);
    params.bounds = &bounds;
    ReportChange(reference, change.begin, params);
    params.bounds = &target;
    while (step && step(target)) ReportChange(reference, change.track, params);
    ReportChange(reference, change.end, params);
    InvalidateObject(reference, false);
    work(target);
    InvalidateObject(reference, false);
    ReportObjectOperation(reference, change.operation);
}

// A line keeps its direction.
FixedRect ChangedFrame(const Object& object, const Affine& change) {
    if (PlainKind(object) != kObjKindLine) return MapRect(change, LocalBounds(object));
    const FixedRect& own = object.header.localBounds;
    const ZVFixedPoint start = MapPoint(change, {own.top, own.left});
    const ZVFixedPoint end = MapPoint(change, {own.bottom, own.right});
    return {start.v, start.h, end.v, end.h};
}

// The frame with which an object covers a rectangle of the page. Its matrix stays as it is.
std::optional<FixedRect> FrameFor(const Object& object, const FixedRect& target) {
    Affine change = RectToRect(PlacedBounds(object), target);
    if (const auto matrix = PlacedMatrix(object)) {
        const Affine onPage = ToAffine(*matrix);
        const auto back = Inverse(onPage);
        if (!back) return std::nullopt;
        change = Compose(*back, Compose(change, onPage));
    }
    return ChangedFrame(object, change);
}

template <class FindFrame>
void Resize(ObjectRef reference, const FixedRect& bounds, const DragStep& step, FindFrame findFrame) {
    ChangeBounds(reference, kResize, bounds, step, [&](const FixedRect& target) {
        Object* object = FindObject(reference);
        const std::optional<FixedRect> frame = object ? findFrame(*object, target) : std::nullopt;
        if (!frame) return;
        const auto change = ChangeOfFrames(object);
        std::vector<OwnedFrame> owned;
        ListOwned(*object, owned);
        SetFrame(*object, *frame);
        FitOwned(owned);
    });
}
} // namespace

Status FitObjectToRect(ObjectRef reference, const FixedRect* bounds) {
    if (!FindObject(reference)) return kBadParameter;
    Resize(reference, *bounds, nullptr, FrameFor);
    return kNoError;
}

static void Move(ObjectRef reference, Fixed horizontal, Fixed vertical, const DragStep& step) {
    FixedRect before;
    GetObjectPlacedBounds(reference, &before);
    const FixedRect target{Add(before.top, vertical), Add(before.left, horizontal),
                           Add(before.bottom, vertical), Add(before.right, horizontal)};
    ChangeBounds(reference, kMove, target, step, [&](const FixedRect& wanted) {
        OffsetObject(reference, Subtract(wanted.left, before.left), Subtract(wanted.top, before.top));
    });
    NoteDocumentChange();
}

void MoveObjectBy(ObjectRef reference, Fixed horizontal, Fixed vertical) {
    Move(reference, horizontal, vertical, nullptr);
}

void OffsetObject(ObjectRef reference, Fixed horizontal, Fixed vertical) {
    const auto change = ChangeOfFrames();
    std::vector<OwnedFrame> owned;
    for (const ObjectRef each : ObjectsMeant(reference))
        if (Object* object = FindObject(each)) {
            ListOwned(*object, owned);
            OffsetGeometry(*object, horizontal, vertical);
        }
    FitOwned(owned);
}

static Status Transform(ObjectRef reference, const Affine& onPage, int16_t operation) {
    const Matrix matrix = ToMatrix(onPage);
    for (const ObjectRef each : ObjectsMeant(reference)) {
        Object* object = FindObject(each);
        if (!object) return kBadParameter;
        InvalidateObject(each, false);
        Affine inGroup = onPage;
        if (object->group)
            if (const auto around = PlacedMatrix(*object->group))
                if (const auto back = Inverse(ToAffine(*around)))
                    inGroup = Compose(*back, Compose(onPage, ToAffine(*around)));
        ApplyTransformation(*object, inGroup);
        std::vector<OwnedFrame> owned;
        ListOwned(*object, owned);
        for (const OwnedFrame& own : owned) {
            TransformObjectParams params{own.object, &matrix};
            SendObjectMessage(own.object, kMsgTransformObject, &params);
        }
        InvalidateObject(each, false);
    }
    ReportObjectOperation(reference, operation); // when all are in their places
    NoteDocumentChange();
    return kNoError;
}

Status RotateObject(ObjectRef reference, Fixed degrees, const ZVFixedPoint* centre) {
    return Transform(reference, Rotation(-ToPoints(degrees), ToPathPoint(*centre)), kOperationRotate);
}

static Status TransformObject(ObjectRef reference, const Matrix* matrix) {
    return Transform(reference, ToAffine(*matrix), kOperationTransform);
}

bool GetObjectMatrix(ObjectRef reference, Matrix* matrix) {
    const Object* object = FindObject(reference);
    const auto placed = object ? PlacedMatrix(*object) : std::nullopt;
    if (matrix) *matrix = placed ? *placed : ToMatrix({});
    return placed.has_value();
}

Status SetObjectMatrix(ObjectRef reference, const Matrix* matrix) {
    Object* object = FindObject(reference);
    if (!object) return kBadParameter;
    const auto around = object->group ? PlacedMatrix(*object->group) : std::nullopt;
    const auto back = around ? Inverse(ToAffine(*around)) : std::nullopt;
    if (!matrix)
        SetMatrix(*object, back);
    else
        SetMatrix(*object, back ? Compose(*back, ToAffine(*matrix)) : ToAffine(*matrix));
    return kNoError;
}

static bool GetPaintMatrix(ObjectRef reference, int16_t which, Matrix* matrix) {
    const Object* object = FindObject(reference);
    if (!object || !object->extras || which < 0 || which > 1 || !object->extras->paintMatrices[which]) {
        *matrix = ToMatrix({});
        return false;
    }
    *matrix = *object->extras->paintMatrices[which];
    return true;
}

static void SetPaintMatrix(ObjectRef reference, int16_t which, const Matrix* matrix) {
    Object* object = FindObject(reference);
    if (object && (which == 0 || which == 1))
        ExtrasOf(*object).paintMatrices[which] = matrix ? std::optional(*matrix) : std::nullopt;
}

static void GetValues(ObjectRef reference, Fixed* first, Fixed* second) {
    const Object* object = FindObject(reference);
    *first = object ? object->values[0] : 0;
    *second = object ? object->values[1] : 0;
}

static void SetValues(ObjectRef reference, Fixed first, Fixed second) {
    if (Object* object = FindObject(reference)) {
        object->values[0] = first;
        object->values[1] = second;
    }
}

void GetArcAngles(ObjectRef reference, Fixed* start, Fixed* sweep) {
    GetValues(reference, sweep, start);
}

namespace {
void SetArcAngles(ObjectRef reference, Fixed start, Fixed sweep) {
    SetValues(reference, sweep, start);
}

void GetArcRect(Fixed start, Fixed sweep, FixedRect* bounds) {
    *bounds = ArcBounds(*bounds, ToPoints(start), ToPoints(sweep));
}

void GetArcOvalBounds(Fixed start, Fixed sweep, FixedRect* bounds) {
    *bounds = OvalOfArc(*bounds, ToPoints(start), ToPoints(sweep));
}

template <class Points> Block<PointList> ToPointList(const Points& points) {
    Block<PointList> list;
    if (points.empty() || NewBlock(&list, int64_t(PointListSize(int32_t(points.size())))) != kNoError)
        return nullptr;
    list->reserved = 0;
    list->count = int32_t(points.size());
    std::ranges::transform(points, list->points, ToFixedPoint);
    return list;
}

Block<PointList> MakeArcCurvePoints(const FixedRect* oval, Fixed start, Fixed sweep) {
    return ToPointList(ArcCurve(*oval, ToPoints(start), ToPoints(sweep)).points);
}

void GetPolygonBounds(const PointList* points, FixedRect* bounds) {
    *bounds = PolygonBounds(*points);
}

void GetCurveBounds(const PointList* points, FixedRect* bounds) {
    *bounds = CurveBounds(*points);
}

Outline FindOutline(ObjectRef reference, bool isPlaced) {
    const Object* object = FindObject(reference);
    if (!object) return {};
    const auto matrix = isPlaced ? PlacedMatrix(*object) : std::nullopt;
    return matrix ? Mapped(OutlineOf(*object), ToAffine(*matrix)) : OutlineOf(*object);
}

std::vector<PathPoint> AllPoints(const Outline& outline) {
    std::vector<PathPoint> points;
    for (const Contour& contour : outline)
        points.insert(points.end(), contour.points.begin(), contour.points.end());
    return points;
}

Block<PointList> GetObjectPoints(ObjectRef reference, bool isPlaced) {
    return ToPointList(AllPoints(FindOutline(reference, isPlaced)));
}

Block<PointList> GetObjectFlatPoints(ObjectRef reference, double tolerance) {
    std::vector<PathPoint> points;
    for (const Contour& contour : FindOutline(reference, false)) {
        const std::vector<PathPoint> flat = Flatten(contour, tolerance);
        points.insert(points.end(), flat.begin(), flat.end());
    }
    return ToPointList(points);
}

template <class Record, class Convert>
Status StoreOutline(const Outline& outline, Record* record, Convert convert) {
    *record = {};
    if (outline.empty()) return -1;
    const std::vector<PathPoint> points = AllPoints(outline);
    if (NewBlock(&record->pointCounts, int64_t(outline.size() * sizeof(int32_t))) != kNoError)
        return kOutOfMemory;
    if (NewBlock(&record->points, int64_t(points.size() * sizeof(convert(points[0])))) != kNoError) {
        DisposeBlock(record->pointCounts);
        *record = {};
        return kOutOfMemory;
    }
    std::ranges::transform(outline, &record->pointCounts[0],
                           [](const Contour& contour) { return int32_t(contour.points.size()); });
    std::ranges::transform(points, &record->points[0], convert);
    record->pathCount = int16_t(outline.size());
    record->pointCount = int32_t(points.size());
    return kNoError;
}
} // namespace

Status GetObjectOutline(ObjectRef reference, bool isPlaced, PathDescription* outline) {
    return StoreOutline(FindOutline(reference, isPlaced), outline, ToFixedPoint);
}

static Status GetObjectPathRecord(ObjectRef reference, bool isPlaced, HostPathRecord* outline) {
    return StoreOutline(FindOutline(reference, isPlaced), outline, std::identity());
}

Status NewPathObject(const PathDescription* outline, AttributeRef fill, AttributeRef pen,
                     AttributeRef lineStyle, ObjectRef* result) {
    *result = kNoObject;
    if (outline->pointCount < 0) return kBadParameter;
    std::vector<PathPoint> points(size_t(outline->pointCount));
    if (!points.empty())
        std::transform(&outline->points[0], &outline->points[outline->pointCount], points.begin(),
                       ToPathPoint);
    const Object* made = MakeNewObject(kObjKindBezier);
    if (!made) return kOutOfMemory;
    const ObjectRef object = made->reference;
    Status status = kNoError;
    const Block<PointList> list = ToPointList(points);
    if (list) {
        if (SetObjectPrivateData(object, list, int32_t(PointListSize(list->count))) < 0)
            status = kOutOfMemory;
        DisposeBlock(list);
    }
    if (status) {
        DisposeObject(object);
        return status;
    }
    AssignObjectFill(object, fill);
    AssignObjectPen(object, pen);
    AssignObjectLineStyle(object, lineStyle);
    *result = object;
    return kNoError;
}

static double GetObjectPerimeter(ObjectRef reference) {
    return LengthOf(FindOutline(reference, true));
}

static double GetObjectArea(ObjectRef reference) {
    const Object* const object = FindObject(reference);
    if (!object) return 0;
    const auto matrix = PlacedMatrix(*object);
    return AreaOf(*object) * (matrix ? AreaFactor(*matrix) : 1);
}

void MoveByDrag(ObjectRef object, const DragStep& step) {
    Move(object, 0, 0, step);
}

void ResizeByDrag(ObjectRef reference, const DragStep& step) {
    const std::optional<Matrix> matrix = PlacedMatrix(*FindObject(reference));
    FixedRect frame = LocalBounds(*FindObject(reference));
    const DragStep onPage = [&](FixedRect& target) {
        if (!matrix) frame = target;
        const bool goesOn = step(frame);
        target = matrix ? MapRect(ToAffine(*matrix), frame) : frame;
        return goesOn;
    };
    // The bounds of a turned object don't tell its frame, so those who follow can't correct it.
    Resize(reference, frame, onPage, [&](const Object& object, const FixedRect& target) {
        return std::optional(ChangedFrame(object, RectToRect(LocalBounds(object), matrix ? frame : target)));
    });
    NoteDocumentChange();
}

void GetRoundRectRadii(ObjectRef object, Fixed* vertical, Fixed* horizontal) {
    GetValues(object, vertical, horizontal);
}

void BuildGeometry(ObjectGeometryProcs& procs) {
    procs.GetObjectLocalBounds = GetObjectLocalBounds;
    procs.SetObjectFrame = SetObjectFrame;
    procs.GetObjectPlacedBounds = GetObjectPlacedBounds;
    procs.GetObjectDrawnBounds = GetObjectDrawnBounds;
    procs.FitObjectToRect = FitObjectToRect;
    procs.GetObjectFillBounds = GetObjectFillBounds;
    procs.MoveObjectBy = MoveObjectBy;
    procs.OffsetObject = OffsetObject;
    procs.RotateObject = RotateObject;
    procs.TransformObject = TransformObject;
    procs.GetObjectMatrix = GetObjectMatrix;
    procs.SetObjectMatrix = SetObjectMatrix;
    procs.GetPaintMatrix = GetPaintMatrix;
    procs.SetPaintMatrix = SetPaintMatrix;
    procs.GetRoundRectRadii = GetRoundRectRadii;
    procs.SetRoundRectRadii = SetValues;
    procs.GetArcAngles = GetArcAngles;
    procs.SetArcAngles = SetArcAngles;
    procs.GetArcRect = GetArcRect;
    procs.GetArcOvalBounds = GetArcOvalBounds;
    procs.MakeArcCurvePoints = MakeArcCurvePoints;
    procs.GetPolygonBounds = GetPolygonBounds;
    procs.GetCurveBounds = GetCurveBounds;
    procs.GetObjectPoints = GetObjectPoints;
    procs.GetObjectFlatPoints = GetObjectFlatPoints;
    procs.GetObjectOutline = GetObjectOutline;
    procs.GetObjectPathRecord = GetObjectPathRecord;
    procs.NewPathObject = NewPathObject;
    procs.GetObjectPerimeter = GetObjectPerimeter;
    procs.GetObjectArea = GetObjectArea;
}

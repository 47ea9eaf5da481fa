// The operations of ObjectGeometry.h.
#include "Platform/Host/Links/Reports.h"
#include "Platform/Host/Objects/Outlines.h"
#include "Platform/Host/Objects/Parts.h"
#include "Platform/Host/Objects/Table.h"
#include "Platform/Host/Tables.h"

#include <algorithm>

namespace {
// The objects that a reference stands for: itself, or the selected ones.
std::vector<ObjectRef> Meant(ObjectRef reference) {
    if (reference != kSelection) return {reference};
    std::vector<ObjectRef> selected;
    if (const Document* document = CurrentDocument()) ListObjects(document->selection, false, selected);
    return selected;
}

template <class BoundsOf> void GetBounds(ObjectRef reference, FixedRect* bounds, BoundsOf boundsOf) {
    *bounds = {};
    bool isFirst = true;
    for (const ObjectRef each : Meant(reference))
        if (const Object* object = FindObject(each)) {
            const FixedRect own = boundsOf(*object);
            *bounds = isFirst ? own : Union(*bounds, own);
            isFirst = false;
        }
}

void GetObjectLocalBounds(ObjectRef reference, FixedRect* bounds) {
    const Object* object = FindObject(reference);
    if (object && PlainKind(*object) == kObjKindLine)
        *bounds = object->header.localBounds;
    else
        GetBounds(reference, bounds, LocalBounds);
}

void GetObjectPlacedBounds(ObjectRef reference, FixedRect* bounds) {
    GetBounds(reference, bounds, PlacedBounds);
}

void GetObjectDrawnBounds(ObjectRef reference, FixedRect* bounds) {
    GetBounds(reference, bounds, DrawnBounds);
}

void SetObjectFrame(ObjectRef reference, const FixedRect* frame) {
    if (Object* object = FindObject(reference)) SetFrame(*object, *frame);
}

// Reports a move or resize to the links around it. The owners may correct where the object goes.
struct DragMessages {
    uint32_t begin, end;
};
constexpr DragMessages kMoved{kMsgObjectChangeBegin, kMsgObjectChangeEnd};
constexpr DragMessages kResized{kMsgObjectReshapeBegin, kMsgObjectReshapeEnd};

template <class Work>
void ChangeBounds(ObjectRef reference, DragMessages messages, FixedRect target, Work work) {
    LinkMessageParams params{};
    params.object = reference;
    params.isReal = 1;
    params.bounds = &target;
    if (Object* object = FindObject(reference)) ReportChange(*object, messages.begin, params);
    Object* object = FindObject(reference);
    if (!object) return;
    host->InvalidateObject(reference, false);
    work(*object, target);
    host->InvalidateObject(reference, false);
    target = PlacedBounds(*object);
    ReportChange(*object, messages.end, params);
}

Status FitObjectToRect(ObjectRef reference, const FixedRect* bounds) {
    Object* object = FindObject(reference);
    if (!object) return kBadParameter;
    ChangeBounds(reference, kResized, *bounds, [](Object& resized, FixedRect target) {
        // What the scaling on the page is before the matrix, which stays as it is.
        Affine change = RectToRect(PlacedBounds(resized), target);
        if (const auto matrix = PlacedMatrix(resized)) {
            const Affine onPage = ToAffine(*matrix);
            const auto back = Inverse(onPage);
            if (!back) return;
            change = Compose(*back, Compose(change, onPage));
        }
        const FixedRect& own = resized.header.localBounds;
        FixedRect frame = MapRect(change, LocalBounds(resized));
        if (PlainKind(resized) == kObjKindLine) {
            const ZVFixedPoint start = MapPoint(change, {own.top, own.left});
            const ZVFixedPoint end = MapPoint(change, {own.bottom, own.right});
            frame = {start.v, start.h, end.v, end.h};
        } else if (PlainKind(resized) == kObjKindTool) {
            ResizeObjectParams params{resized.reference, &frame};
            host->SendObjectMessage(resized.reference, kMsgResizeObject, &params);
        }
        SetFrame(resized, frame);
    });
    return kNoError;
}

void GetObjectFillBounds(ObjectRef reference, FixedRect* bounds) {
    GetBounds(reference, bounds, LocalBounds);
}

void MoveObjectBy(ObjectRef reference, Fixed horizontal, Fixed vertical) {
    for (const ObjectRef each : Meant(reference)) {
        const Object* object = FindObject(each);
        if (!object) continue;
        const FixedRect before = PlacedBounds(*object);
        const FixedRect target{Add(before.top, vertical), Add(before.left, horizontal),
                               Add(before.bottom, vertical), Add(before.right, horizontal)};
        ChangeBounds(each, kMoved, target, [&](Object& moved, FixedRect wanted) {
            OffsetGeometry(moved, Subtract(wanted.left, before.left), Subtract(wanted.top, before.top));
        });
    }
    hostGlobals->transformOffset = {vertical, horizontal};
    host->NoteDocumentChange();
}

void OffsetObject(ObjectRef reference, Fixed horizontal, Fixed vertical) {
    for (const ObjectRef each : Meant(reference))
        if (Object* object = FindObject(each)) OffsetGeometry(*object, horizontal, vertical);
}

Status Transform(ObjectRef reference, const Affine& onPage, int16_t operation) {
    for (const ObjectRef each : Meant(reference)) {
        Object* object = FindObject(each);
        if (!object) return kBadParameter;
        host->InvalidateObject(each, false);
        Affine inGroup = onPage;
        if (object->group)
            if (const auto around = PlacedMatrix(*object->group))
                if (const auto back = Inverse(ToAffine(*around)))
                    inGroup = Compose(*back, Compose(onPage, ToAffine(*around)));
        ApplyTransformation(*object, inGroup);
        host->InvalidateObject(each, false);
        host->ReportObjectOperation(each, operation);
    }
    host->NoteDocumentChange();
    return kNoError;
}

Status RotateObject(ObjectRef reference, Fixed degrees, const ZVFixedPoint* centre) {
    return Transform(reference, Rotation(-ToPoints(degrees), ToPathPoint(*centre)), kOperationRotate);
}

Status TransformObject(ObjectRef reference, const Matrix* matrix) {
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

bool GetPaintMatrix(ObjectRef reference, int16_t which, Matrix* matrix) {
    const Object* object = FindObject(reference);
    if (!object || !object->extras || which < 0 || which > 1 || !object->extras->paintMatrices[which]) {
        *matrix = ToMatrix({});
        return false;
    }
    *matrix = *object->extras->paintMatrices[which];
    return true;
}

void SetPaintMatrix(ObjectRef reference, int16_t which, const Matrix* matrix) {
    Object* object = FindObject(reference);
    if (object && (which == 0 || which == 1))
        ExtrasOf(*object).paintMatrices[which] = matrix ? std::optional(*matrix) : std::nullopt;
}

void GetValues(ObjectRef reference, Fixed* first, Fixed* second) {
    const Object* object = FindObject(reference);
    *first = object ? object->values[0] : 0;
    *second = object ? object->values[1] : 0;
}

void SetValues(ObjectRef reference, Fixed first, Fixed second) {
    if (Object* object = FindObject(reference)) {
        object->values[0] = first;
        object->values[1] = second;
    }
}

void GetArcAngles(ObjectRef reference, Fixed* start, Fixed* sweep) {
    GetValues(reference, sweep, start);
}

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
    if (points.empty() || host->NewBlock(&list, int64_t(PointListSize(int32_t(points.size())))) != kNoError)
        return nullptr;
    list->reserved = 0;
    list->count = int32_t(points.size());
    std::ranges::transform(points, list->points, ToFixedPoint);
    return list;
}

Block<PointList> MakeArcCurvePoints(const FixedRect* oval, Fixed start, Fixed sweep) {
    return ToPointList(ArcCurve(*oval, ToPoints(start), ToPoints(sweep)).points);
}

Block<PointList> NewRectOutline(const FixedRect* rect) {
    const std::vector<PathPoint> corners{
        ToPathPoint({rect->top, rect->left}), ToPathPoint({rect->top, rect->right}),
        ToPathPoint({rect->bottom, rect->right}), ToPathPoint({rect->bottom, rect->left}),
        ToPathPoint({rect->top, rect->left})};
    return ToPointList(corners);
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
    Outline outline = OutlineOf(*object);
    const auto matrix = isPlaced ? PlacedMatrix(*object) : std::nullopt;
    if (matrix)
        for (Contour& contour : outline)
            std::ranges::transform(contour.points, contour.points.begin(), ToAffine(*matrix));
    return outline;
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
    if (host->NewBlock(&record->pointCounts, int64_t(outline.size() * sizeof(int32_t))) != kNoError)
        return kOutOfMemory;
    if (host->NewBlock(&record->points, int64_t(points.size() * sizeof(convert(points[0])))) != kNoError) {
        host->DisposeBlock(record->pointCounts);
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

Status GetObjectOutline(ObjectRef reference, bool isPlaced, PathDescription* outline) {
    return StoreOutline(FindOutline(reference, isPlaced), outline, ToFixedPoint);
}

Status GetObjectPathRecord(ObjectRef reference, bool isPlaced, HostPathRecord* outline) {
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
        if (host->SetObjectPrivateData(object, list, int32_t(PointListSize(list->count))) < 0)
            status = kOutOfMemory;
        host->DisposeBlock(list);
    }
    if (status) {
        host->DisposeObject(object);
        return status;
    }
    host->AssignObjectFill(object, fill);
    host->AssignObjectPen(object, pen);
    host->AssignObjectLineStyle(object, lineStyle);
    *result = object;
    return kNoError;
}

double GetObjectPerimeter(ObjectRef reference) {
    return LengthOf(FindOutline(reference, true));
}

double GetObjectArea(ObjectRef reference) {
    return AreaOf(FindOutline(reference, true));
}
} // namespace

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
    procs.GetRoundRectRadii = GetValues;
    procs.SetRoundRectRadii = SetValues;
    procs.GetArcAngles = GetArcAngles;
    procs.SetArcAngles = SetArcAngles;
    procs.GetArcRect = GetArcRect;
    procs.GetArcOvalBounds = GetArcOvalBounds;
    procs.MakeArcCurvePoints = MakeArcCurvePoints;
    procs.NewRectOutline = NewRectOutline;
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

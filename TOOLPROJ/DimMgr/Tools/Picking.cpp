#include "TOOLPROJ/DimMgr/Tools/Picking.h"

#include "TOOLPROJ/DimMgr/Records/Record.h"
#include "TOOLPROJ/DimMgr/Records/Settings.h"
#include "TOOLPROJ/kits/owners/Owned.h"

#include <utility>

namespace measure {

namespace {

using Piece = std::optional<Segment>;

// An object's matrix holds those of the groups around it.
Point ToPage(ObjectRef object, Point point) {
    ZVFixedPoint mapped = ToFixed(point);
    Matrix matrix;
    if (host->GetObjectMatrix(object, &matrix)) host->TransformPoint(&mapped, &matrix);
    return FromFixed(mapped);
}

Point IntoObject(ObjectRef object, Point point) {
    ZVFixedPoint mapped = ToFixed(point);
    Matrix matrix;
    if (host->GetObjectMatrix(object, &matrix)) host->InverseTransformPoint(&mapped, &matrix);
    return FromFixed(mapped);
}

Box BoundsOf(ObjectRef object) {
    FixedRect bounds;
    host->GetObjectLocalBounds(object, &bounds);
    return FromFixed(bounds);
}

double PenWidthOf(ObjectRef object) {
    Fixed width = 0, height = 0;
    host->GetObjectPenSize(object, &width, &height);
    return FromFixed(width);
}

double Pixels(double count) {
    return count * FromFixed(host->PixelsToDocumentWidth(1));
}

// The left one first, or else the upper one.
Segment OrderPointPair(Point a, Point b) {
    return std::pair(b.h, b.v) < std::pair(a.h, a.v) ? Segment{b, a} : Segment{a, b};
}

bool IsNearSegment(Point point, ObjectRef object, const Segment& segment) {
    const Point way = segment.second - segment.first, toPoint = point - segment.first;
    const double length = PointDistance(segment.first, segment.second), along = Dot(toPoint, way);
    return length > 0 && along >= 0 && along <= length * length &&
           std::abs(Cross(way, toPoint)) / length <= PenWidthOf(object) / 2 + Pixels(2);
}

Piece PickLineSegment(ObjectRef object) {
    const auto* const line = static_cast<const LineData*>(host->GetObjectData(object));
    return line ? Piece({FromFixed(line->start), FromFixed(line->end)}) : std::nullopt;
}

Piece PickRectSide(ObjectRef object, Point point) {
    const auto [top, left, bottom, right] = BoundsOf(object);
    for (const Segment side : {Segment{{top, left}, {top, right}}, Segment{{bottom, left}, {bottom, right}},
                               Segment{{top, left}, {bottom, left}}, Segment{{top, right}, {bottom, right}}})
        if (IsNearSegment(point, object, side)) return side;
    return {};
}

Piece PickPolygonEdge(ObjectRef object, Point point) {
    const auto* const list = static_cast<const PointList*>(host->GetObjectData(object));
    for (int32_t i = 1; list && i < list->count; ++i) {
        const Segment edge{FromFixed(list->points[i - 1]), FromFixed(list->points[i])};
        if (IsNearSegment(point, object, edge)) return edge;
    }
    return {};
}

constexpr int32_t kCurvePoints = 4;

const ZVFixedPoint* FindTouchedSegment(Point point, const PointList& outline) {
    constexpr double kFlatness = 0.1, kReach = 2.5;
    const ZVFixedPoint click = ToFixed(point);
    for (int32_t i = 0; i + kCurvePoints <= outline.count; i += kCurvePoints) {
        const OwnedBlock<PointList> flat(host->FlattenPoints(outline.points + i, kCurvePoints, 0, kFlatness));
        if (!flat || flat->count < 2) continue;
        ZVFixedPoint nearest;
        host->NearestPointOnPolyline(flat->points, flat->count, &click, &nearest, nullptr, nullptr);
        if (PointDistance(FromFixed(nearest), point) <= Pixels(kReach)) return outline.points + i;
    }
    return nullptr;
}

Piece PickPathSegment(ObjectRef object, Point point) {
    const OwnedBlock<PointList> outline(host->GetObjectPoints(object, false));
    const ZVFixedPoint* const curve = outline ? FindTouchedSegment(point, *outline) : nullptr;
    return curve ? Piece({FromFixed(curve[0]), FromFixed(curve[kCurvePoints - 1])}) : std::nullopt;
}

Box OvalBoundsOf(ObjectRef object) {
    FixedRect bounds = ToFixed(BoundsOf(object));
    if (host->GetObjectKind(object) == kObjKindArc) {
        Fixed start, sweep;
        host->GetArcAngles(object, &start, &sweep);
        host->GetArcOvalBounds(start, sweep, &bounds);
    }
    return FromFixed(bounds);
}

// The longer one, unless a key chooses.
Segment PickOvalAxis(ObjectRef object) {
    const Box box = OvalBoundsOf(object);
    const auto [v, h] = box.Centre();
    const bool isUpright =
        host->IsOptionKeyDown() || (!host->IsControlKeyDown() && box.Height() >= box.Width());
    return isUpright ? Segment{{box.top, h}, {box.bottom, h}} : Segment{{v, box.left}, {v, box.right}};
}

Oval OvalOf(ObjectRef object) {
    const Box box = OvalBoundsOf(object);
    const auto [v, h] = box.Centre();
    const Point centre = ToPage(object, {v, h});
    return {centre, ToPage(object, {v, box.right}) - centre, ToPage(object, {box.bottom, h}) - centre};
}

Piece MeasureHitShape(ObjectRef object, Point point) {
    switch (host->GetObjectKind(object)) {
    case kObjKindLine:
        return PickLineSegment(object);
    case kObjKindRect:
    case kObjKindRoundRect:
    case kObjKindPicture:
        return PickRectSide(object, point);
    case kObjKindOval:
    case kObjKindArc:
        return PickOvalAxis(object);
    case kObjKindPolygon:
        return PickPolygonEdge(object, point);
    case kObjKindBezier:
    case kObjKindTool:
        return PickPathSegment(object, point);
    default:
        return {};
    }
}

std::optional<DimensionTarget> PickInObject(ObjectRef object, Point click, bool wantsOval) {
    const int16_t kind = host->GetObjectKind(object);
    if (kind == kObjKindGroup) {
        for (int32_t i = 0; i < host->CountMembers(object); ++i) {
            const ObjectRef member = host->GetMember(object, i);
            if (!BoundsOf(member).Grown(1).Contains(IntoObject(member, click))) continue;
            if (const auto target = PickInObject(member, click, wantsOval)) return target;
        }
        return {};
    }
    if (wantsOval && kind != kObjKindOval && kind != kObjKindArc) return {};
    if (!host->HitTestObjectAt(host->DocumentToViewPoint(ToFixed(click)), object)) return {};
    if (wantsOval) return DimensionTarget{object, {}, OvalOf(object)};
    const Piece piece = MeasureHitShape(object, IntoObject(object, click));
    if (!piece) return {};
    const auto [first, second] = OrderPointPair(piece->first, piece->second);
    return DimensionTarget{object, {ToPage(object, first), ToPage(object, second)}, {}};
}

} // namespace

// Labels lie over what they tell of. A run of dimensions is a group of them.
static bool IsLabel(ObjectRef object) {
    if (host->GetObjectKind(object) != kObjKindGroup)
        return host->GetObjectKind(object) == kObjKindText || RecordOf(object);
    for (int32_t i = 0; i < host->CountMembers(object); ++i)
        if (!IsLabel(host->GetMember(object, i))) return false;
    return true;
}

std::optional<DimensionTarget> PickDimensionTarget(Point click, int16_t tool) {
    std::optional<DimensionTarget> label; // measured only where nothing else lies
    const PageSuite& pages = *hostGlobals->hostServices->pages;
    const LayerRef layer = pages.GetCurrentLayer();
    for (int32_t i = pages.CountLayerObjects(layer); i >= 1; --i) {
        const ObjectRef object = pages.GetNthLayerObject(layer, i);
        if (GroupOf(tool) != kDimGroupObjectInfo) {
            if (const auto target = PickInObject(object, click, GroupOf(tool) == kDimGroupRadial))
                return target;
        } else if (host->IsObjectShown(object) &&
                   BoundsOf(object).Grown(PenWidthOf(object)).Contains(IntoObject(object, click))) {
            if (!IsLabel(object)) return DimensionTarget{object, {}, {}};
            if (!label) label = DimensionTarget{object, {}, {}};
        }
    }
    return label;
}

} // namespace measure

#include "TOOLPROJ/pathtext/Layout/Paths.h"

#include "TOOLPROJ/kits/owners/Owned.h"

namespace pathtext {

namespace {
// Points; fine enough for each segment to lie within a degree of its curve.
constexpr double kFlatness = 0.002;

constexpr uint32_t kMsgGetLineStyleSize = 0x2d000001;
struct LineStyleSizeParams {
    LockableHandle data;
    Fixed width, height;
    int32_t reserved[2];
};

Polyline Taken(AnyBlock block) {
    const OwnedBlock<PointList> list(block);
    return list ? Polyline(list->points, list->points + list->count) : Polyline();
}

// An object that is too small for a text gets a short straight way to the right.
Polyline ShortPathOf(ObjectRef path) {
    const int16_t kind = host->GetObjectKind(path);
    const auto* list = static_cast<const PointList*>(host->GetObjectData(path));
    const auto size = size_t(host->GetObjectInfo(path, kInfoDataSize));
    if ((kind != kObjKindBezier && kind != kObjKindPolygon) || size < PointListSize(1)) return {};
    if (list->count < 1 || list->count > 2 || size < PointListSize(list->count)) return {};
    if (kind == kObjKindPolygon && list->points[0] != list->points[list->count - 1]) return {};
    Polyline points;
    for (const int32_t right : {0, 2, 6, 12, 20, 30, 42, 56})
        points.push_back(list->points[0] + ZVFixedPoint{0, right * kFixedOne});
    return points;
}
} // namespace

Polyline GetPathPoints(ObjectRef path) {
    if (host->GetObjectKind(path) == kObjKindGroup)
        path = host->GetMember(path, host->CountMembers(path) - 1);
    const Polyline points = ShortPathOf(path);
    return points.empty() ? Taken(host->GetObjectFlatPoints(path, kFlatness)) : points;
}

Polyline OffsetPathPoints(const Polyline& points, Fixed distance) {
    const Polyline moved = Taken(host->OffsetPolyline(points.data(), int32_t(points.size()), distance));
    return moved.empty() ? points : moved;
}

bool RunsFromRightToLeft(const Polyline& points) {
    return !points.empty() && points.front().h > points.back().h;
}

CurvePath::CurvePath(Polyline given, bool isReversed) : points(std::move(given)), isReversed(isReversed) {
    host->NearestPointOnPolyline(points.data(), int32_t(points.size()), points.data(), nullptr, nullptr,
                                 &length);
    isClosed = points.front() == points.back() && length >= kFixedOne;
}

CurvePath::Place CurvePath::Nearest(ZVFixedPoint point) const {
    Place place{};
    place.segment = host->NearestPointOnPolyline(points.data(), int32_t(points.size()), &point, &place.point,
                                                 &place.distance, nullptr);
    if (isReversed) place.distance = length - place.distance;
    return place;
}

std::pair<ZVFixedPoint, Fixed> CurvePath::At(Fixed distance) {
    const int32_t count = int32_t(points.size());
    PolylineSearch search{pathSearchState.segment, pathSearchState.passed, 0};
    ZVFixedPoint point;
    const int32_t from = (isReversed ? host->PolylinePointAtDistanceFromEnd : host->PolylinePointAtDistance)(
        points.data(), count, distance, &point, &search);
    pathSearchState = {search.segment, search.passed};
    const int32_t to = std::clamp(isReversed ? from - 1 : from + 1, 0, count - 1);
    return {point, host->ComputePointsAngle(&points[size_t(from)], &points[size_t(to)])};
}

CurvePath CurvePath::Below(Fixed distance) const {
    return {OffsetPathPoints(points, isReversed ? Difference(0, distance) : distance), isReversed};
}

std::optional<CurvePath> PrepareCurvePath(ObjectRef path, const CurveSettings& settings) {
    const Polyline points = GetPathPoints(path);
    if (points.empty()) return std::nullopt;
    return CurvePath(OffsetPathPoints(points, settings.baselineOffset), settings.reversed);
}

Fixed PathLineWidth(ObjectRef path) {
    const AttributeRef lineStyle = host->GetObjectLineStyle(path);
    const uint32_t kind = host->GetLineStyleKind(lineStyle);
    LineStyleSizeParams size{};
    if (kind == 1) host->GetLineStylePenSize(lineStyle, &size.width, &size.height);
    if (const int16_t provider = kind > 1 ? host->FindToolIndex(kind) : int16_t(-1); provider > 0) {
        OwnedBlock<uint8_t> copy;
        if (copy.Allocate(host->GetLineStyleDataSize(lineStyle))) return 0;
        host->MoveBytes(host->GetLineStyleData(lineStyle), copy, copy.Size());
        size.data = host->MakeDataHandle(copy.Release());
        if (!size.data) return 0;
        host->CallTool(provider, nullptr, kMsgGetLineStyleSize, &size);
        host->DisposeLockableHandle(size.data);
    }
    return std::max(size.width, size.height);
}

} // namespace pathtext

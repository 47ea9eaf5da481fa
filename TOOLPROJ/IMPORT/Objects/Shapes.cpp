#include "TOOLPROJ/IMPORT/Objects/Shapes.h"

namespace obj {
namespace {
void MakeFromPoints(CObjBase& object, int16_t kind, const FixedPoints& points) {
    static_assert(sizeof(PointList) == sizeof(ZVFixedPoint));
    FixedPoints list;
    list.reserve(points.size() + 1);
    list.push_back({0, int32_t(points.size())}); // the header of a PointList
    list.insert(list.end(), points.begin(), points.end());
    object.NewHostObject(kind);
    object.SetHostObjectData(list.data(), list.size() * sizeof(ZVFixedPoint));
}

FixedRect FrameOf(const gdp::COval& oval) {
    return DoubleRectToFixed(NormalizeDoubleRect(oval.frame));
}
} // namespace

CRoundRect::CRoundRect(const FixedRect& bounds, double horizontalRadius, double verticalRadius) {
    const auto radius = [](double points) {
        return std::min(DoubleToFixed(std::abs(points)), INT32_MAX / 2);
    };
    NewHostObject(kObjKindRoundRect);
    SetHostObjectBounds(bounds);
    host->SetRoundRectRadii(hostObject, radius(verticalRadius), radius(horizontalRadius));
}

CLineObj::CLineObj(ZVFixedPoint start, ZVFixedPoint end) {
    const LineData line{start, end};
    NewHostObject(kObjKindLine);
    SetHostObjectData(&line, sizeof line);
}

CPolygonObj::CPolygonObj(const FixedPoints& points) {
    MakeFromPoints(*this, kObjKindPolygon, points);
}

void CPolygonObj::ClosePath(FixedPoints& points) {
    if (!points.empty() && !IsSamePoint(points.front(), points.back())) points.push_back(points.front());
}

CBezierObj::CBezierObj(const FixedPoints& points) {
    MakeFromPoints(*this, kObjKindBezier, points);
}

void CBezierObj::AppendLine(FixedPoints& curve, ZVFixedPoint to) {
    if (curve.empty() || IsSamePoint(curve.back(), to)) return;
    const ZVFixedPoint from = curve.back();
    curve.insert(curve.end(), {from, from, to, to});
}

void CBezierObj::ClosePath(FixedPoints& curve) {
    if (!curve.empty()) AppendLine(curve, curve.front());
}

void CBezierObj::AppendPath(FixedPoints& curve, const FixedPoints& more) {
    if (more.empty()) return;
    AppendLine(curve, more.front());
    curve.insert(curve.end(), more.begin(), more.end());
}

COvalObj::COvalObj(const FixedRect& frame) {
    NewHostObject(kObjKindOval);
    SetHostObjectBounds(frame);
}

COvalObj::COvalObj(const gdp::COval& oval) : COvalObj(FrameOf(oval)) {
    PlacePaintObject(PlacementOf(oval));
}

CArcObj::CArcObj(FixedRect oval, Fixed start, Fixed sweep) {
    NewHostObject(kObjKindArc);
    host->SetArcAngles(hostObject, start, sweep);
    host->GetArcRect(start, sweep, &oval);
    SetHostObjectBounds(oval);
}

CArcObj::CArcObj(const gdp::COval& oval, const gdp::ArcAngles& angles)
    : CArcObj(FrameOf(oval), angles.start.WholeDegrees(), angles.sweep.WholeDegrees()) {
    PlacePaintObject(PlacementOf(oval));
}

} // namespace obj

#include "TOOLPROJ/DXF/Import/Arcs.h"

#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/DXF/Import/Drawing.h"
#include "TOOLPROJ/DXF/Import/Entities.h"
#include "TOOLPROJ/DXF/Import/Objects.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {
constexpr double kPi = std::numbers::pi;

DxfVector Between(const DxfVector& from, const DxfVector& to) {
    return {to.x - from.x, to.y - from.y, 0};
}

DxfEllipse EllipseOf(const DxfEntity& entity, const DxfVector& centre, const DxfVector& u,
                     const DxfVector& v) {
    const DxfVector middle = entity.ToDrawing(centre);
    return {middle, Between(middle, entity.ToDrawing({centre.x + u.x, centre.y + u.y, centre.z})),
            Between(middle, entity.ToDrawing({centre.x + v.x, centre.y + v.y, centre.z}))};
}

bool IsCircle(const DxfEllipse& ellipse) {
    const double u = std::hypot(ellipse.u.x, ellipse.u.y), v = std::hypot(ellipse.v.x, ellipse.v.y);
    const double product = ellipse.u.x * ellipse.v.x + ellipse.u.y * ellipse.v.y;
    constexpr double kSame = 1e-6;
    return std::abs(u - v) <= kSame * u && std::abs(product) <= kSame * u * v;
}

// The half axes of any ellipse, and the angle of the first.
struct HalfAxes {
    double first, second, angle;
};
HalfAxes HalfAxesOf(const DxfEllipse& ellipse) {
    const DxfVector &u = ellipse.u, &v = ellipse.v;
    const double sumX = (u.x + v.y) / 2, sumY = (u.y - v.x) / 2;
    const double differenceX = (u.x - v.y) / 2, differenceY = (u.y + v.x) / 2;
    const double sum = std::hypot(sumX, sumY), difference = std::hypot(differenceX, differenceY);
    const double angle = (std::atan2(sumY, sumX) + std::atan2(differenceY, differenceX)) / 2;
    return {sum + difference, std::abs(sum - difference), IsCircle(ellipse) ? 0 : angle};
}

// Four points for each piece of up to a quarter of the ellipse.
ObjectRef MakeArcBezier(const DxfArc& arc) {
    const auto& [ellipse, start, sweep] = arc;
    const int pieces = std::max(1, int(std::ceil(std::abs(sweep) / (kPi / 2) - 1e-9)));
    const double step = sweep / pieces, reach = 4.0 / 3 * std::tan(step / 4);
    std::vector<ZVFixedPoint> points;
    for (int piece = 0; piece < pieces; ++piece) {
        const double from = start + piece * step, to = from + step;
        const double c0 = std::cos(from), s0 = std::sin(from), c1 = std::cos(to), s1 = std::sin(to);
        for (const auto& [c, s] : {std::pair(c0, s0), std::pair(c0 - reach * s0, s0 + reach * c0),
                                   std::pair(c1 + reach * s1, s1 - reach * c1), std::pair(c1, s1)})
            points.push_back(DxfPointToPage(ellipse.PointAt(c, s)));
    }
    return NewDxfPath(kObjKindBezier, points);
}

// The host's angles run clockwise from the top.
ObjectRef MakeArcObject(const DxfArc& given) {
    const auto& [circle, start, sweep] = given;
    const double first = std::atan2(circle.u.y, circle.u.x);
    const bool isMirrored = circle.u.x * circle.v.y < circle.u.y * circle.v.x;
    const double from = first + (isMirrored ? -start : start);
    const double degrees = (isMirrored ? -sweep : sweep) * 180 / kPi;
    const Fixed hostStart = host->ConvertDoubleToFixed(std::fmod(810 - from * 180 / kPi, 360));
    const Fixed hostSweep = host->ConvertDoubleToFixed(-degrees);
    const double radius = std::hypot(circle.u.x, circle.u.y);
    const DxfVector& centre = circle.centre;
    FixedRect frame = RectFromPoints(DxfPointToPage({centre.x - radius, centre.y - radius, 0}),
                                     DxfPointToPage({centre.x + radius, centre.y + radius, 0}));
    host->GetArcRect(hostStart, hostSweep, &frame);
    const ObjectRef arc = NewObjectOfKind(kObjKindArc);
    host->SetArcAngles(arc, hostStart, hostSweep);
    host->SetObjectFrame(arc, &frame);
    return arc;
}

bool FitsPage(const DxfEllipse& circle) {
    constexpr double kLargestRadius = 16000; // points
    return std::hypot(circle.u.x, circle.u.y) / dxfDrawing.scaling.scale * kPointsPerInch < kLargestRadius;
}
} // namespace

DxfVector DxfEllipse::PointAt(double cosine, double sine) const {
    return {centre.x + cosine * u.x + sine * v.x, centre.y + cosine * u.y + sine * v.y, 0};
}

DxfEllipse DxfCircleOf(const DxfEntity& entity, const DxfVector& centre, double radius) {
    return EllipseOf(entity, centre, {radius, 0, 0}, {0, radius, 0});
}

DxfArc ArcOfCircle(const DxfEntity& entity) {
    return {DxfCircleOf(entity, entity.Point(10), entity.Real(40, 0))};
}

DxfArc ArcOfArc(const DxfEntity& entity) {
    const double start = entity.Real(50, 0), end = entity.Real(51, 0);
    double sweep = std::fmod(end - start, 360);
    if (sweep < 0) sweep += 360;
    if (sweep == 0) sweep = end == start ? 1 : 360;
    return {ArcOfCircle(entity).ellipse, start * kPi / 180, sweep * kPi / 180};
}

DxfArc ArcOfEllipse(const DxfEntity& entity) {
    const DxfVector &major = entity.Point(11), &n = entity.normal;
    const double ratio = entity.Real(40, 1);
    const DxfVector minor{ratio * (n.y * major.z - n.z * major.y), ratio * (n.z * major.x - n.x * major.z),
                          0};
    const double start = entity.Real(41, 0), sweep = std::fmod(entity.Real(42, 0) - start, 2 * kPi);
    DxfArc arc{EllipseOf(entity, entity.Point(10), major, minor)};
    constexpr double kNothing = 1e-4; // a whole one ends where it starts
    if (std::abs(sweep) < kNothing || std::abs(sweep) > 2 * kPi - kNothing) return arc;
    arc.start = start;
    arc.sweep = sweep < 0 ? sweep + 2 * kPi : sweep;
    return arc;
}

ObjectRef MakeDxfOval(const DxfEllipse& ellipse, int16_t color, Fixed width) {
    auto [across, along, angle] = HalfAxesOf(ellipse);
    constexpr double kStraight = 1e-6;
    if (std::abs(std::cos(angle)) < kStraight) std::swap(across, along);
    const bool isTurned = std::abs(std::sin(2 * angle)) > kStraight;
    const DxfVector& centre = ellipse.centre;
    const FixedRect frame = RectFromPoints(DxfPointToPage({centre.x - across, centre.y - along, 0}),
                                           DxfPointToPage({centre.x + across, centre.y + along, 0}));
    const ObjectRef oval = NewObjectOfKind(kObjKindOval);
    host->SetObjectFrame(oval, &frame);
    ApplyDxfPen(oval, color, width);
    if (!isTurned) return oval;
    const ZVFixedPoint pivot = DxfPointToPage(centre);
    const Status status = host->RotateObject(oval, host->ConvertDoubleToFixed(angle * 180 / kPi), &pivot);
    if (status != kNoError) throw DxfFailure{status};
    return oval;
}

ObjectRef MakeDxfArc(const DxfArc& arc, int16_t color, Fixed width) {
    const bool isCurve = dxfDrawing.options.arcsToBeziers || !IsCircle(arc.ellipse) || !FitsPage(arc.ellipse);
    const ObjectRef object = isCurve ? MakeArcBezier(arc) : MakeArcObject(arc);
    ApplyDxfPen(object, color, width);
    return object;
}

void ReadDxfCircle(const DxfBlockTransform* transform, DxfObjects& objects) {
    const DxfEntity entity(transform);
    objects.push_back(MakeDxfOval(ArcOfCircle(entity).ellipse, entity.Color(), kDxfThinLine));
    ApplyDxfLineType(objects, entity);
}

void ReadDxfArc(const DxfBlockTransform* transform, DxfObjects& objects) {
    const DxfEntity entity(transform);
    objects.push_back(MakeDxfArc(ArcOfArc(entity), entity.Color(), kDxfThinLine));
    ApplyDxfLineType(objects, entity);
}

// In the colour of its layer.
void ReadDxfEllipse(const DxfBlockTransform* transform, DxfObjects& objects) {
    DxfEntity entity(transform);
    entity.UseDrawingAxes();
    const DxfArc arc = ArcOfEllipse(entity);
    objects.push_back(arc.sweep < 2 * kPi ? MakeDxfArc(arc, kDxfColorOfLayer, kDxfThinLine)
                                          : MakeDxfOval(arc.ellipse, kDxfColorOfLayer, kDxfThinLine));
    ApplyDxfLineType(objects, entity);
}

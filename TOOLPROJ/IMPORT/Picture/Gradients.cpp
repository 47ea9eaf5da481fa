#include "TOOLPROJ/IMPORT/Picture/Gradients.h"

#include "TOOLPROJ/IMPORT/Suites.h"

#include <numbers>

namespace import {
namespace {
constexpr DoublePoint kMiddle{0.5, 0.5}; // points are fractions of the object's bounds

OwnedAttribute MakeFillOfStops(const std::vector<ZVGradientColor>& stops, int32_t kind, DoublePoint start,
                               DoublePoint end, int32_t flags) {
    if (!suites.gradientSuite) return {};
    const ZVFixedPoint points[2] = {DoublePointToFixed(start), DoublePointToFixed(end)};
    return OwnedAttribute(suites.gradientSuite->MakeGradientFillFromStops(
        stops.data(), int32_t(stops.size()), uint32_t(kind), points, uint32_t(flags)));
}

ZVGradientColor Stop(int32_t percent, const CColorDef& colour) {
    return {std::clamp(percent, 0, 100), colour.ToColorSpec(), {}};
}

DoublePoint TurnedBy(double degrees, DoublePoint vector) {
    const double angle = degrees * std::numbers::pi / 180;
    return Rotated(vector, std::cos(angle), std::sin(angle));
}

std::pair<DoublePoint, DoublePoint> GeometryOf(const GradientFill& gradient) {
    const int32_t angle = (540 - gradient.angle / 10) % 360;
    const DoublePoint centre{gradient.centreX / 50.0 - 0.5, gradient.centreY / 50.0 - 0.5};
    switch (gradient.type) {
    case kGradientRadial:
        return {centre, centre + TurnedBy(180 + angle, {0, 1})};
    case kGradientDirectional:
        return {kMiddle, kMiddle + TurnedBy(angle, {0, 0.5})};
    case kGradientRectangular:
    case kGradientElliptical:
        return {centre, centre};
    default:
        return {{0, 0.5}, {1, 0.5}};
    }
}

double FractionOf(double distance, double extent) {
    return extent != 0 ? distance / extent : 0.5;
}
} // namespace

OwnedAttribute MakeFill(const GradientFill& gradient) {
    if (gradient.colours.size() > kMostGradientStops) return {};
    std::vector<ZVGradientColor> stops;
    for (size_t i = 0; i < gradient.colours.size(); ++i)
        stops.push_back(Stop(i == 0 ? 0 : Truncate(100 * gradient.positions[i - 1]), gradient.colours[i]));
    const auto [start, end] = GeometryOf(gradient);
    return MakeFillOfStops(stops, gradient.type, start, end, gradient.typeValue);
}

OwnedAttribute MakeFill(const InterpolatedFill& gradient, const DoubleRect& bounds) {
    const std::vector stops{Stop(0, gradient.colours[0]), Stop(100, gradient.colours[1])};
    if (gradient.type == kGradientDirectional)
        return MakeFillOfStops(stops, gradient.type, gradient.first, gradient.second, 0);
    const DoublePoint centre{FractionOf(gradient.first.x - bounds.left, bounds.Width()),
                             FractionOf(gradient.first.y - bounds.top, bounds.Height())};
    return MakeFillOfStops(stops, gradient.type, centre, centre, 0);
}

} // namespace import

// Points, boxes and turns. Records come from files, so no sum here runs over.
#pragma once

#include "Core/API/CurveText.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <span>
#include <vector>

namespace pathtext {

using Polyline = std::vector<ZVFixedPoint>;
using Quad = std::array<ZVFixedPoint, 4>;

constexpr double kDegreesPerRadian = 57.2958;

inline Fixed Limited(double value) {
    return Fixed(std::lround(std::clamp<double>(value, -INT32_MAX, INT32_MAX)));
}
template <class... Values> Fixed Sum(Values... values) {
    return Limited((double(values) + ...));
}
inline Fixed Difference(Fixed from, Fixed taken) {
    return Limited(double(from) - taken);
}
inline double Radians(Fixed degrees) {
    return degrees / kDegreesPerRadian / kFixedOne;
}

inline ZVFixedPoint operator+(ZVFixedPoint a, ZVFixedPoint b) {
    return {Sum(a.v, b.v), Sum(a.h, b.h)};
}
inline ZVFixedPoint operator-(ZVFixedPoint a, ZVFixedPoint b) {
    return {Difference(a.v, b.v), Difference(a.h, b.h)};
}
inline bool operator==(ZVFixedPoint a, ZVFixedPoint b) {
    return a.v == b.v && a.h == b.h;
}
inline ZVFixedPoint TopLeft(const FixedRect& rect) {
    return {rect.top, rect.left};
}
inline ZVFixedPoint SizeOf(const FixedRect& rect) {
    return ZVFixedPoint{rect.bottom, rect.right} - TopLeft(rect);
}

FixedRect Moved(const FixedRect& rect, ZVFixedPoint way);
FixedRect Grown(const FixedRect& rect, Fixed margin);
FixedRect United(const FixedRect& first, const FixedRect& second);
FixedRect BoundsOf(const Quad& quad);

// Bottom left, top left, top right, bottom right.
Quad CornersOf(const FixedRect& rect);

// Angles are radians, counter-clockwise on the page.
ZVFixedPoint Turned(ZVFixedPoint point, ZVFixedPoint centre, double angle);
ZVFixedPoint PointAtAngle(ZVFixedPoint point, double distance, double angle);
ZVFixedPoint FootOfPerpendicular(ZVFixedPoint a, ZVFixedPoint b, ZVFixedPoint point);

// The pairs of segments that cross and are no neighbours.
int32_t CountSelfCrossings(std::span<const ZVFixedPoint> points);

// By how much a character is turned about its centre: not at all in vertical text.
double TurnOf(const CurveTextData& record, const CurveCharacter& character);

// A box of a character as it lies in its object, and a point of the object as that box sees it.
Quad GetGlyphQuad(const CurveTextData& record, const CurveCharacter& character, const FixedRect& box);
ZVFixedPoint ToGlyphSpace(const CurveTextData& record, const CurveCharacter& character, ZVFixedPoint point);

} // namespace pathtext

#include "Platform/Host/Document/Objects/Affine.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>

double ToPoints(Fixed value) {
    return value / double(kFixedOne);
}

Fixed ToFixed(double points) {
    const double units = std::round(points * kFixedOne);
    if (std::isnan(units)) return 0;
    return Fixed(std::clamp(units, double(std::numeric_limits<Fixed>::min()),
                            double(std::numeric_limits<Fixed>::max())));
}

static Fixed Limited(int64_t value) {
    return Fixed(std::clamp(value, int64_t(std::numeric_limits<Fixed>::min()),
                            int64_t(std::numeric_limits<Fixed>::max())));
}

Fixed Add(Fixed first, Fixed second) {
    return Limited(int64_t(first) + second);
}

Fixed Subtract(Fixed first, Fixed second) {
    return Limited(int64_t(first) - second);
}

PathPoint ToPathPoint(ZVFixedPoint point) {
    return {ToPoints(point.h), ToPoints(point.v)};
}

ZVFixedPoint ToFixedPoint(PathPoint point) {
    return {ToFixed(point.y), ToFixed(point.x)};
}

static void Store(const Affine& affine, Fixed* m) {
    const double rows[9] = {affine.hh, affine.hv, 0, affine.vh, affine.vv, 0, affine.h, affine.v, 1};
    std::transform(rows, rows + 9, m, ToFixed);
}

Affine ToAffine(const Matrix& matrix) {
    const Fixed* m = matrix.m;
    return {ToPoints(m[0]), ToPoints(m[1]), ToPoints(m[3]), ToPoints(m[4]), ToPoints(m[6]), ToPoints(m[7])};
}

Matrix ToMatrix(const Affine& affine) {
    Matrix matrix{};
    Store(affine, matrix.m);
    if (const auto inverse = Inverse(affine)) Store(*inverse, matrix.inverse);
    return matrix;
}

Affine Compose(const Affine& second, const Affine& first) {
    const PathPoint origin = second({first.h, first.v});
    return {second.hh * first.hh + second.vh * first.hv,
            second.hv * first.hh + second.vv * first.hv,
            second.hh * first.vh + second.vh * first.vv,
            second.hv * first.vh + second.vv * first.vv,
            origin.x,
            origin.y};
}

std::optional<Affine> Inverse(const Affine& a) {
    const double determinant = a.hh * a.vv - a.hv * a.vh;
    if (std::abs(determinant) < 1e-12) return std::nullopt;
    Affine inverse{a.vv / determinant, -a.hv / determinant, -a.vh / determinant, a.hh / determinant, 0, 0};
    const PathPoint origin = inverse({a.h, a.v});
    inverse.h = -origin.x;
    inverse.v = -origin.y;
    return inverse;
}

Affine Translation(double horizontal, double vertical) {
    return {1, 0, 0, 1, horizontal, vertical};
}

Affine Rotation(double degrees, PathPoint centre) {
    const double angle = degrees * std::numbers::pi / 180;
    const Affine turn{std::cos(angle), std::sin(angle), -std::sin(angle), std::cos(angle), 0, 0};
    const PathPoint turned = turn(centre);
    return {turn.hh, turn.hv, turn.vh, turn.vv, centre.x - turned.x, centre.y - turned.y};
}

Affine RectToRect(const FixedRect& from, const FixedRect& to) {
    const auto scale = [](Fixed fromStart, Fixed fromEnd, Fixed toStart, Fixed toEnd) {
        return fromStart == fromEnd ? 1.0 : (double(toEnd) - toStart) / (double(fromEnd) - fromStart);
    };
    const double h = scale(from.left, from.right, to.left, to.right);
    const double v = scale(from.top, from.bottom, to.top, to.bottom);
    return {
        h, 0, 0, v, ToPoints(to.left) - h * ToPoints(from.left), ToPoints(to.top) - v * ToPoints(from.top)};
}

FixedRect MapRect(const Affine& affine, const FixedRect& rect) {
    const ZVFixedPoint corners[4] = {
        MapPoint(affine, {rect.top, rect.left}), MapPoint(affine, {rect.top, rect.right}),
        MapPoint(affine, {rect.bottom, rect.left}), MapPoint(affine, {rect.bottom, rect.right})};
    FixedRect bounds{corners[0].v, corners[0].h, corners[0].v, corners[0].h};
    for (const ZVFixedPoint& corner : corners)
        bounds = Union(bounds, {corner.v, corner.h, corner.v, corner.h});
    return bounds;
}

ZVFixedPoint MapPoint(const Affine& affine, ZVFixedPoint point) {
    return ToFixedPoint(affine(ToPathPoint(point)));
}

FixedRect Ordered(const FixedRect& rect) {
    return {std::min(rect.top, rect.bottom), std::min(rect.left, rect.right), std::max(rect.top, rect.bottom),
            std::max(rect.left, rect.right)};
}

FixedRect Union(const FixedRect& a, const FixedRect& b) {
    return {std::min(a.top, b.top), std::min(a.left, b.left), std::max(a.bottom, b.bottom),
            std::max(a.right, b.right)};
}

FixedRect Grown(const FixedRect& rect, Fixed margin) {
    return {Subtract(rect.top, margin), Subtract(rect.left, margin), Add(rect.bottom, margin),
            Add(rect.right, margin)};
}

std::optional<FixedRect> Common(const FixedRect& a, const FixedRect& b) {
    const FixedRect both{std::max(a.top, b.top), std::max(a.left, b.left), std::min(a.bottom, b.bottom),
                         std::min(a.right, b.right)};
    return both.top < both.bottom && both.left < both.right ? std::optional(both) : std::nullopt;
}

bool IsEqual(const FixedRect& a, const FixedRect& b) {
    return a.top == b.top && a.left == b.left && a.bottom == b.bottom && a.right == b.right;
}

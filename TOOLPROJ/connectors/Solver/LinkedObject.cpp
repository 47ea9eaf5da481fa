#include "TOOLPROJ/connectors/Solver/LinkedObject.h"

#include "Core/API/ZVTOOL.h"

#include <algorithm>
#include <cmath>

namespace connectors {

namespace {

constexpr Fixed kHalfRootTwo = 46341;

Fixed Middle(Fixed a, Fixed b) {
    return Fixed((int64_t(a) + b) >> 1);
}

// One coordinate of an anchor. That of a rounded corner lies on the curve.
Fixed AnchorBetween(Fixed low, Fixed high, int place, Fixed radius) {
    const Fixed inset = Difference(radius, host->MultiplyFixed(kHalfRootTwo, radius));
    return place == 0 ? Sum(low, inset) : place == 1 ? Middle(low, high) : Difference(high, inset);
}

} // namespace

ZVFixedPoint LinkedObject::GetAnchorPoint(const FixedRect& rect, ConnectorAnchor anchor) const {
    if (seen) {
        const auto [v, h] = (*seen)[anchor];
        return ToPage({Fixed(std::lround(std::lerp(rect.top, rect.bottom, v))),
                       Fixed(std::lround(std::lerp(rect.left, rect.right, h)))});
    }
    const int row = anchor / 3, column = anchor % 3;
    const ZVFixedPoint half{Gap(rect.bottom, rect.top) / 2, Gap(rect.right, rect.left) / 2};
    ZVFixedPoint radii{};
    if (row != 1 && column != 1)
        radii =
            isOval ? half : ZVFixedPoint{std::min(cornerRadii.v, half.v), std::min(cornerRadii.h, half.h)};
    return ToPage({AnchorBetween(rect.top, rect.bottom, row, radii.v),
                   AnchorBetween(rect.left, rect.right, column, radii.h)});
}

FixedRect LinkedObject::RectAtAnchor(ConnectorAnchor anchor, ZVFixedPoint point) const {
    return Shifted(box, FromPage(point) - FromPage(GetAnchorPoint(box, anchor)));
}

ZVFixedPoint LinkedObject::ToPage(ZVFixedPoint point) const {
    if (matrix) host->TransformPoint(&point, &*matrix);
    return point;
}

// The inverse that a matrix carries is rounded by itself; the way there and back would miss by more than the
// tolerance.
ZVFixedPoint LinkedObject::FromPage(ZVFixedPoint point) const {
    if (!matrix) return point;
    const auto m = [&](int i) { return InPoints(matrix->m[i]); };
    const double determinant = m(0) * m(4) - m(1) * m(3);
    if (determinant == 0) return point;
    const double h = InPoints(point.h) - m(6), v = InPoints(point.v) - m(7);
    return DoublePairToFixed({(v * m(0) - h * m(1)) / determinant, (h * m(4) - v * m(3)) / determinant});
}

bool ConstraintHolds(const ConnectorRecord& record, const FixedRect& points) {
    const ZVFixedPoint start = TopLeft(points), end = BottomRight(points);
    if (record.linkType == kLinkFixedLength)
        return Coincide(FixedPointDistance(start, end), record.fixedLength);
    if (record.linkType == kLinkFixedAngle)
        return Coincide(start, end) || IsSameSlope(LineAngle(start, end), record.fixedAngle);
    if (IsRigid(record.linkType)) return Coincide(end - start, record.endPoint - record.startPoint);
    return FollowsFreely(record.linkType);
}

} // namespace connectors

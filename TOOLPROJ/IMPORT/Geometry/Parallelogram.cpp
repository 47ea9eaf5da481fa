#include "TOOLPROJ/IMPORT/Geometry/Parallelogram.h"

#include <numbers>

namespace gdp {
namespace {
// Between two directions of the page; when they are the same, the arc goes nearly round.
ArcAngles AnglesBetween(DoublePoint start, DoublePoint end, bool isClockwise) {
    constexpr double kTurn = 2 * CAngle::kPi, kNearlyRound = kTurn - 0.01;
    double sweep = CAngle::SetFromSinCos(Cross(start, end), Dot(start, end)).value;
    if (sweep == 0)
        sweep = kNearlyRound;
    else if ((sweep > 0) != isClockwise)
        sweep -= Sign(sweep) * kTurn;
    return {CAngle::SetFromSinCos(start.x, -start.y), {sweep}};
}
} // namespace

CAngle CAngle::SetFromSinCos(double sine, double cosine) {
    return {std::atan2(sine, cosine) * (kPi / std::numbers::pi)};
}

Fixed CAngle::WholeDegrees() const {
    constexpr double kRoundingError = 1e-6; // which mustn't make 44 of 45
    return Truncate(Degrees() + Sign(value) * kRoundingError) * kFixedOne;
}

CParallelogram::CParallelogram(DoublePoint p, DoublePoint q, DoublePoint r)
    : cornerP(p), cornerQ(q), cornerR(r) {
    const DoublePoint first = r - p, second = q - r;
    const double width = Length(first), side = Length(second);
    sinRotation = -first.y / width;
    cosRotation = first.x / width;
    sinSkew = -Cross(first, second) / width / side;
    cosSkew = -Dot(first, second) / width / side;
    verticalFlip = sinSkew > 0;
    const double height = GetSkewFactor() != 0 ? side * std::abs(sinSkew) : side;
    frame = {0, 0, width, verticalFlip ? -height : height};
}

bool CParallelogram::IsDegenerate() const {
    return !std::isnormal(sinSkew) || !std::isfinite(cosSkew);
}

double CParallelogram::GetSkewFactor() const {
    constexpr double kSlight = 0.01;
    return std::abs(sinSkew) > kSlight && std::abs(cosSkew) > kSlight ? cosSkew / sinSkew : 0;
}

COval::COval(DoublePoint centre, DoublePoint first, DoublePoint second)
    : CParallelogram(centre, first + second - centre, first) {
    frame.top = -frame.bottom;
    frame.left = -frame.right;
}

// The angles are those on the circle that the oval is made from.
ArcAngles COval::ComputeOvalArc(DoublePoint start, DoublePoint end) const {
    const auto onCircle = [this](DoublePoint direction) {
        const DoublePoint upright = Rotated(direction, cosRotation, sinRotation);
        return DoublePoint{(upright.x - GetSkewFactor() * upright.y) / frame.right,
                           upright.y / std::abs(frame.bottom)};
    };
    return AnglesBetween(onCircle(start), onCircle(end), !verticalFlip);
}

ArcAngles ComputeCircularArcAngles(DoublePoint start, DoublePoint end, const CoordMapping& mapping) {
    return AnglesBetween(mapping.MapDirection(start), mapping.MapDirection(end),
                         mapping.dirX != mapping.dirY);
}

} // namespace gdp

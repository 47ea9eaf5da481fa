#include "TOOLPROJ/transformpanel/Geometry/Matrices.h"

#include "TOOLPROJ/transformpanel/Geometry/Boxes.h"

#include <numbers>

namespace transform {

using std::numbers::pi;

// The linear entries of a matrix, applied about a point.
static Matrix About(ZVFixedPoint centre, double hh, double hv, double vh, double vv) {
    Matrix linear, toZero, back;
    for (Matrix* matrix : {&linear, &toZero, &back}) host->SetIdentityMatrix(matrix);
    linear.m[0] = InFixed(hh);
    linear.m[1] = InFixed(hv);
    linear.m[3] = InFixed(vh);
    linear.m[4] = InFixed(vv);
    host->TranslateMatrix(Difference(0, centre.h), Difference(0, centre.v), &toZero);
    host->ConcatMatrix(&linear, &toZero);
    host->TranslateMatrix(centre.h, centre.v, &back);
    host->ConcatMatrix(&back, &linear);
    return back;
}

bool KeepsLengths(const Matrix& matrix) {
    constexpr double kTolerance = 16.0 / kFixedOne; // what some turns in a row lose
    const double hh = InPoints(matrix.m[0]), hv = InPoints(matrix.m[1]), vh = InPoints(matrix.m[3]),
                 vv = InPoints(matrix.m[4]);
    return std::abs(hh * hh + hv * hv - 1) < kTolerance && std::abs(vh * vh + vv * vv - 1) < kTolerance &&
           std::abs(hh * vh + hv * vv) < kTolerance;
}

std::optional<double> RotationFromMatrix(const Matrix& matrix) {
    constexpr double kTolerance = 0.02; // radians
    const auto entry = [&](int index) { return InPoints(matrix.m[index]); };
    for (const int index : {0, 1, 3, 4})
        if (std::abs(entry(index)) > 1) return {};
    const double byCosine = std::acos(entry(0)), bySine = std::asin(-entry(1));
    if (std::abs(byCosine - std::acos(entry(4))) >= kTolerance ||
        std::abs(bySine - std::asin(entry(3))) >= kTolerance)
        return {};
    const double angle = byCosine > pi / 2 ? pi - std::abs(bySine) : std::abs(bySine);
    if (std::abs(byCosine - angle) >= kTolerance) return {};
    return angle * 180 / pi;
}

void BuildRotationAbout(ZVFixedPoint centre, Fixed angle, Matrix& matrix) {
    const double cosine = std::cos(InPoints(angle)), sine = std::sin(InPoints(angle));
    Matrix turn = About(centre, cosine, -sine, sine, cosine);
    host->ConcatMatrix(&turn, &matrix);
    matrix = turn;
}

bool BuildSkewAbout(int16_t direction, ZVFixedPoint centre, Fixed angle, Matrix& matrix) {
    const double slope = std::tan(InPoints(angle)), size = std::abs(InPoints(angle));
    if (std::abs(slope) >= INT16_MAX) return false;
    const double sign = size > pi / 2 && size < 3 * pi / 2 ? 1 : -1;
    const Matrix skew = About(centre, 1, direction == kSkewVertical ? sign * slope : 0,
                              direction == kSkewHorizontal ? slope : 0, 1);
    host->ConcatMatrix(&matrix, &skew);
    return true;
}

} // namespace transform

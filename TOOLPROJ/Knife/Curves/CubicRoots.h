// The one root finder of the engine.
#pragma once

#include "TOOLPROJ/Knife/Curves/Bezier.h"

namespace knife {

struct CubicRoots {
    static constexpr int kEverywhere = -1; // the count of a polynomial that is identically zero

    int count = 0;
    std::array<double, 3> roots{}; // ascending; a double root stands twice
    std::array<int, 4> signs{};    // before the first root, between the roots, after the last

    bool Any() const { return count > 0; }
    bool IsEverywhere() const { return count == kEverywhere; }
    double First() const { return roots[0]; }
    double Last() const { return roots[count - 1]; }
};

// The roots in [0, 1] of the cubic with these Bernstein coefficients.
CubicRoots FindBernsteinCubicRoots(ControlValues coefficients);

// The same after coefficients within a tolerance were made zero.
inline CubicRoots FindSnappedRoots(ControlValues coefficients, double tolerance) {
    for (double& value : coefficients) value = Snapped(value, tolerance);
    return FindBernsteinCubicRoots(coefficients);
}

// Both roots of a t^2 + 2 b t + c, ascending and free of cancellation. The discriminant is b^2 - a c as the
// caller has snapped it, and not negative; a isn't zero.
std::array<double, 2> QuadraticRoots(double a, double b, double c, double discriminant);

} // namespace knife

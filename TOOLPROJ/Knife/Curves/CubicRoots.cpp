#include "TOOLPROJ/Knife/Curves/CubicRoots.h"

namespace knife {

namespace {

constexpr double kPrecision = 1e-14; // of roots, and of coefficients as a part of the largest
constexpr int kMostNewtonSteps = 99;
constexpr double kFlattestNewtonSlope = 0.1;

// P(t) = b0 + 3 d1 t + 3 e1 t^2 + g t^3, with the differences of the Bernstein coefficients.
struct Polynomial {
    ControlValues b;
    double tolerance, d1, d3, e1, e2, g;

    Polynomial(const ControlValues& coefficients, double within) : b(coefficients), tolerance(within) {
        const double first = b[1] - b[0], second = b[2] - b[1], third = b[3] - b[2];
        d1 = Snap(first);
        d3 = Snap(third);
        e1 = Snap(second - first);
        e2 = Snap(third - second);
        g = Snap((third - second) - (second - first));
    }
    double Snap(double value) const { return Snapped(value, tolerance); }
    double At(double t) const { return t == 1 ? b[3] : b[0] + t * (3 * d1 + t * (3 * e1 + t * g)); }
    double Slope(double t) const { return 3 * d1 + t * (6 * e1 + t * 3 * g); }
    double Bend(double t) const { return e1 + t * g; }
};

int SignOrMinus(double value) {
    return value <= 0 ? -1 : 1;
}
bool IsInUnitInterval(double t) {
    return t >= 0 && t <= 1;
}

void Append(CubicRoots& found, double root) {
    if (IsInUnitInterval(root) && found.count < 3) found.roots[found.count++] = root;
}

CubicRoots WithoutRoots(int sign) {
    return {.signs = {sign}};
}

CubicRoots LinearRoot(const ControlValues& b) {
    const int before = b[1] - b[3] <= 0 ? -1 : 1;
    return {1, {b[0] / (b[0] - b[3])}, {before, -before}};
}

CubicRoots ParabolaRoots(const Polynomial& p) {
    // A root that is known to lie on the end must not be lost to rounding.
    const bool endsOnRoot = p.b[3] == 0;
    const double discriminant = p.Snap(p.d1 * p.d1 - 4.0 / 3 * p.b[0] * p.e1);
    if (discriminant < 0 && !endsOnRoot) return WithoutRoots(SignOrMinus(p.b[0]));

    std::array<double, 2> roots{1, 1};
    if (discriminant > 0 || !endsOnRoot)
        roots = QuadraticRoots(2 * p.e1, p.d1, 2.0 / 3 * p.b[0], discriminant);
    if (discriminant > 0) {
        for (double& root : roots) root = std::abs(root - 1) <= kPrecision ? 1 : Snapped(root, kPrecision);
        if (endsOnRoot) roots[std::abs(roots[1] - 1) < std::abs(roots[0] - 1)] = 1;
        if (roots[0] == 0 && roots[1] == 0) roots[0] = -kPrecision;
        if (roots[0] == 1 && roots[1] == 1) roots[1] = 1 + kPrecision;
    }
    CubicRoots found = WithoutRoots(Sign(p.e1));
    for (const double root : roots) {
        const int before = found.signs[found.count];
        Append(found, root);
        if (root <= 1) found.signs[found.count] = -before;
    }
    return found;
}

// With a root on an end, what is left is a quadratic: 3 d + 3 e s + g s^2, where s counts from that end. Its
// discriminant is a square, which also vanishes for a short and almost straight curve far from 0: a double
// root counts only where the polynomial does.
void AppendRemainingRoots(CubicRoots& found, const Polynomial& p, double d, double e, double end) {
    double discriminant = e * e - 4.0 / 3 * p.g * d;
    if (p.Snap(discriminant) == 0 && p.Snap(p.At(end - 1.5 * e / p.g)) == 0) discriminant = 0;
    if (discriminant < 0) return;
    for (const double root : QuadraticRoots(2.0 / 3 * p.g, e, 2 * d, discriminant)) Append(found, end + root);
}

CubicRoots RootsWithOneOnAnEnd(const Polynomial& p) {
    const ControlValues& b = p.b;
    CubicRoots found;
    if (b[0] == 0) Append(found, 0);
    if (b[0] != 0)
        AppendRemainingRoots(found, p, p.d3, p.e2, 1);
    else if (b[3] != 0)
        AppendRemainingRoots(found, p, b[1], p.e1, 0);
    else if (Sign(b[1]) != Sign(b[2]))
        Append(found, b[1] / (b[1] - b[2]));
    if (b[3] == 0) Append(found, 1);

    for (int gap = 0; gap <= found.count; ++gap) {
        const double from = gap == 0 ? 0 : found.roots[gap - 1],
                     to = gap == found.count ? 1 : found.roots[gap];
        found.signs[gap] = Sign(p.At((from + to) / 2));
    }
    return found;
}

double Bisect(const Polynomial& p, double near, double far) {
    const int farSign = Sign(p.At(far));
    while (std::abs(far - near) > kPrecision) {
        const double middle = (near + far) / 2;
        (Sign(p.At(middle)) == farSign ? far : near) = middle;
    }
    return (near + far) / 2;
}

// P is monotone and bends one way between the two, and changes its sign. From the end where P and P'' agree,
// Newton's steps stay on one side of the root.
double RootInGap(const Polynomial& p, double left, double right) {
    const bool startsLeft = Sign(p.At(left)) == Sign(p.Bend((left + right) / 2));
    double t = startsLeft ? left : right;
    for (int steps = 0; steps < kMostNewtonSteps; ++steps) {
        const double slope = p.Slope(t);
        if (std::abs(slope) < kFlattestNewtonSlope) return Bisect(p, t, startsLeft ? right : left);
        const double step = p.At(t) / slope;
        t = std::clamp(t - step, left, right);
        if (std::abs(step) <= kPrecision) break;
    }
    return t;
}

CubicRoots GeneralRoots(const Polynomial& p) {
    // The inflection lies between the two critical points, so this order is ascending.
    constexpr double kNone = -1;
    std::array<double, 4> breakpoints = {kNone, kNone, kNone, 1};
    if (const double discriminant = p.Snap(p.e1 * p.e1 - p.d1 * p.g); discriminant >= 0) {
        const auto critical = QuadraticRoots(p.g, p.e1, p.d1, discriminant);
        breakpoints[0] = critical[0];
        breakpoints[2] = critical[1];
    }
    if (p.e1 * p.e2 <= 0) breakpoints[1] = std::clamp(-p.e1 / p.g, 0.0, 1.0);

    CubicRoots found;
    double left = 0, leftValue = p.b[0];
    for (const double right : breakpoints) {
        if (!(right > left && right <= 1) || found.count == 3) continue;
        const double rightValue = p.At(right);
        if (rightValue == 0 || Sign(leftValue) == -Sign(rightValue)) {
            found.signs[found.count] = SignOrMinus(leftValue);
            Append(found, rightValue == 0 ? right : RootInGap(p, left, right));
        }
        left = right;
        leftValue = rightValue;
    }
    found.signs[found.count] = SignOrMinus(found.Any() ? p.b[3] : p.b[0]);
    return found;
}

} // namespace

std::array<double, 2> QuadraticRoots(double a, double b, double c, double discriminant) {
    if (discriminant == 0) return {-b / a, -b / a};
    const double sum = -(b + std::copysign(std::sqrt(discriminant), b));
    return {std::min(sum / a, c / sum), std::max(sum / a, c / sum)};
}

CubicRoots FindBernsteinCubicRoots(ControlValues b) {
    const double tolerance = kPrecision * LargestMagnitude(b);
    for (double& value : b) value = Snapped(value, tolerance);
    if (b[0] > 0 && b[1] >= 0 && b[2] >= 0 && b[3] > 0) return WithoutRoots(1);
    if (b[0] < 0 && b[1] <= 0 && b[2] <= 0 && b[3] < 0) return WithoutRoots(-1);
    if (b == ControlValues{}) return {.count = CubicRoots::kEverywhere};

    const Polynomial p(b, tolerance);
    if (p.g == 0) return p.e1 == 0 ? LinearRoot(b) : ParabolaRoots(p);
    return b[0] == 0 || b[3] == 0 ? RootsWithOneOnAnEnd(p) : GeneralRoots(p);
}

} // namespace knife

#include "TOOLPROJ/Knife/Curves/MonotoneArcs.h"

#include "TOOLPROJ/Knife/Curves/CubicRoots.h"
#include "TOOLPROJ/Knife/Curves/Errors.h"

namespace knife {

namespace {

constexpr double kSlopePrecision = 1e-14; // as a part of the largest coefficient
constexpr double kSameBreakpoint = 1e-12;

// The roots of the derivative, A - 2 f t + m t^2, and its signs between them.
CubicRoots FindCoordinateExtrema(const ControlValues& p) {
    double a = p[1] - p[0], f = a - (p[2] - p[1]), m = (p[3] - p[0]) - 3 * (p[2] - p[1]);
    const double tolerance = kSlopePrecision * std::max({std::abs(a), std::abs(f), std::abs(m)});
    for (double* value : {&a, &f, &m}) *value = Snapped(*value, tolerance);

    // It begins with the sign far to the left, which changes at each root.
    CubicRoots extrema{.signs = {m != 0 ? Sign(m) : f != 0 ? Sign(f) : Sign(a)}};
    const auto pass = [&](double root) {
        if (root >= 1) return;
        const int before = extrema.signs[extrema.count];
        if (root > 0) extrema.roots[extrema.count++] = root;
        extrema.signs[extrema.count] = -before;
    };
    if (m != 0) {
        if (const double discriminant = Snapped(f * f - m * a, tolerance); discriminant > 0)
            for (const double root : QuadraticRoots(m, -f, a, discriminant)) pass(root);
    } else if (f != 0) {
        pass(a / (2 * f));
    }
    return extrema;
}

// The inflections, and the turning signs between them.
CubicRoots FindTurningChanges(const Cubic& p, double tolerance) {
    const Point a = p[1] - p[0], b = p[2] - p[1], c = p[3] - p[2];
    const double ab = Cross(a, b), ac = Cross(a, c), bc = Cross(b, c);
    const CubicRoots changes =
        FindSnappedRoots({9 * ab, 3 * ab + 3 * ac, 3 * ac + 3 * bc, 9 * bc}, tolerance);
    return changes.IsEverywhere() ? CubicRoots{} : changes;
}

// Goes through the pieces between roots.
struct Cursor {
    CubicRoots list;
    int piece = 0;

    double PieceEnd() const { return piece < list.count ? list.roots[piece] : 1; }
    int PieceSign() const { return list.signs[piece]; }
    void MoveTo(double t) {
        while (piece < list.count && PieceEnd() - t <= kSameBreakpoint) ++piece;
    }
};

} // namespace

ArcSplit SplitIntoMonotoneArcs(const Cubic& curve) {
    const double tolerance = LargestCoordinate(curve) * kRelativeTolerance;
    ArcSplit split;
    if (MaxNorm(curve[1] - curve[0]) <= tolerance && MaxNorm(curve[3] - curve[2]) <= tolerance) {
        split.signs[split.count++] = {Sign(Chord(curve).x), Sign(Chord(curve).y), 0};
    } else {
        Cursor x{FindCoordinateExtrema(Coordinates(curve, &Point::x))};
        Cursor y{FindCoordinateExtrema(Coordinates(curve, &Point::y))};
        Cursor turn{FindTurningChanges(curve, tolerance)};
        while (1 - split.t[split.count] > kSameBreakpoint) {
            if (split.count == kMostArcs) SetEngineError(kBadArcCount);
            for (Cursor* cursor : {&x, &y, &turn}) cursor->MoveTo(split.t[split.count]);
            split.signs[split.count++] = {x.PieceSign(), y.PieceSign(), turn.PieceSign()};
            split.t[split.count] = std::min({x.PieceEnd(), y.PieceEnd(), turn.PieceEnd()});
        }
    }
    if (split.count == 0) SetEngineError(kBadArcCount);
    split.t[split.count] = 1;
    return split;
}

Arc SplitSegmentAt(const Cubic& curve, const ArcSplit& split, int index) {
    const ArcSigns& signs = split.signs[index];
    if (split.count == 1) return {signs, curve};
    const Window piece{Evaluate(curve, split.t[index]), Evaluate(curve, split.t[index + 1])};
    return {signs,
            signs.turnSign != 0 ? piece.ControlPoints() : StraightCubic(piece.from.point, piece.to.point)};
}

} // namespace knife

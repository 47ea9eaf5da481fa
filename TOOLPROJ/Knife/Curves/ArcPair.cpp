#include "TOOLPROJ/Knife/Curves/ArcPair.h"

namespace knife {

namespace {

constexpr double kSameIntersection = 1e-10; // in places and in parameters

std::array<Point, 4> BezierToPowerBasis(const Cubic& p) {
    const Point a = p[1] - p[0], b = p[2] - p[1], c = p[3] - p[2];
    return {p[0], a * 3, (b - a) * 3, (c - b) - (b - a)};
}

Sample EvaluatePowerCubic(const std::array<Point, 4>& c, double t) {
    return {t, c[0] + (c[1] + (c[2] + c[3] * t) * t) * t, (c[1] + (c[2] * 2 + c[3] * (3 * t)) * t) / 3};
}

ControlValues ControlPointDistances(const Line& line, const Window& window) {
    const Cubic points = window.ControlPoints();
    ControlValues distances;
    for (size_t i = 0; i < points.size(); ++i) distances[i] = Dot(points[i] - line.reference, line.normal);
    return distances;
}

} // namespace

PairedArc::PairedArc(const Arc& arc) : Arc(arc), power(BezierToPowerBasis(p)), whole{StartOf(p), EndOf(p)} {}

void PairedArc::Read(Reading reading) {
    reversed = reading != Reading::kAsGiven && xSign < 0;
    mirrored = reading == Reading::kNormalized && Bulge() < 0;
    whole = {EvaluateNormalizedArc(0), EvaluateNormalizedArc(1)};
}

Sample PairedArc::EvaluateNormalizedArc(double t) const {
    const double given = reversed ? 1 - t : t;
    Sample sample = given == 1 ? EndOf(p) : EvaluatePowerCubic(power, given);
    sample.t = t;
    if (reversed) sample.slope = -sample.slope;
    if (mirrored) {
        sample.point.y = -sample.point.y;
        sample.slope.y = -sample.slope.y;
    }
    return sample;
}

Box PairedArc::Bounds() const {
    return Box::Around(p[0], p[3]);
}

ArcPair::ArcPair(const Arc& a, const Arc& b, double within, Intersections& results)
    : arcs{PairedArc(a), PairedArc(b)}, tolerance(within), found(results) {}

void ArcPair::Read(Reading reading) {
    for (PairedArc& arc : arcs) arc.Read(reading);
}

CubicRoots ArcPair::Meet(const Line& line, const Window& window) const {
    return FindSnappedRoots(ControlPointDistances(line, window), tolerance);
}

CubicRoots ArcPair::MeetOrStraighten(const Line& line, int arc, const Window& window) {
    const CubicRoots roots = Meet(line, window);
    if (roots.IsEverywhere()) arcs[arc].turnSign = 0;
    return roots;
}

void ArcPair::AddIntersection(double a, double b) {
    if (found.count < 0) return;
    if (arcs[kA].reversed) a = 1 - a;
    if (arcs[kB].reversed) b = 1 - b;

    const auto isSamePlace = [this](int arc, double t, double other) {
        return SumNorm(Evaluate(arcs[arc].p, t).point - Evaluate(arcs[arc].p, other).point) <=
               kSameIntersection;
    };
    for (int i = 0; i < found.count; ++i)
        if (std::abs(a - found.tA[i]) + std::abs(b - found.tB[i]) <= kSameIntersection &&
            isSamePlace(kA, a, found.tA[i]) && isSamePlace(kB, b, found.tB[i]))
            return;

    if (found.count == Intersections::kCapacity) {
        found.count = -found.count;
        return;
    }
    found.tA[found.count] = a;
    found.tB[found.count++] = b;
}

} // namespace knife

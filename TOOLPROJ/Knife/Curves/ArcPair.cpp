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

bool ArcPair::IsSameMeeting(const Meeting& a, const Meeting& b) const {
    const auto isSamePlace = [&](int arc) {
        return SumNorm(PointAt(arc, a[arc]) - PointAt(arc, b[arc])) <= kSameIntersection;
    };
    return std::abs(a[kA] - b[kA]) + std::abs(a[kB] - b[kB]) <= kSameIntersection && isSamePlace(kA) &&
           isSamePlace(kB);
}

bool ArcPair::IsAtEnd(const Meeting& meeting) const {
    return std::ranges::any_of(std::array{kA, kB}, [&](int arc) {
        const Point point = PointAt(arc, meeting[arc]);
        return Coincide(point, arcs[arc].p[0]) || Coincide(point, arcs[arc].p[3]);
    });
}

// Looked at in more than one place, since arcs that cross three times may also meet right in the middle.
bool ArcPair::RunTogether(const Meeting& from, const Meeting& to) const {
    const Point along = NormalizeVector2(PointAt(kA, to[kA]) - PointAt(kA, from[kA]));
    return std::ranges::all_of(std::array{0.2, 0.5, 0.7}, [&](double part) {
        const auto at = [&](int arc) { return PointAt(arc, from[arc] + (to[arc] - from[arc]) * part); };
        return std::abs(Cross(along, at(kA) - at(kB))) <= tolerance;
    });
}

void ArcPair::AddIntersection(double a, double b) {
    if (found.count < 0) return;
    const Meeting meeting{arcs[kA].reversed ? 1 - a : a, arcs[kB].reversed ? 1 - b : b};
    for (int i = 0; i < found.count; ++i) {
        const Meeting known{found.tA[i], found.tB[i]};
        if (IsSameMeeting(meeting, known)) return;
        // Parts of one curve run together up to an end of either. Arcs that only touch do so as well, for as
        // far as the tolerance reaches: that is one meeting, at an end if there is one.
        const bool isAtEnd = IsAtEnd(meeting);
        if ((isAtEnd && IsAtEnd(known)) || !RunTogether(meeting, known)) continue;
        if (isAtEnd) Put(i, meeting);
        return;
    }
    if (found.count == Intersections::kCapacity)
        found.count = -found.count;
    else
        Put(found.count++, meeting);
}

void ArcPair::Put(int index, const Meeting& meeting) {
    found.tA[index] = meeting[kA];
    found.tB[index] = meeting[kB];
}

} // namespace knife

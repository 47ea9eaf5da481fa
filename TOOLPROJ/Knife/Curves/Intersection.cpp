#include "TOOLPROJ/Knife/Curves/Intersection.h"

#include "TOOLPROJ/Knife/Curves/ArcPair.h"

namespace knife {

namespace {

constexpr double kSmallestBox = 1e-10; // width and height together; a smaller one is a point

// Two lines, one leading on from the other, meet nowhere else. Most pairs of a polygon are such.
bool IsPlainCorner(const Arc& a, const Arc& b, double tolerance) {
    constexpr double kClearly = 1000; // times the tolerance
    if (a.turnSign != 0 || b.turnSign != 0 || SumNorm(b.p[0] - a.p[3]) != 0) return false;
    const Point in = Chord(a.p), out = Chord(b.p);
    const double margin = kClearly * tolerance * (SumNorm(in) + SumNorm(out));
    return Dot(in, out) > margin || std::abs(Cross(in, out)) > margin;
}

void RecordSharedEnds(ArcPair& pair) {
    for (const Sample& b : {pair[kB].whole.from, pair[kB].whole.to})
        for (const Sample& a : {pair[kA].whole.from, pair[kA].whole.to})
            if (pair.Coincide(a.point, b.point)) pair.AddIntersection(a.t, b.t);
}

bool BoxesAllowMeeting(const ArcPair& pair) {
    const Box a = pair[kA].Bounds(), b = pair[kB].Bounds();
    return a.Touches(b) && SumNorm(a.Size()) >= kSmallestBox && SumNorm(b.Size()) >= kSmallestBox;
}

void IntersectByShape(ArcPair& pair) {
    const PairedArc &a = pair[kA], &b = pair[kB];
    if (a.turnSign == 0 && b.turnSign == 0)
        IntersectStraightArcs(pair);
    else if (a.turnSign == 0 || b.turnSign == 0)
        IntersectStraightWithCurved(pair, a.turnSign == 0 ? kA : kB);
    else if (a.xSign * a.ySign * b.xSign * b.ySign < 0)
        IntersectRisingWithFalling(pair);
    else if (a.Bulge() * b.Bulge() < 0)
        IntersectOppositeTurning(pair);
    else
        IntersectSameTurning(pair);
}

int CountCurved(const ArcPair& pair) {
    return (pair[kA].turnSign != 0) + (pair[kB].turnSign != 0);
}

} // namespace

Intersections IntersectCubicBeziers(const Arc& a, const Arc& b) {
    const double tolerance = std::max(LargestCoordinate(a.p), LargestCoordinate(b.p)) * kRelativeTolerance;
    Intersections found;
    if (IsPlainCorner(a, b, tolerance)) {
        found.count = 1;
        found.tA[0] = 1;
        found.tB[0] = 0;
        return found;
    }

    ArcPair pair(a, b, tolerance, found);
    RecordSharedEnds(pair);
    if (!BoxesAllowMeeting(pair)) return found;

    // A procedure that finds an arc to be straight after all leaves the pair to another one.
    for (;;) {
        const int curved = CountCurved(pair);
        IntersectByShape(pair);
        if (CountCurved(pair) == curved) return found;
        pair.Read(Reading::kAsGiven);
    }
}

} // namespace knife

// Two curved arcs that meet once at most from either side: each arc's tangent in turn leads to the other
// arc, and so ever closer to the meeting point.
#include "TOOLPROJ/Knife/Curves/ArcPair.h"

namespace knife {

namespace {

constexpr Point kRight{1, 0}, kUp{0, 1};
constexpr int kMostRounds = 500; // a walk that still creeps on then has stalled

enum class WalkEnd { kMet, kMissed, kStalled };

struct TangentWalk {
    Point forward; // the direction in which both points have to advance
    bool takesHindmostRoot = false;
    SamplePair current{}, saved{};
    int lastMoved = kA;

    double Advance(int arc) const { return Dot(current[arc].point - saved[arc].point, forward); }
};

// Where a handle is retracted there is no slope; the arc leaves that end towards its other handle.
Line TangentAt(const ArcPair& pair, int arc, const Sample& at) {
    const bool hasSlope = MaxNorm(at.slope) > pair.Tolerance();
    const Cubic& p = pair[arc].p;
    return Line::Along(at.point, hasSlope ? at.slope : at.t < 0.5 ? p[2] - p[0] : p[3] - p[1]);
}

// The end of an arc that comes first in a direction.
Sample HindEnd(const PairedArc& arc, Point forward) {
    return Dot(Chord(arc.p), forward) > 0 ? arc.whole.from : arc.whole.to;
}

bool FollowTangent(ArcPair& pair, TangentWalk& walk) {
    const int arc = Other(walk.lastMoved);
    const Line tangent = TangentAt(pair, walk.lastMoved, walk.current[walk.lastMoved]);
    const CubicRoots roots = pair.MeetOrStraighten(tangent, arc, pair[arc].whole);
    if (!roots.Any()) return false;
    const bool takesLast = walk.takesHindmostRoot && HindEnd(pair[arc], walk.forward).t == 1;
    walk.current[arc] = pair[arc].EvaluateNormalizedArc(takesLast ? roots.Last() : roots.First());
    walk.lastMoved = arc;
    return true;
}

WalkEnd Walk(ArcPair& pair, TangentWalk& walk) {
    SamplePair& at = walk.current;
    for (int round = 0; round < kMostRounds; ++round) {
        walk.saved = at;
        for (int step = 0; step < 2; ++step) {
            if (pair.Coincide(at[kA].point, at[kB].point)) return WalkEnd::kMet;
            if (!FollowTangent(pair, walk)) return WalkEnd::kMissed;
        }
        if (round > 0 && !(walk.Advance(kA) > 0 && walk.Advance(kB) > 0)) break;
    }
    if (pair.CoincideInEachAxis(at[kA].point, at[kB].point)) return WalkEnd::kMet;
    if (walk.Advance(Other(walk.lastMoved)) <= 0) at = walk.saved;
    at[walk.lastMoved] = walk.saved[walk.lastMoved];
    return pair.CoincideInEachAxis(at[kA].point, at[kB].point) ? WalkEnd::kMet : WalkEnd::kStalled;
}

// Puts both points on the line through the hind end that lies further on. False when an arc turns out
// straight.
bool StartLevel(ArcPair& pair, TangentWalk& walk, InternalCode missesB) {
    SamplePair& at = walk.current;
    const int owner = Dot(at[kB].point - at[kA].point, walk.forward) >= 0 ? kB : kA, other = Other(owner);
    const CubicRoots roots = pair.MeetOrStraighten({at[owner].point, walk.forward}, other, pair[other].whole);
    if (roots.count == 0) FailMissing(other, missesB);
    if (roots.Any()) at[other] = pair[other].EvaluateNormalizedArc(roots.First());
    return roots.Any();
}

SamplePair HindEnds(const ArcPair& pair, Point forward) {
    return {HindEnd(pair[kA], forward), HindEnd(pair[kB], forward)};
}

// The direction from which the tangents of a rising and a falling arc come to their crossing.
Point ApproachDirection(const PairedArc& a, const PairedArc& b) {
    if (a.Bulge() >= 0 && b.Bulge() >= 0) return kUp;
    if (a.Bulge() < 1 && b.Bulge() < 1) return -kUp;
    return a.turnSign * a.ySign < 1 && b.turnSign * b.ySign < 1 ? kRight : -kRight;
}

// After a stall: whether the other arc passes through the foremost point that the walk has reached.
bool MeetsAtForemostPoint(const ArcPair& pair, TangentWalk& walk) {
    SamplePair& at = walk.current;
    for (const int arc : {kA, kB})
        if (walk.Advance(arc) < 0) at[arc] = walk.saved[arc];
    const int foremost = Dot(at[kB].point - at[kA].point, walk.forward) > 0 ? kB : kA,
              other = Other(foremost);
    const CubicRoots roots = pair.Meet(Line::Vertical(at[foremost].point), pair[other].whole);
    if (!roots.Any()) return false;
    at[other] = pair[other].EvaluateNormalizedArc(roots.First());
    return pair.Coincide(at[kA].point, at[kB].point);
}

// Looks for a meeting point of arcs that turn oppositely, from one side. False when that settles the pair.
bool SearchFromSide(ArcPair& pair, Point forward) {
    const bool isFromLeft = forward.x > 0;
    TangentWalk walk{forward, true, HindEnds(pair, forward)};
    const SamplePair& at = walk.current;
    const auto haveMet = [&] { return pair.Coincide(at[kA].point, at[kB].point); };
    if (!haveMet() && !StartLevel(pair, walk, isFromLeft ? kLeftLineMissesB : kRightLineMissesB))
        return false;

    if (!haveMet()) {
        // They can only close in on each other while the arc that is open upwards lies above.
        const int hollow = pair[kA].Bulge() > 0 ? kA : kB;
        if (at[hollow].point.y <= at[Other(hollow)].point.y) return true;
        walk.lastMoved = isFromLeft ? hollow : Other(hollow);
        const WalkEnd end = Walk(pair, walk);
        if (end == WalkEnd::kMissed) return false;
        if (end == WalkEnd::kStalled && !MeetsAtForemostPoint(pair, walk)) {
            RunSamplingScan(pair, Reading::kLeftToRight);
            return false;
        }
    }
    pair.Record(at);
    return true;
}

} // namespace

void IntersectRisingWithFalling(ArcPair& pair) {
    for (const Sample& a : {pair[kA].whole.from, pair[kA].whole.to})
        for (const Sample& b : {pair[kB].whole.from, pair[kB].whole.to})
            if (pair.CoincideInEachAxis(a.point, b.point)) return pair.Record({a, b});

    TangentWalk walk{ApproachDirection(pair[kA], pair[kB])};
    SamplePair& at = walk.current;
    at = HindEnds(pair, walk.forward);
    if (!StartLevel(pair, walk, kLevelLineMissesB)) return;

    const Line between = Line::Along(Midpoint(at[kA].point, at[kB].point), walk.forward);
    walk.lastMoved = kB;
    CubicRoots roots = pair.MeetOrStraighten(between, kB, pair[kB].whole);
    if (roots.count == 0) {
        walk.lastMoved = kA;
        roots = pair.MeetOrStraighten(between, kA, pair[kA].whole);
    }
    if (!roots.Any()) return;
    at[walk.lastMoved] = pair[walk.lastMoved].EvaluateNormalizedArc(roots.First());

    const WalkEnd end = Walk(pair, walk);
    if (end == WalkEnd::kMet) pair.Record(at);
    if (end == WalkEnd::kStalled) RunSamplingScan(pair, Reading::kLeftToRight);
}

void IntersectOppositeTurning(ArcPair& pair) {
    if (SearchFromSide(pair, kRight)) SearchFromSide(pair, -kRight);
}

} // namespace knife

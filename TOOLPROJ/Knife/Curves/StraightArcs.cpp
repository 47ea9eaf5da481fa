// Intersections of which at least one arc is straight.
#include "TOOLPROJ/Knife/Curves/ArcPair.h"

#include <optional>

namespace knife {

namespace {

Line LineOf(const PairedArc& arc) {
    return Line::Along(arc.p[0], Chord(arc.p));
}

// Where an arc is level with a point, measured along an axis.
std::optional<Sample> Project(const ArcPair& pair, int arc, Point point, Point axis) {
    const CubicRoots roots = pair.Meet(Line::Across(point, axis), pair[arc].whole);
    if (!roots.Any()) return {};
    return pair[arc].EvaluateNormalizedArc(roots.First());
}

// False when the lines are parallel, or too nearly so to tell.
bool SettleCrossingLines(ArcPair& pair) {
    if (std::abs(Dot(NormalizeVector2(Chord(pair[kA].p)), LineOf(pair[kB]).normal)) <= pair.Tolerance())
        return false;
    std::array<double, 2> t{};
    for (const int arc : {kA, kB}) {
        const CubicRoots roots = pair.Meet(LineOf(pair[Other(arc)]), pair[arc].whole);
        if (roots.count == 0) return true;
        if (roots.IsEverywhere() || roots.First() != roots.Last()) return false;
        t[arc] = roots.First();
    }
    pair.AddIntersection(t[kA], t[kB]);
    return true;
}

// The windows begin at the ends in question. False when those aren't shared, or nothing else is.
bool SettleOverlapFromSharedEnd(ArcPair& pair, const WindowPair& from, int errorCode) {
    if (!pair.Coincide(from[kA].from.point, from[kB].from.point)) return false;
    pair.Record({from[kA].from, from[kB].from});
    if (pair.Coincide(from[kA].to.point, from[kB].to.point)) {
        pair.Record({from[kA].to, from[kB].to});
        return true;
    }
    for (const int arc : {kA, kB}) {
        const Sample& freeEnd = from[Other(arc)].to;
        const auto level = Project(pair, arc, freeEnd.point, Chord(pair[Other(arc)].p));
        if (!level) continue;
        if (!pair.Coincide(level->point, freeEnd.point)) SetEngineError(errorCode + arc);
        pair.Record(arc, level->t, freeEnd.t);
        return true;
    }
    return false;
}

// Records the ends that lie on the other arc, two at most, and answers their number.
int RecordOverlapEnds(ArcPair& pair) {
    int found = 0;
    for (const int arc : {kA, kB})
        for (const Sample& end : {pair[arc].whole.from, pair[arc].whole.to}) {
            const auto level = Project(pair, Other(arc), end.point, Chord(pair[arc].p));
            if (!level || !pair.Coincide(level->point, end.point)) continue;
            pair.Record(arc, end.t, level->t);
            if (++found == 2) return found;
        }
    return found;
}

} // namespace

void IntersectStraightArcs(ArcPair& pair) {
    if (SettleCrossingLines(pair)) return;

    const Window a = pair[kA].whole, b = pair[kB].whole;
    int errorCode = kOverlapEndOffArc;
    for (const WindowPair& from :
         {WindowPair{a, b}, {a, b.Backwards()}, {a.Backwards(), b.Backwards()}, {a.Backwards(), b}}) {
        if (SettleOverlapFromSharedEnd(pair, from, errorCode)) return;
        errorCode += 2;
    }
    if (RecordOverlapEnds(pair) == 1) IntersectStraightWithCurved(pair, kA);
}

void IntersectStraightWithCurved(ArcPair& pair, int straight) {
    const int curved = Other(straight);
    const CubicRoots roots = pair.MeetOrStraighten(LineOf(pair[straight]), curved, pair[curved].whole);
    const auto record = [&](double t) {
        const Point point = pair[curved].EvaluateNormalizedArc(t).point;
        if (const auto level = Project(pair, straight, point, Chord(pair[straight].p)))
            pair.Record(straight, level->t, t);
    };
    if (roots.count >= 1) record(roots.First());
    if (roots.count >= 2) record(roots.Last());
}

} // namespace knife

// Two curved arcs of the same slope and turning, which may meet several times. Read so that both run from
// left to right and are open upwards, each lies below its chord and above its tangents: the lower arc's chord
// and the upper arc's tangent clip away stretches in which they can't meet.
#include "TOOLPROJ/Knife/Curves/ArcPair.h"

#include <vector>

namespace knife {

namespace {

constexpr int kMostIterations = 21;
constexpr size_t kMostIntervals = 4;
constexpr double kPointWindow = 10; // times the tolerance: a window that is no larger is a point

enum class WalkEnd { kMet, kMissed, kStuck };

// Whether the far ends of the windows are known to meet. A walk that finds nothing sooner falls back on them.
enum class FarEnd { kUnknown, kMeets };

struct ClippingWalk {
    const ArcPair& pair;
    WindowPair windows; // their starts move on
    double forward;     // +1 to the right, -1 to the left
    FarEnd farEnd;

    Point Start(int arc) const { return windows[arc].from.point; }
    bool IsAhead(int arc) const { return (Start(arc).x - Start(Other(arc)).x) * forward > 0; }
    void MoveStart(int arc, double root) { windows[arc].from = pair[arc].At(windows[arc], root); }
    bool Misses(const CubicRoots& roots) const { return roots.count == 0 && farEnd == FarEnd::kUnknown; }

    Line ChordOf(int arc) const {
        const Point chord = windows[arc].Chord();
        return MaxNorm(chord) <= pair.Tolerance() ? Line::Vertical(Start(arc))
                                                  : Line::Along(Start(arc), chord);
    }
    Line TangentOf(int arc) const {
        const Point slope = windows[arc].from.slope;
        return MaxNorm(slope) <= pair.Tolerance() ? Line::Horizontal(Start(arc))
                                                  : Line::Along(Start(arc), slope);
    }

    // An arc got no further than the other one: they meet here if it comes level at the same point.
    WalkEnd Settle(int behind) {
        if (pair.Coincide(Start(kA), Start(kB))) return WalkEnd::kMet;
        const CubicRoots roots = pair.Meet(Line::Vertical(Start(Other(behind))), windows[behind]);
        if (roots.Any()) MoveStart(behind, forward > 0 ? roots.Last() : roots.First());
        return pair.Coincide(Start(kA), Start(kB)) ? WalkEnd::kMet : WalkEnd::kStuck;
    }

    // To the first meeting point.
    WalkEnd Run() {
        const int upper = Start(kB).y <= Start(kA).y ? kA : kB, lower = Other(upper);
        for (int iteration = 0; iteration < kMostIterations; ++iteration) {
            if (pair.CoincideInEachAxis(Start(kA), Start(kB))) return WalkEnd::kMet;

            const CubicRoots onUpper = pair.Meet(ChordOf(lower), windows[upper]);
            if (Misses(onUpper)) return WalkEnd::kMissed;
            MoveStart(upper, onUpper.Any() ? onUpper.First() : 0);
            if (!IsAhead(upper)) return Settle(upper);

            const CubicRoots onLower = pair.Meet(TangentOf(upper), windows[lower]);
            if (Misses(onLower)) return WalkEnd::kMissed;
            MoveStart(lower, onLower.Any() ? onLower.Last() : 1);
            if (!IsAhead(lower)) return Settle(lower);
        }
        return WalkEnd::kStuck;
    }
};

// These narrow the windows to the first or the last meeting point in them.
WalkEnd WalkFromLeft(const ArcPair& pair, WindowPair& windows, FarEnd farEnd) {
    ClippingWalk walk{pair, windows, 1, farEnd};
    const WalkEnd end = walk.Run();
    windows = walk.windows;
    return end;
}

WalkEnd WalkFromRight(const ArcPair& pair, WindowPair& windows) {
    ClippingWalk walk{pair, {windows[kA].Backwards(), windows[kB].Backwards()}, -1, FarEnd::kMeets};
    const WalkEnd end = walk.Run();
    for (const int arc : {kA, kB}) windows[arc] = walk.windows[arc].Backwards();
    return end;
}

// Brings one end of both windows to the same x. False when an arc turns out straight.
bool TrimToCommonX(ArcPair& pair, WindowPair& windows, Sample Window::*end) {
    const bool isStart = end == &Window::from;
    const double a = (windows[kA].*end).point.x, b = (windows[kB].*end).point.x;
    if (a == b) return true;
    const int longer = (a < b) == isStart ? kA : kB;
    const Line line = Line::Vertical((windows[Other(longer)].*end).point);
    const CubicRoots roots = pair.Meet(line, windows[longer]);
    if (roots.count == 0) FailMissing(longer, isStart ? kCommonStartMissesB : kCommonEndMissesB);
    if (roots.Any()) {
        windows[longer].*end = pair[longer].At(windows[longer], roots.First());
        return true;
    }
    pair[longer].turnSign = 0;
    return false;
}

// Settles the pair when a window is no more than a point.
bool SettlePointWindows(ArcPair& pair, const WindowPair& windows) {
    const double reach = kPointWindow * pair.Tolerance();
    const auto isPoint = [&](int arc) { return MaxNorm(windows[arc].Chord()) <= reach; };
    if (!isPoint(kA) && !isPoint(kB)) return false;
    if (isPoint(kA) && isPoint(kB)) {
        if (std::abs(windows[kA].from.point.y - windows[kB].from.point.y) <= pair.Tolerance())
            pair.Record({windows[kA].from, windows[kB].from});
        return true;
    }
    const int small = isPoint(kA) ? kA : kB, other = Other(small);
    const Sample& point = windows[small].from;
    const CubicRoots roots = pair.Meet(Line::Horizontal(point.point), windows[other]);
    for (int i = 0; i < roots.count; ++i)
        if (const Sample level = pair[other].At(windows[other], roots.roots[i]);
            SumNorm(level.point - point.point) <= reach) {
            pair.Record(small, point.t, level.t);
            break;
        }
    return true;
}

// Between two meeting points.
struct SearchInterval {
    WindowPair windows;
    enum { kActive, kCollapsed, kParallel } state = kActive;
};

double SpeedMismatch(const WindowPair& windows) {
    const Window &a = windows[kA], &b = windows[kB];
    return std::max(MaxNorm(a.from.slope * a.Span() - b.from.slope * b.Span()),
                    MaxNorm(a.to.slope * a.Span() - b.to.slope * b.Span()));
}

// Takes out the stretch around the middle in which the arcs don't meet. False when that fails.
bool SplitInterval(const ArcPair& pair, WindowPair& left, WindowPair& right) {
    const Window &a = left[kA], &b = left[kB];
    const Point centre = Midpoint(Midpoint(a.from.point, a.to.point), Midpoint(b.from.point, b.to.point));
    const Line line = Line::Across(centre, a.Chord() + b.Chord());
    right = left;
    for (const int arc : {kA, kB}) {
        const CubicRoots roots = pair.Meet(line, left[arc]);
        if (roots.count == 0) return false;
        left[arc].to = right[arc].from = pair[arc].At(left[arc], roots.Any() ? roots.First() : 0.5);
    }
    return WalkFromLeft(pair, right, FarEnd::kMeets) == WalkEnd::kMet &&
           WalkFromRight(pair, left) == WalkEnd::kMet;
}

void RecordInterval(ArcPair& pair, const SearchInterval& interval) {
    const auto& [a, b] = interval.windows;
    if (interval.state == SearchInterval::kCollapsed)
        return pair.AddIntersection((a.from.t + a.to.t) / 2, (b.from.t + b.to.t) / 2);
    pair.Record({a.from, b.from});
    pair.Record({a.to, b.to});
}

// Records the first and the last meeting point and those between them. False when there are too many.
bool SearchInterior(ArcPair& pair, const WindowPair& outermost) {
    std::vector<SearchInterval> intervals{{outermost}};
    // An interval that was split is visited again in the next pass.
    for (size_t present = 0; present != intervals.size();) {
        present = intervals.size();
        for (size_t i = 0; i < present; ++i) {
            SearchInterval& interval = intervals[i];
            if (interval.state != SearchInterval::kActive) continue;
            const auto& [a, b] = interval.windows;
            if (std::max(MaxNorm(a.Chord()), MaxNorm(b.Chord())) <= pair.Tolerance()) {
                interval.state = SearchInterval::kCollapsed;
            } else if (SpeedMismatch(interval.windows) <= pair.Tolerance()) {
                interval.state = SearchInterval::kParallel;
            } else {
                WindowPair right;
                if (intervals.size() == kMostIntervals || !SplitInterval(pair, interval.windows, right))
                    return false;
                intervals.push_back({right});
            }
        }
    }
    for (const SearchInterval& interval : intervals) RecordInterval(pair, interval);
    return true;
}

} // namespace

void IntersectSameTurning(ArcPair& pair) {
    pair.Read(Reading::kNormalized);
    WindowPair windows = pair.WholeWindows();
    if (!TrimToCommonX(pair, windows, &Window::from) || !TrimToCommonX(pair, windows, &Window::to)) return;
    if (SettlePointWindows(pair, windows)) return;

    const WalkEnd first = WalkFromLeft(pair, windows, FarEnd::kUnknown);
    if (first == WalkEnd::kMissed) return;
    if (first == WalkEnd::kStuck || WalkFromRight(pair, windows) == WalkEnd::kStuck ||
        !SearchInterior(pair, windows))
        RunSamplingScan(pair, Reading::kNormalized);
}

} // namespace knife

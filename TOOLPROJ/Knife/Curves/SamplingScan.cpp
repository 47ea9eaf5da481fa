// Compares two arcs at stations along an axis, and bisects wherever they change sides, come together or part.
#include "TOOLPROJ/Knife/Curves/ArcPair.h"

namespace knife {

namespace {

constexpr int kSteps = 100;

struct Station {
    Point onAxis;
    SamplePair at;
    int sign; // on which side of B lies A; 0 where they are together
};

class Scan {
public:
    Scan(ArcPair& arcs, Reading reading) : pair(arcs), windows(arcs.WholeWindows()) {
        const auto& [a, b] = windows;
        centre = Midpoint(Midpoint(a.from.point, a.to.point), Midpoint(b.from.point, b.to.point));
        if (reading == Reading::kNormalized)
            axis = NormalizeVector2(NormalizeVector2(a.Chord()) + NormalizeVector2(b.Chord()));
    }

    void Run() {
        for (const Window& window : windows)
            if (VectorLength(window.Chord()) <= pair.Tolerance()) return;
        const Point start = TrimToCommonEnd(&Window::from), end = TrimToCommonEnd(&Window::to);
        if (WindowsCoincide()) {
            pair.Record({windows[kA].from, windows[kB].from});
            pair.Record({windows[kA].to, windows[kB].to});
            return;
        }
        if (const double step = SumNorm(end - start) / kSteps; step > pair.Tolerance())
            budget = static_cast<int>(std::log2(step / pair.Tolerance()) + 1);

        Station previous = StationAt(start);
        if (previous.sign == 0) pair.Record(previous.at);
        for (int index = 1; index <= kSteps; ++index) {
            const Station next = StationAt(index == kSteps ? end : start + (end - start) * index / kSteps);
            if (next.sign != previous.sign) pair.Record(Bisect(previous, next).at);
            previous = next;
        }
        if (previous.sign == 0) pair.Record(previous.at);
    }

private:
    // Trims the arc that reaches further at one end, and answers the common end on the axis.
    Point TrimToCommonEnd(Sample Window::*end) {
        const bool isStart = end == &Window::from;
        const auto along = [&](int arc) {
            return Snapped(Dot((windows[arc].*end).point - centre, axis), pair.Tolerance());
        };
        const int longer = (isStart ? along(kA) <= along(kB) : along(kB) <= along(kA)) ? kA : kB;
        const int shorter = Other(longer);
        const CubicRoots roots = pair.Meet({(windows[shorter].*end).point, axis}, windows[longer]);
        if (roots.count == 0) FailMissing(longer, isStart ? kScanStartMissesB : kScanEndMissesB);
        if (roots.Any()) windows[longer].*end = pair[longer].At(windows[longer], roots.First());
        return centre + axis * along(shorter);
    }

    bool WindowsCoincide() const {
        return std::ranges::equal(windows[kA].ControlPoints(), windows[kB].ControlPoints(),
                                  [this](Point a, Point b) { return pair.CoincideInEachAxis(a, b); });
    }

    Station StationAt(Point onAxis) const {
        SamplePair at;
        for (const int arc : {kA, kB}) {
            const CubicRoots roots = pair.Meet({onAxis, axis}, windows[arc]);
            if (roots.count == 0) SetEngineError(kStationMissesA + arc);
            at[arc] = pair[arc].At(windows[arc], roots.Any() ? roots.First() : 0);
        }
        return {onAxis, at, Sign(Snapped(Cross(axis, at[kA].point - at[kB].point), pair.Tolerance()))};
    }

    // Between stations of different signs: the crossing, or the end of the stretch where the arcs are
    // together.
    Station Bisect(Station left, Station right) const {
        const bool isCrossing = left.sign != 0 && right.sign != 0;
        Station middle = left;
        for (int count = 0; count <= budget; ++count) {
            middle = StationAt(Midpoint(left.onAxis, right.onAxis));
            if (isCrossing && middle.sign == 0) break;
            const bool isLikeLeft =
                isCrossing ? middle.sign == left.sign : (middle.sign == 0) == (left.sign == 0);
            (isLikeLeft ? left : right) = middle;
        }
        return middle;
    }

    ArcPair& pair;
    WindowPair windows;
    Point centre{}, axis{1, 0};
    int budget = 1; // halvings that bring a step down to the tolerance
};

} // namespace

void RunSamplingScan(ArcPair& pair, Reading reading) {
    pair.Read(reading);
    Scan(pair, reading).Run();
}

} // namespace knife

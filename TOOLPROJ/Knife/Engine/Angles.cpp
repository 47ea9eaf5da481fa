// The order of the edges around a node.
#include "TOOLPROJ/Knife/Curves/CubicRoots.h"
#include "TOOLPROJ/Knife/Engine/Subdivision.h"

#include <limits>
#include <numbers>

namespace knife {

namespace {

constexpr double kFullTurn = 2 * std::numbers::pi;
constexpr double kSameAngle = 1e-4;       // rounding may turn curves that touch by as much
constexpr double kTieBreakDistance = 0.3; // of the shortest chord of those that leave alike

double PositiveAngle(Point direction) {
    const double angle = std::atan2(direction.y, direction.x);
    return angle < 0 ? angle + kFullTurn : angle;
}

double LeavingAngle(const Graph& graph, Run run) {
    return PositiveAngle(graph.edges[EdgeOf(run)].tangents[IsBackwards(run)] * DirectionOf(run));
}

// The direction in which a curve leaves the square around its start.
double AngleAtDistance(Cubic curve, double halfSide) {
    constexpr double kCornerSlack = 1 + 1e-9; // lest a curve through a corner miss both sides
    const Point start = curve[0];
    for (Point& point : curve) point = point - start; // which keeps the digits of small squares
    for (const auto& [across, along] : {std::pair{&Point::y, &Point::x}, std::pair{&Point::x, &Point::y}})
        for (const double side : {halfSide, -halfSide}) {
            ControlValues values = Coordinates(curve, across);
            for (double& value : values) value -= side;
            const CubicRoots roots = FindBernsteinCubicRoots(values);
            if (!roots.Any()) continue;
            Point offset = Evaluate(curve, roots.First()).point;
            offset.*across = side;
            if (std::abs(offset.*along) <= halfSide * kCornerSlack) return PositiveAngle(offset);
        }
    SetEngineError(kNoDirectionAtNode);
}

struct Spoke {
    Run run;
    double angle;
};

void SortClockwise(std::span<Spoke> spokes) {
    std::ranges::stable_sort(spokes, std::greater{}, &Spoke::angle);
}

// Whether a spoke leaves in the direction of the one before it, clockwise.
bool IsTied(std::span<const Spoke> sorted, size_t i) {
    const double before = i > 0 ? sorted[i - 1].angle : sorted.back().angle + kFullTurn;
    return before - sorted[i].angle < kSameAngle;
}

// Spokes that leave in one direction are told apart by where they go from there.
void SortTied(const Graph& graph, std::span<Spoke> tied) {
    double shortest = std::numeric_limits<double>::infinity();
    for (const Spoke& spoke : tied)
        shortest = std::min(shortest, VectorLength(graph.ChordOf(EdgeOf(spoke.run))));
    const double direction = tied.front().angle;
    for (Spoke& spoke : tied)
        spoke.angle = std::remainder(
            AngleAtDistance(graph.CurveOf(spoke.run), kTieBreakDistance * shortest) - direction, kFullTurn);
    SortClockwise(tied);
}

} // namespace

void SortEdgesAtNodes(const Graph& graph, Subdivision& selected) {
    std::vector<Spoke> spokes;
    for (int node = 0; node < selected.leaving.Count(); ++node) {
        const std::span<Run> runs = selected.leaving[node];
        if (runs.size() <= 2) continue;
        spokes.clear();
        for (const Run run : runs) spokes.push_back({run, LeavingAngle(graph, run)});
        SortClockwise(spokes);

        // Beginning where one is free, lest those that are tied lie at both ends of the list.
        size_t free = 0;
        while (free < spokes.size() && IsTied(spokes, free)) ++free;
        std::vector<bool> isTied;
        for (size_t i = 0; i < spokes.size(); ++i)
            isTied.push_back(IsTied(spokes, (free + i) % spokes.size()));
        std::rotate(spokes.begin(), spokes.begin() + ptrdiff_t(free % spokes.size()), spokes.end());
        for (size_t first = 0, end = 1; first < spokes.size(); first = end++) {
            while (end < spokes.size() && isTied[end]) ++end;
            if (end - first > 1) SortTied(graph, std::span(spokes).subspan(first, end - first));
        }
        std::ranges::transform(spokes, runs.begin(), &Spoke::run);
    }
}

} // namespace knife

// The order of the edges around a node.
#include "TOOLPROJ/Knife/Engine/Rays.h"
#include "TOOLPROJ/Knife/Engine/Subdivision.h"

#include <limits>
#include <numbers>

namespace knife {

namespace {

constexpr double kFullTurn = 2 * std::numbers::pi;
constexpr double kSameAngle = 1e-4;
constexpr double kTieBreakDistance = 0.3; // of the shortest chord at the node

double PositiveAngle(Point direction) {
    const double angle = std::atan2(direction.y, direction.x);
    return angle < 0 ? angle + kFullTurn : angle;
}

double LeavingAngle(const Graph& graph, Run run) {
    return PositiveAngle(graph.edges[EdgeOf(run)].tangents[IsBackwards(run)] * DirectionOf(run));
}

// The direction in which a curve leaves the square around its start.
double AngleAtDistance(const Cubic& curve, double halfSide) {
    constexpr double kCornerSlack = 1 + 1e-9; // lest a curve through a corner miss both sides
    for (const auto& [across, along] : {std::pair{&Point::y, &Point::x}, std::pair{&Point::x, &Point::y}})
        for (const double side : {halfSide, -halfSide}) {
            const CubicRoots roots = FindLevelCrossings(curve, across, curve[0].*across + side);
            if (!roots.Any()) continue;
            Point offset = Evaluate(curve, roots.First()).point - curve[0];
            offset.*across = side;
            if (std::abs(offset.*along) <= halfSide * kCornerSlack) return PositiveAngle(offset);
        }
    SetEngineError(kNoDirectionAtNode);
}

struct Spoke {
    Run run;
    double angle;
};

void SortClockwise(std::vector<Spoke>& spokes) {
    std::ranges::stable_sort(spokes, std::greater{}, &Spoke::angle);
}

bool HasTie(const std::vector<Spoke>& sorted) {
    double before = sorted.back().angle + kFullTurn;
    for (const Spoke& spoke : sorted) {
        if (before - spoke.angle < kSameAngle) return true;
        before = spoke.angle;
    }
    return false;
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
        if (HasTie(spokes)) {
            double shortest = std::numeric_limits<double>::infinity();
            for (const Run run : runs)
                shortest = std::min(shortest, VectorLength(graph.ChordOf(EdgeOf(run))));
            for (Spoke& spoke : spokes)
                spoke.angle = AngleAtDistance(graph.CurveOf(spoke.run), kTieBreakDistance * shortest);
            SortClockwise(spokes);
        }
        std::ranges::transform(spokes, runs.begin(), &Spoke::run);
    }
}

} // namespace knife

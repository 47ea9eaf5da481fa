#include "TOOLPROJ/Knife/Engine/Joining.h"

#include <optional>

namespace knife {

namespace {

constexpr double kSamePlace = 1e-9; // as a part of the largest coordinate

bool IsStraight(const Cubic& curve) {
    return MaxNorm(curve[1] - curve[0]) == 0 && MaxNorm(curve[3] - curve[2]) == 0;
}

// The curve of which both are parts. It may not end where it begins: an open piece would become a closed one.
std::optional<Cubic> WholeOf(const Cubic& a, const Cubic& b) {
    const Point in = a[3] - a[2], out = b[1] - b[0];
    if (MaxNorm(in) == 0 || MaxNorm(out) == 0 || !AreJoined(a[3], b[0]) || AreJoined(a[0], b[3])) return {};
    const double t = VectorLength(in) / (VectorLength(in) + VectorLength(out));
    const Cubic whole{a[0], a[0] + (a[1] - a[0]) / t, b[3] - (b[3] - b[2]) / (1 - t), b[3]};
    const Sample middle = Evaluate(whole, t);
    const double tolerance = kSamePlace * LargestCoordinate(whole);
    const bool isSame = MaxNorm(middle.point - a[3]) <= tolerance &&
                        MaxNorm(middle.slope * t - in) <= tolerance &&
                        MaxNorm(middle.slope * (1 - t) - out) <= tolerance;
    return isSame ? std::optional(whole) : std::nullopt;
}

Cubic CubicAt(const std::vector<Point>& points, size_t first) {
    return {points[first], points[first + 1], points[first + 2], points[first + 3]};
}

} // namespace

PathNodes::PathNodes(std::span<const BezierPathSet> paths) {
    for (const BezierPathSet& path : paths)
        for (size_t i = 0; i + 3 < path.points.size(); i += 4)
            if (const Cubic curve = CubicAt(path.points, i); !IsStraight(curve))
                nodes.insert(nodes.end(), {curve[0], curve[3]});
    std::ranges::sort(nodes, {}, &Point::x);
}

bool PathNodes::Has(Point point) const {
    const double reach = kSamePlace * MaxNorm(point);
    for (auto node = std::ranges::lower_bound(nodes, point.x - reach, {}, &Point::x);
         node != nodes.end() && node->x <= point.x + reach; ++node)
        if (std::abs(node->y - point.y) <= reach) return true;
    return false;
}

void JoinArcs(BezierPathSet& piece, const PathNodes& kept) {
    std::vector<Point> points;
    std::vector<int32_t> counts;
    points.reserve(piece.points.size());
    const auto joinTo = [&](size_t last, const Cubic& next) {
        const auto whole = WholeOf(CubicAt(points, last), next);
        if (!whole || kept.Has(next[0])) return false;
        std::ranges::copy(*whole, points.begin() + ptrdiff_t(last));
        return true;
    };
    size_t end = 0;
    for (const int32_t count : piece.counts) {
        const size_t first = points.size();
        for (const size_t begin = end; end < begin + size_t(count); end += 4) {
            const Cubic next = CubicAt(piece.points, end);
            // An open piece has a sub-path for each segment, so this may join two of them.
            if (points.empty() || !joinTo(points.size() - 4, next))
                points.insert(points.end(), next.begin(), next.end());
        }
        // A closed one may begin within a curve.
        if (points.size() > first + 4 && joinTo(points.size() - 4, CubicAt(points, first)))
            points.erase(points.begin() + ptrdiff_t(first), points.begin() + ptrdiff_t(first + 4));
        if (points.size() > first) counts.push_back(int32_t(points.size() - first));
    }
    piece.points = std::move(points);
    piece.counts = std::move(counts);
}

} // namespace knife

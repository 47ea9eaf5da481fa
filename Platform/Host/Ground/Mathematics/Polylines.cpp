#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/Mathematics/Arithmetic.h"
#include "Platform/Host/Ground/Mathematics/Mathematics.h"
#include "Platform/Host/Ground/Mathematics/PointLists.h"

namespace {
int32_t NearestPointOnPolyline(const ZVFixedPoint* points, int32_t count, const ZVFixedPoint* point,
                               ZVFixedPoint* nearest, Fixed* distance, Fixed* length) {
    const PlainPoint wanted = *point;
    PlainPoint best = points[0];
    double smallest = (wanted - best).Length(), passed = 0, bestDistance = 0;
    int32_t segment = 0;
    for (int32_t i = 0; i + 1 < count; ++i) {
        const PlainPoint start = points[i], way = PlainPoint(points[i + 1]) - start;
        const double size = way.Length();
        if (size == 0) continue;
        const double along = std::clamp(Dot(wanted - start, way) / (size * size), 0.0, 1.0);
        const PlainPoint there = start + way * along;
        if ((wanted - there).Length() < smallest) {
            smallest = (wanted - there).Length();
            best = there;
            bestDistance = passed + size * along;
            segment = i;
        }
        passed += size;
    }
    if (nearest) *nearest = best;
    if (distance) *distance = ToFixed(bestDistance);
    if (length) *length = ToFixed(passed);
    return segment;
}

// A polyline walked from either end.
struct Walk {
    const ZVFixedPoint* points;
    int32_t count;
    bool isBackwards;

    int32_t Index(int32_t step) const { return isBackwards ? count - 1 - step : step; }
    PlainPoint At(int32_t step) const { return points[Index(step)]; }
};

int32_t PointAtDistance(const Walk& walk, Fixed distance, ZVFixedPoint* point, PolylineSearch* search) {
    int32_t step = search->segment;
    Fixed passed = step ? search->passed : 0;
    if (distance < passed) step = passed = 0;
    for (;; ++step) {
        const Fixed length = ToFixed((walk.At(std::min(step + 1, walk.count - 1)) - walk.At(step)).Length());
        if (distance - int64_t(passed) < length || step + 2 >= walk.count) break;
        passed = Add(passed, length);
    }
    search->segment = step;
    search->passed = passed;
    *point = walk.points[walk.Index(step)];
    if (step + 1 < walk.count) {
        const ZVFixedPoint next = walk.points[walk.Index(step + 1)];
        PointAlongLine(point, &next, Saturate(int64_t(distance) - passed), point);
    }
    return walk.Index(step);
}

int32_t PolylinePointAtDistance(const ZVFixedPoint* points, int32_t count, Fixed distance,
                                ZVFixedPoint* point, PolylineSearch* search) {
    return PointAtDistance({points, count, false}, distance, point, search);
}

int32_t PolylinePointAtDistanceFromEnd(const ZVFixedPoint* points, int32_t count, Fixed distance,
                                       ZVFixedPoint* point, PolylineSearch* search) {
    return PointAtDistance({points, count, true}, distance, point, search);
}

// To the right of the way from one point to the next, one unit long.
PlainPoint SideOf(PlainPoint from, PlainPoint to) {
    const PlainPoint way = to - from;
    return PlainPoint(-way.v, way.h) * (1 / way.Length());
}

Block<PointList> OffsetPolyline(const ZVFixedPoint* points, int32_t count, Fixed distance) {
    std::vector<PlainPoint> way;
    for (int32_t i = 0; i < count; ++i)
        if (way.empty() || (PlainPoint(points[i]) - way.back()).Length() > 0) way.push_back(points[i]);
    if (way.size() < 2) return NewPointList({points, points + count});

    const bool isClosed = IsClosedPolyline(points, count);
    const size_t last = way.size() - 1;
    const double aside = FromFixed(distance);
    std::vector<ZVFixedPoint> result;
    for (size_t i = 0; i <= last; ++i) {
        const bool isOuter = i == 0 || i == last;
        const PlainPoint before = i > 0      ? SideOf(way[i - 1], way[i])
                                  : isClosed ? SideOf(way[last - 1], way[last])
                                             : SideOf(way[0], way[1]);
        const PlainPoint after = i < last   ? SideOf(way[i], way[i + 1])
                                 : isClosed ? SideOf(way[0], way[1])
                                            : before;
        const double turn = Dot(before, after);
        // A sharp turn gets two points, since the one where both lines cross would lie far off.
        if (turn > -0.5 || isOuter) {
            result.push_back(way[i] + (before + after) * (aside / std::max(1 + turn, 0.5)));
        } else {
            result.push_back(way[i] + before * aside);
            result.push_back(way[i] + after * aside);
        }
    }
    return NewPointList(result);
}

// Keeps the points of a part that its ends don't stand for.
void KeepNeeded(const PointList& list, int32_t first, int32_t last, double tolerance,
                std::vector<bool>& kept) {
    std::vector<std::pair<int32_t, int32_t>> parts{{first, last}};
    while (!parts.empty()) {
        const auto [from, to] = parts.back();
        parts.pop_back();
        const PlainPoint start = list.points[from], way = PlainPoint(list.points[to]) - start;
        const double square = Dot(way, way);
        double furthest = tolerance * tolerance; // squared, as all distances here
        int32_t needed = 0;
        for (int32_t i = from + 1; i < to; ++i) {
            const PlainPoint point = PlainPoint(list.points[i]) - start;
            const double along = square ? std::clamp(Dot(point, way) / square, 0.0, 1.0) : 0;
            const PlainPoint aside = point - way * along;
            const double off = Dot(aside, aside);
            if (off > furthest) {
                furthest = off;
                needed = i;
            }
        }
        if (!needed) continue;
        kept[needed] = true;
        parts.push_back({from, needed});
        parts.push_back({needed, to});
    }
}

Status ReducePointList(Block<PointList>* points, int32_t, int32_t, double, double tolerance) {
    PointList& list = **points;
    if (list.count < 3) return kNoError;
    std::vector<bool> kept(list.count);
    kept.front() = true;
    // A line that goes to and fro gives up one point at a time, for which all of its part is looked through.
    constexpr int32_t kLongestPart = 1000;
    for (int32_t first = 0, last; first < list.count - 1; first = last) {
        last = std::min(first + kLongestPart, list.count - 1);
        kept[last] = true;
        KeepNeeded(list, first, last, tolerance, kept);
    }
    int32_t count = 0;
    for (int32_t i = 0; i < list.count; ++i)
        if (kept[i]) list.points[count++] = list.points[i];
    list.count = count;
    return ResizeBlock(points, int64_t(PointListSize(count)));
}
} // namespace

void BuildPolylines(GeometryProcs& procs) {
    procs.NearestPointOnPolyline = NearestPointOnPolyline;
    procs.PolylinePointAtDistance = PolylinePointAtDistance;
    procs.PolylinePointAtDistanceFromEnd = PolylinePointAtDistanceFromEnd;
    procs.OffsetPolyline = OffsetPolyline;
    procs.ReducePointList = ReducePointList;
}

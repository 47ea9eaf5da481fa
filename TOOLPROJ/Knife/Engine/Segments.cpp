#include "TOOLPROJ/Knife/Engine/Segments.h"

#include "TOOLPROJ/Knife/Curves/Intersection.h"
#include "TOOLPROJ/Knife/Engine/BoxTree.h"

namespace knife {

namespace {

// Far beyond any document. Further out the absolute tolerances are lost in rounding.
constexpr double kFarthestPoint = 1e10;
constexpr size_t kUsualArcs = 4; // of a curved segment

// Answers a guess at the number of arcs.
size_t CheckPaths(std::span<const BezierPathSet> paths) {
    if (paths.empty()) SetEngineError(kNoPaths);
    for (const BezierPathSet& path : paths)
        if (path.idCount() < 1) SetEngineError(kPathWithoutId);

    size_t segments = 0;
    for (const BezierPathSet& path : paths) {
        size_t total = 0;
        for (const int32_t count : path.counts) {
            if (count < 1) SetEngineError(kEmptySubPath);
            total += count;
            if (count % 4 != 0 || total > path.points.size()) SetEngineError(kBadPointCount);
        }
        for (const Point point : path.points)
            if (!(SumNorm(point) <= kFarthestPoint)) SetEngineError(kCoordinateOutOfRange);
        for (size_t i = 0; i < total; i += 4)
            segments += AreJoined(path.points[i], path.points[i + 1]) ? 1 : kUsualArcs;
        segments += path.subPathCount();
    }
    return segments;
}

void AppendSubPath(std::vector<BoolSegment>& segments, std::span<const Point> points, int pathNumber,
                   Operation operation) {
    const bool hasGap = !AreJoined(points.front(), points.back());
    const auto appendArcs = [&](const Cubic& curve) {
        const ArcSplit split = SplitIntoMonotoneArcs(curve);
        for (int i = 0; i < split.count; ++i)
            segments.push_back(
                {SplitSegmentAt(curve, split, i), pathNumber, hasGap && operation == Operation::kSplit});
    };
    for (size_t i = 0; i < points.size(); i += 4) {
        if (i > 0 && !AreJoined(points[i - 1], points[i])) SetEngineError(kSegmentsApart);
        appendArcs({points[i], points[i + 1], points[i + 2], points[i + 3]});
    }
    if (hasGap && operation == Operation::kIntersect)
        appendArcs(StraightCubic(points.back(), points.front()));
}

// As far as each can touch another.
std::vector<Box> BoxesOf(const std::vector<BoolSegment>& segments) {
    double scale = 0;
    for (const BoolSegment& segment : segments) scale = std::max(scale, LargestCoordinate(segment.p));
    std::vector<Box> boxes;
    boxes.reserve(segments.size());
    for (const BoolSegment& segment : segments)
        boxes.push_back(Box::Around(segment.p[0], segment.p[3]).Widened(scale * kRelativeTolerance));
    return boxes;
}

} // namespace

std::vector<BoolSegment> PrepareEngineInput(Operation operation, std::span<const BezierPathSet> paths) {
    std::vector<BoolSegment> segments;
    segments.reserve(CheckPaths(paths));
    int pathNumber = 0;
    for (const BezierPathSet& path : paths) {
        std::span<const Point> rest = path.points;
        for (const int32_t count : path.counts) {
            AppendSubPath(segments, rest.first(count), pathNumber, operation);
            rest = rest.subspan(count);
        }
        ++pathNumber;
    }
    return segments;
}

std::vector<Crossing> FindAllIntersections(const std::vector<BoolSegment>& segments) {
    constexpr size_t kMostCrossings = 500'000; // some seconds; a scribble all over a page may have millions
    const std::vector<Box> boxes = BoxesOf(segments);
    const BoxTree tree(boxes);
    std::vector<Crossing> crossings;
    crossings.reserve(segments.size() * 2);
    std::vector<int> later; // that are near enough
    for (int a = 0; a < std::ssize(segments); ++a) {
        later.clear();
        tree.ForEachTouching(boxes[a], [&](int b) {
            if (b > a) later.push_back(b);
        });
        std::ranges::sort(later);
        for (const int b : later) {
            if (crossings.size() > kMostCrossings) SetEngineError(kTooManyCrossings);
            const Intersections found = IntersectCubicBeziers(segments[a], segments[b]);
            if (found.count < 0 || found.count >= Intersections::kCapacity)
                SetEngineError(kTooManyIntersections);
            for (int i = 0; i < found.count; ++i) {
                if (!(found.tA[i] >= 0 && found.tA[i] <= 1)) SetEngineError(kFirstParameterOutside);
                if (!(found.tB[i] >= 0 && found.tB[i] <= 1)) SetEngineError(kSecondParameterOutside);
                crossings.push_back({{a, b}, {found.tA[i], found.tB[i]}});
            }
        }
    }
    return crossings;
}

} // namespace knife

#include "TOOLPROJ/Knife/Engine/Cut.h"

#include "TOOLPROJ/Knife/Engine/Joining.h"

#include <numeric>

namespace knife {

namespace {

constexpr int32_t kOutlineId = 1, kStrokeId = 0;

// A stroke that ends where it began would be an area, which swallows the open paths in it. As two sub-paths
// it stays a line.
void KeepOpen(BezierPathSet& stroke) {
    if (stroke.subPathCount() != 1 || HasOpenSubPath(stroke)) return;
    const int32_t count = stroke.counts.front();
    for (int32_t first = 4; first < count; first += 4)
        if (!AreJoined(stroke.points.front(), stroke.points[first])) {
            stroke.counts = {first, count - first};
            return;
        }
}

Cut TryToCut(const BezierPathSet& outline, const BezierPathSet& stroke) {
    std::array paths{outline, stroke};
    KeepOpen(paths.back());
    EngineResult split = SplitPaths(paths);
    if (split.code == kEmptyResult || (split.code == kEngineDone && split.contact == Contact::kApart))
        return {};

    // A closed outline is only cut by a stroke that has some area in common with it. That takes as long to
    // find out as the split, and is certain for a stroke that enters it.
    if (split.contact != Contact::kEntering && !HasOpenSubPath(paths.front())) {
        paths.back() = stroke;
        if (IntersectPaths(paths).code == kEmptyResult) return {};
    }
    std::erase_if(split.paths, [](const BezierPathSet& piece) {
        return std::reduce(piece.ids.begin(), piece.ids.end()) <= 0;
    });
    const PathNodes nodes(paths);
    for (BezierPathSet& piece : split.paths) JoinArcs(piece, nodes);
    return {split.code, std::move(split.paths)};
}

} // namespace

bool HasOpenSubPath(const BezierPathSet& path) {
    size_t end = 0;
    return std::ranges::any_of(path.counts, [&](int32_t count) {
        end += count;
        return count > 0 && end <= path.points.size() &&
               !AreJoined(path.points[end - count], path.points[end - 1]);
    });
}

BezierPathSet ClosedUp(const BezierPathSet& path) {
    BezierPathSet closed;
    const Point* next = path.points.data();
    for (int32_t count : path.counts) {
        const Point first = next[0], last = next[count - 1];
        closed.points.insert(closed.points.end(), next, next + count);
        next += count;
        if (!AreJoined(first, last)) {
            closed.points.insert(closed.points.end(), {last, last, first, first});
            count += 4;
        }
        closed.counts.push_back(count);
    }
    return closed;
}

Cut CutOutline(BezierPathSet outline, BezierPathSet stroke) {
    outline.ids = {kOutlineId};
    stroke.ids = {kStrokeId};
    double size = 0;
    for (const Point point : stroke.points) size = std::max(size, MaxNorm(point));

    // Where curves differ by no more than numbers can tell, one step of the engine may take them for crossing
    // and the next one not. It finds that out from the whole graph, which no longer is one of a plane, so it
    // can't name the two. There either answer is right; the stroke moves by less than can be seen, and the
    // curves are apart. Hardly any of the benchmark's random cuts needs it.
    constexpr double kNudge = 1e-6;
    constexpr Point kNudges[] = {{1, 0.7}, {-1.6, 0.3}, {-0.4, -1.8}, {1.5, -0.2}};
    Cut cut = TryToCut(outline, stroke);
    for (const Point nudge : kNudges) {
        if (cut.code != kBoundaryNotClosed && cut.code != kInternalFailure) break;
        for (Point& point : stroke.points) point = point + nudge * (kNudge * size);
        const int attempts = cut.attempts + 1;
        cut = TryToCut(outline, stroke);
        cut.attempts = attempts;
    }
    return cut;
}

} // namespace knife

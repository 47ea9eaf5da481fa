// The path boolean engine: two operations on closed and open paths of cubic Bezier segments. Curves stay
// curves, and coordinates are the caller's. A closed path covers what it encloses an odd number of times.
#pragma once

#include "TOOLPROJ/Knife/Curves/Bezier.h"

#include <span>
#include <vector>

namespace knife {

// One path. Each segment begins where the one before it in its sub-path ends; a sub-path that ends on its
// first point is closed.
struct BezierPathSet {
    std::vector<Point> points;   // four for each segment
    std::vector<int32_t> counts; // of points, for each sub-path
    std::vector<int32_t> ids; // the caller's name for the path; in a result, those of the paths it came from

    int32_t subPathCount() const { return static_cast<int32_t>(counts.size()); }
    int32_t idCount() const { return static_cast<int32_t>(ids.size()); }
};

// Whether two points of a path count as joined.
inline bool AreJoined(Point a, Point b) {
    constexpr double kLargestGap = 1e-14;
    return SumNorm(a - b) <= kLargestGap;
}

enum EngineCode : int16_t {
    kEngineDone = 0,
    kNoPaths = 1,
    kEmptySubPath = 2,
    kBadPointCount = 3, // no multiple of 4, or more than there are points
    kEngineOutOfMemory = 4,
    kEmptyResult = 6,
    kSegmentsApart = 7,
    kBoundaryNotClosed = 8,
    kSinglePath = 9,
    kPathWithoutId = 10,
    kInternalFailure = 11,
    kTooManyCrossings = 12, // to be found in some seconds
};

enum class Contact {
    kApart,
    kMeeting,  // two paths have a point in common
    kEntering, // an open path runs through the area of another
};

struct EngineResult {
    EngineCode code = kEngineDone;
    std::vector<BezierPathSet> paths{}; // none unless it is done
    Contact contact = Contact::kApart;  // the closest; only a split tells it
};

// The area common to all paths, as one path: the boundary of each region followed by its holes, then a
// sub-path there and back for each edge along which a path without width runs through all the others. Open
// sub-paths are closed by a straight line.
EngineResult IntersectPaths(std::span<const BezierPathSet> paths);

// Cuts all paths wherever they meet: one path for each closed piece with its holes, then one for each open
// chain, whose edges are a sub-path each.
EngineResult SplitPaths(std::span<const BezierPathSet> paths);

} // namespace knife

#include "Platform/GraphicsFilters/Support/Tiling.h"

#include "Platform/Polygons/Crossings.h"

#include <algorithm>
#include <clipper.hpp>

namespace filters {
namespace {
namespace clip = ClipperLib;
constexpr int64_t kUnitsInStep = 1 << 16;

// Places by steps, so that what goes on in the next cell meets exactly.
class Steps {
public:
    Steps(Point origin, Point across, Point down)
        : origin(origin), across(across), down(down), area(across.Across(down)) {}

    clip::Paths PolygonsOf(const Path& path) const {
        clip::Paths polygons;
        for (const Contour& contour : path.contours) {
            clip::Path& polygon = polygons.emplace_back();
            for (const Point corner : contour.Flattened()) {
                const Point from = corner - origin;
                polygon.emplace_back(Units(from.Across(down) / area), Units(across.Across(from) / area));
            }
        }
        return polygons;
    }

    Path PathOf(const clip::Paths& polygons) const {
        Path path;
        for (const clip::Path& polygon : polygons) {
            std::vector<Point> corners;
            for (const clip::IntPoint corner : polygon)
                corners.push_back(origin + across * (double(corner.X) / kUnitsInStep) +
                                  down * (double(corner.Y) / kUnitsInStep));
            path.contours.push_back(Path::Through(corners, true).contours.front());
        }
        return path;
    }

private:
    // Files have their numbers rounded.
    static int64_t Units(double steps) {
        constexpr double kSame = 1e-4, kFarthest = 1e6;
        steps = std::fmax(-kFarthest, std::fmin(steps, kFarthest));
        const double whole = std::round(steps);
        return std::llround((std::abs(steps - whole) < kSame ? whole : steps) * kUnitsInStep);
    }

    const Point origin, across, down;
    const double area;
};

clip::Path CornersOf(const clip::Paths& polygons) {
    clip::Path corners;
    for (const clip::Path& polygon : polygons) corners.insert(corners.end(), polygon.begin(), polygon.end());
    return corners;
}

bool LieWithin(const clip::Path& corners, int64_t margin) {
    return std::ranges::all_of(corners, [&](const clip::IntPoint corner) {
        return std::min(corner.X, corner.Y) >= margin &&
               std::max(corner.X, corner.Y) <= kUnitsInStep - margin;
    });
}

clip::Paths Executed(clip::ClipType operation, const clip::Paths& polygons, clip::PolyFillType fill,
                     const clip::Paths& others = {}) {
    clip::Clipper clipper;
    clipper.AddPaths(polygons, clip::ptSubject, true);
    clipper.AddPaths(others, clip::ptClip, true);
    clip::Paths result;
    clipper.Execute(operation, result, fill, clip::pftNonZero);
    return result;
}
} // namespace

std::vector<Path> Tiling::Joined(const Path& shape, bool fillsAllItWindsRound, const Path& cell,
                                 const Box& area) const {
    constexpr size_t kMostInCell = 1000; // corners
    constexpr double kMostInAll = 100'000, kMostCrossings = 1000;
    if (across.Across(down) == 0) return {};
    const Steps steps(cell.contours.front().points.front(), across, down);
    const clip::Paths edge = steps.PolygonsOf(cell), whole = steps.PolygonsOf(shape);
    const clip::Path corners = CornersOf(whole);
    const bool isSimple = corners.size() < kMostInCell && double(corners.size()) * Count() < kMostInAll;
    if (!isSimple || !LieWithin(CornersOf(edge), 0) || LieWithin(corners, 1)) return {};
    if (polygons::CrossingsOf(whole, kMostCrossings) > kMostCrossings) return {};
    const clip::Paths seen = Executed(clip::ctIntersection, whole,
                                      fillsAllItWindsRound ? clip::pftNonZero : clip::pftEvenOdd, edge);
    const Box first = cell.Bounds();
    clip::Paths all;
    for (auto row = int64_t(firstRow); row <= int64_t(lastRow); ++row)
        for (auto column = int64_t(firstColumn); column <= int64_t(lastColumn); ++column) {
            const Point by = across * double(column) + down * double(row);
            const Box box{first.left + by.x, first.top + by.y, first.right + by.x, first.bottom + by.y};
            if (box.Within(area).IsEmpty()) continue;
            for (clip::Path polygon : seen) {
                for (clip::IntPoint& corner : polygon)
                    corner = {corner.X + column * kUnitsInStep, corner.Y + row * kUnitsInStep};
                all.push_back(std::move(polygon));
            }
        }
    const clip::Paths joined = Executed(clip::ctUnion, all, clip::pftNonZero);
    if (!std::ranges::all_of(joined, clip::Orientation)) return {steps.PathOf(joined)}; // it has holes
    std::vector<Path> parts;
    for (const clip::Path& part : joined) parts.push_back(steps.PathOf({part}));
    return parts;
}

} // namespace filters

// From areas that a path winds round to those within an odd number of contours.
#include "Platform/GraphicsFilters/Support/Path.h"
#include "Platform/GraphicsFilters/Support/Session.h"
#include "Platform/Polygons/Crossings.h"

#include <algorithm>
#include <clipper.hpp>
#include <map>
#include <numeric>
#include <optional>

namespace filters {
namespace {
// All is compared with all, so larger paths are left to the polygon library.
constexpr size_t kMostCompared = 2000;

// Positive for a contour that runs clockwise.
double AreaOf(const Contour& contour) {
    double twice = 0;
    for (size_t i = 1; i < contour.points.size(); ++i)
        twice += contour.points[i - 1].Across(contour.points[i]);
    return twice / 2;
}

// A contour that doesn't cross itself turns round once.
bool TurnsRoundTwice(const Contour& contour) {
    double turned = 0;
    Point before;
    for (size_t i = 1; i < contour.points.size(); ++i) {
        const Point step = contour.points[i] - contour.points[i - 1];
        if (step == Point()) continue;
        if (before != Point()) turned += std::atan2(before.Across(step), before.Along(step));
        before = step;
    }
    return std::abs(turned) > 1.25 * kTurn;
}

std::optional<Point> Crossing(Point a, Point b, Point c, Point d) {
    const double across = (b - a).Across(d - c);
    if (across == 0) return {};
    const double t = (c - a).Across(d - c) / across, u = (c - a).Across(b - a) / across;
    return t > 1e-9 && t < 1 - 1e-9 && u > 0 && u < 1 ? std::optional(a + (b - a) * t) : std::nullopt;
}

// Walks along the polygon, and cuts a loop off wherever it crosses the way it came.
void AddLoops(const std::vector<Point>& corners, std::vector<Contour>& loops) {
    std::vector<Point> way{corners.front()};
    for (size_t next = 1; next < corners.size();) {
        std::optional<Point> nearest;
        size_t crossed = 0;
        for (size_t i = 0; i + 2 < way.size(); ++i)
            if (const auto point =
                    Crossing(way.back(), nearest.value_or(corners[next]), way[i], way[i + 1])) {
                nearest = point;
                crossed = i;
            }
        way.push_back(nearest ? *nearest : corners[next++]);
        if (!nearest) continue;
        loops.push_back(
            Path::Through({way.begin() + ptrdiff_t(crossed) + 1, way.end()}, true).contours.front());
        way.resize(crossed + 1);
        way.push_back(*nearest);
    }
    loops.push_back(Path::Through(way, true).contours.front());
}

// None when there are too many corners or loops.
std::vector<Contour> SimpleLoops(const Path& path) {
    std::vector<Contour> loops;
    for (const Contour& contour : path.contours) {
        if (!TurnsRoundTwice(contour)) {
            loops.push_back(contour);
            continue;
        }
        const std::vector<Point> corners = contour.Flattened();
        if (corners.size() > kMostCompared) return {};
        AddLoops(corners, loops);
    }
    return loops.size() > kMostCompared ? std::vector<Contour>() : loops;
}

bool AnyOverlap(const std::vector<Box>& boxes) {
    for (size_t i = 0; i < boxes.size(); ++i)
        for (size_t j = 0; j < i; ++j)
            if (const Box both = boxes[i].Within(boxes[j]); both.Width() > 0 && both.Height() > 0)
                return true;
    return false;
}

namespace clip = ClipperLib;
constexpr double kUnitsInPoint = 1024;

clip::Paths PolygonsOf(const Path& path) {
    clip::Paths polygons;
    for (const Contour& contour : path.contours) {
        clip::Path& polygon = polygons.emplace_back();
        for (const Point corner : contour.Flattened())
            polygon.emplace_back(std::llround(corner.x * kUnitsInPoint),
                                 std::llround(corner.y * kUnitsInPoint));
    }
    return polygons;
}

// Of polygons that don't cross.
bool Overlap(const clip::Path& a, const clip::Path& b) {
    return clip::PointInPolygon(a.front(), b) || clip::PointInPolygon(b.front(), a);
}

// Holes run the other way round, and count as less.
double AreaOf(const clip::Paths& polygons) {
    double area = 0;
    for (const clip::Path& polygon : polygons) area += clip::Area(polygon);
    return area;
}

// The polygon library takes long to find what lies within an odd number of loops that share their edges, and
// not for what they wind round.
clip::Paths Wound(const clip::Paths& polygons, clip::PolyFillType where) {
    clip::Clipper clipper;
    clipper.AddPaths(polygons, clip::ptSubject, true);
    clip::Paths wound;
    clipper.Execute(clip::ctUnion, wound, where, where);
    return wound;
}

// Of all that the path winds round more than once, either way. One turn less everywhere leaves just that.
double AreaWoundRepeatedly(const clip::Paths& polygons, const Box& bounds) {
    const auto corner = [](double x, double y) {
        return clip::IntPoint(std::llround(x * kUnitsInPoint), std::llround(y * kUnitsInPoint));
    };
    clip::Path around{corner(bounds.left - 1, bounds.top - 1), corner(bounds.left - 1, bounds.bottom + 1),
                      corner(bounds.right + 1, bounds.bottom + 1), corner(bounds.right + 1, bounds.top - 1)};
    double area = 0;
    for (const clip::PolyFillType where : {clip::pftPositive, clip::pftNegative}) {
        if (clip::Orientation(around) == (where == clip::pftPositive)) clip::ReversePath(around);
        clip::Paths turnedBack = polygons;
        turnedBack.push_back(around);
        area += std::abs(AreaOf(Wound(turnedBack, where)));
    }
    return area;
}

// Contours whose bounds meet, directly or through others.
std::vector<Path> ClustersOf(const Path& path) {
    const size_t count = path.contours.size();
    std::vector<Box> bounds;
    for (const Contour& contour : path.contours) bounds.push_back(contour.Bounds());
    std::vector<size_t> fromLeft(count), firstOf(count);
    std::iota(fromLeft.begin(), fromLeft.end(), 0);
    firstOf = fromLeft;
    std::ranges::sort(fromLeft, {}, [&](size_t i) { return bounds[i].left; });
    const auto first = [&](size_t i) {
        while (firstOf[i] != i) i = firstOf[i] = firstOf[firstOf[i]];
        return i;
    };
    std::vector<size_t> reached;
    for (const size_t next : fromLeft) {
        std::erase_if(reached, [&](size_t i) { return bounds[i].right < bounds[next].left; });
        for (const size_t i : reached)
            if (bounds[i].top <= bounds[next].bottom && bounds[next].top <= bounds[i].bottom) {
                const size_t one = first(i), other = first(next);
                firstOf[std::max(one, other)] = std::min(one, other);
            }
        reached.push_back(next);
    }
    std::map<size_t, Path> clusters;
    for (size_t i = 0; i < count; ++i) clusters[first(i)].contours.push_back(path.contours[i]);
    std::vector<Path> all;
    for (auto& [_, cluster] : clusters) all.push_back(std::move(cluster));
    return all;
}

Path United(Session& session, const Path& path) {
    constexpr double kFar = 1e6, kSlightArea = kUnitsInPoint * kUnitsInPoint / 100, kWorkForCrossing = 500;
    // The time grows with the crossings, may grow with the square of corners that lie within each other, and
    // with the cube of loops that turn both ways.
    constexpr size_t kMostCorners = 50'000, kMostMixedLoops = 1000;
    const Box bounds = path.Bounds();
    if (!Box{-kFar, -kFar, kFar, kFar}.Holds(bounds)) return path;
    const clip::Paths polygons = PolygonsOf(path);
    size_t corners = 0;
    for (const clip::Path& polygon : polygons) corners += polygon.size();
    const auto turned = size_t(std::ranges::count_if(polygons, clip::Orientation));
    const bool isMixed = turned > 0 && turned < polygons.size();
    if (corners > kMostCorners || (isMixed && polygons.size() > kMostMixedLoops)) return path;
    const double crossings = polygons::CrossingsOf(polygons);
    if (crossings > polygons::kMostCrossings || !session.AffordsCrossings(crossings)) {
        session.NoteLoss("shapes that cross themselves all over have holes");
        return path;
    }
    session.Spend(kWorkForCrossing * crossings);
    if (AreaWoundRepeatedly(polygons, bounds) < kSlightArea) return path;
    Path united;
    for (const clip::Path& polygon : Wound(polygons, clip::pftNonZero)) {
        Path part;
        for (const clip::IntPoint corner : polygon)
            part.LineTo(Point{double(corner.X), double(corner.Y)} * (1 / kUnitsInPoint));
        part.Close();
        united.contours.push_back(part.contours.front());
    }
    return united;
}
} // namespace

// Each loop that turns as the largest one does is a part, with the loops of the other turn within it. What
// lies within two of these needs two parts around.
std::vector<Path> EvenOddParts(Session& session, const Path& path) {
    std::vector<Contour> loops = SimpleLoops(path);
    if (loops.empty()) return {EvenOddPath(session, path)};
    if (loops.size() == 1) return {path};
    const auto size = [](const Contour& loop) { return std::abs(AreaOf(loop)); };
    const bool isClockwise = AreaOf(*std::ranges::max_element(loops, {}, size)) > 0;
    const auto holes = std::stable_partition(
        loops.begin(), loops.end(), [&](const Contour& loop) { return (AreaOf(loop) > 0) == isClockwise; });

    std::vector<Path> parts;
    std::vector<Box> bounds;
    for (auto loop = loops.begin(); loop != holes; ++loop) {
        parts.emplace_back().contours.push_back(*loop);
        bounds.push_back(loop->Bounds());
    }
    const std::vector<Contour> others(holes, loops.end());
    if (!AnyOverlap(bounds)) {
        std::vector<Box> within;
        for (const Contour& hole : others) within.push_back(hole.Bounds());
        return {AnyOverlap(within) ? EvenOddPath(session, path) : path};
    }
    const clip::Paths polygons = PolygonsOf({others});
    std::vector<std::vector<size_t>> within(bounds.size()); // each part
    for (size_t hole = 0; hole < others.size(); ++hole) {
        const Box own = others[hole].Bounds();
        size_t around = bounds.size();
        bool isWithin = false;
        for (size_t i = 0; i < bounds.size(); ++i) {
            if (!bounds[i].Holds(own)) continue;
            isWithin = true;
            if ((around == bounds.size() || bounds[around].Holds(bounds[i])) &&
                std::ranges::none_of(within[i],
                                     [&](size_t each) { return Overlap(polygons[hole], polygons[each]); }))
                around = i;
        }
        if (isWithin && around == bounds.size()) return {EvenOddPath(session, path)};
        if (isWithin) within[around].push_back(hole);
        (isWithin ? parts[around] : parts.emplace_back()).contours.push_back(others[hole]);
    }
    return parts;
}

std::vector<Path> PartsForObjects(const Path& path) {
    if (path.contours.size() <= kMostContours) return {path};
    std::vector<Path> parts(1);
    for (Path& cluster : ClustersOf(path)) {
        if (parts.back().contours.size() + cluster.contours.size() > kMostContours) parts.emplace_back();
        std::ranges::move(cluster.contours, std::back_inserter(parts.back().contours));
    }
    std::erase_if(parts, [](const Path& part) { return part.contours.empty(); });
    return parts;
}

// Letters of a long text are united one by one.
Path EvenOddPath(Session& session, const Path& path) {
    Path united;
    for (const Path& cluster : ClustersOf(path))
        std::ranges::copy(United(session, cluster).contours, std::back_inserter(united.contours));
    return united;
}

} // namespace filters

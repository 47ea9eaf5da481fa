// From areas that a path winds round to those within an odd number of contours.
#include "Platform/GraphicsFilters/Support/Path.h"
#include "Platform/GraphicsFilters/Support/Session.h"
#include "Platform/Polygons/Crossings.h"

#include <algorithm>
#include <clipper.hpp>
#include <map>
#include <numeric>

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

bool WindsTwiceAt(double height, const clip::Path& polygon) {
    std::map<double, int> turns; // where its sides pass
    for (size_t i = 0; i < polygon.size(); ++i) {
        const clip::IntPoint from = polygon[i], to = polygon[(i + 1) % polygon.size()];
        if ((double(from.Y) <= height) == (double(to.Y) <= height)) continue;
        const double way = (height - double(from.Y)) / double(to.Y - from.Y);
        turns[double(from.X) + way * double(to.X - from.X)] += to.Y > from.Y ? 1 : -1;
    }
    int around = 0;
    return std::ranges::any_of(turns, [&](const auto& each) { return std::abs(around += each.second) > 1; });
}

// The outline of a pen's stroke turns round once, however often it crosses itself. Plots do so thousands of
// times without running over themselves, and have thousands of sides beside each other, so not all are looked
// at.
bool RunsOverItself(const Contour& contour) {
    constexpr size_t kMostCrossings = 30, kMostBeside = 500; // on average
    constexpr double kBesideCrossing = kUnitsInPoint / 100;
    if (TurnsRoundTwice(contour)) return true;
    clip::Paths polygons = PolygonsOf({{contour}});
    clip::CleanPolygons(polygons); // sides that have a point where they are crossed become whole
    const clip::Path& polygon = polygons.front();
    bool runsOverItself = false;
    size_t crossings = 0, compared = 0;
    polygons::SweepDown(polygons, [&](const polygons::Side& side, const std::vector<polygons::Side>& beside) {
        runsOverItself = std::ranges::any_of(beside, [&](const polygons::Side& other) {
            if (!side.Crosses(other) || ++crossings > kMostCrossings) return false;
            const double height = side.HeightOfCrossing(other);
            return WindsTwiceAt(height - kBesideCrossing, polygon) ||
                   WindsTwiceAt(height + kBesideCrossing, polygon);
        });
        compared += beside.size();
        return !runsOverItself && crossings < kMostCrossings && compared < kMostBeside * polygon.size();
    });
    return runsOverItself;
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
    std::vector<Contour> loops = path.contours;
    if (loops.size() > kMostCompared || std::ranges::any_of(loops, RunsOverItself))
        return {EvenOddPath(session, path)};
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

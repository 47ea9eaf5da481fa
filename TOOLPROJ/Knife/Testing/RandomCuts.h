// Random shapes and strokes, and a check of their pieces that doesn't rely on the engine.
#pragma once

#include "TOOLPROJ/Knife/Engine/Cut.h"
#include "TOOLPROJ/Knife/Testing/Shapes.h"

#include <numeric>
#include <optional>
#include <random>
#include <string>

namespace knife {

struct RandomCut {
    BezierPathSet shape, stroke;
    bool isClosed = true;
    std::optional<BezierPathSet> side{}; // of a simple stroke right across: it, closed round one side
};

// Shapes lie within 200 of (300, 300). Half of the cases have their points on a coarse grid, where tangents,
// shared edges, cusps and points on top of each other are the rule.
class RandomCuts {
public:
    explicit RandomCuts(unsigned seed) : random(seed) {}

    RandomCut Next() {
        grid = Below(2) ? 50 : 0;
        RandomCut cut;
        cut.isClosed = Below(5) != 0;
        cut.shape = cut.isClosed ? ClosedShape() : Scribble(false);
        if (Below(2))
            StrokeAcross(cut);
        else
            cut.stroke = Scribble(Below(8) == 0);
        // As a document holds them.
        for (BezierPathSet* path : {&cut.shape, &cut.stroke})
            for (Point& point : path->points) point = Rounded(point, 1.0 / 65536);
        return cut;
    }

private:
    static constexpr Point kCentre{300, 300};

    int Below(int limit) { return static_cast<int>(random() % limit); }
    double Between(double low, double high) {
        return low + (high - low) * double(random()) / std::mt19937::max();
    }
    static Point Rounded(Point p, double step) {
        return Point{std::round(p.x / step), std::round(p.y / step)} * step;
    }
    Point OnGrid(Point point) const { return grid != 0 ? Rounded(point, grid) : point; }
    Point Near(double reach) {
        return OnGrid(kCentre + Point{Between(-reach, reach), Between(-reach, reach)});
    }

    BezierPathSet Through(const std::vector<Point>& points, bool isClosed) {
        return Below(2) ? Spline(points, isClosed) : isClosed ? Polygon(points) : Polyline(points);
    }

    BezierPathSet Scribble(bool isClosed) {
        std::vector<Point> points(2 + isClosed + Below(5));
        do {
            for (Point& point : points) point = Near(140);
        } while (AreJoined(points.front(), points.back()));
        if (Below(3) != 0) return Through(points, isClosed);
        BezierPathSet path = isClosed ? Polygon(points) : Polyline(points);
        for (size_t i = 0; i < path.points.size(); i += 4)
            for (const size_t handle : {i + 1, i + 2})
                if (Below(4) != 0) path.points[handle] = Near(140);
        return path;
    }

    BezierPathSet Blob(double radius) {
        std::vector<Point> points(3 + Below(10));
        for (size_t i = 0; i < points.size(); ++i)
            points[i] =
                OnGrid(kCentre + Heading(double(i) / double(points.size())) * Between(radius / 2, radius));
        return Through(points, true);
    }

    BezierPathSet AnyOval(double largest) {
        const Point radii = OnGrid({Between(30, largest), Between(30, largest)});
        return Oval(Near(50), radii.x, radii.y);
    }

    BezierPathSet ClosedShape() {
        const int kind = Below(5);
        if (kind == 0) return Scribble(true);
        BezierPathSet shape = kind % 2 ? AnyOval(140) : Blob(160);
        for (int holes = kind < 3 ? 0 : 1 + Below(2); holes > 0; --holes)
            shape = shape + (Below(2) ? AnyOval(70) : Blob(70));
        return shape;
    }

    void StrokeAcross(RandomCut& cut) {
        const Point along = Heading(grid != 0 ? Below(8) / 8.0 : Between(0, 1)), aside{-along.y, along.x};
        std::vector<Point> points(2 + Below(5));
        for (size_t i = 0; i < points.size(); ++i)
            points[i] = OnGrid(kCentre + along * (800.0 * double(i) / double(points.size() - 1) - 400) +
                               aside * Between(-90, 90));
        cut.stroke = Through(points, false);
        cut.side = cut.stroke + Polyline({points.back(), points.back() + aside * 600,
                                          points.front() + aside * 600, points.front()});
        cut.side->counts = {cut.side->counts[0] + cut.side->counts[1]};
    }

    std::mt19937 random;
    double grid = 0;
};

constexpr double kFlatness = 0.002; // of the polygons that are compared

inline bool Covers(const std::vector<BezierPathSet>& pieces, const BezierPathSet& path) {
    const auto lines = Flatten(std::accumulate(pieces.begin(), pieces.end(), BezierPathSet{}), kFlatness);
    const auto isOnPiece = [&](Point point) {
        for (const std::vector<Point>& line : lines)
            for (size_t i = 1; i < line.size(); ++i) {
                const Point step = line[i] - line[i - 1], off = point - line[i - 1];
                if (VectorLength(off - step * std::clamp(Dot(off, step) / Dot(step, step), 0.0, 1.0)) <=
                    2 * kFlatness)
                    return true;
            }
        return false;
    };
    for (size_t i = 0; i < path.points.size(); i += 4)
        for (const double t : {0.0, 0.1, 0.3, 0.5, 0.7, 0.9, 1.0})
            if (!isOnPiece(Evaluate(SegmentAt(path, i), t).point)) return false;
    return true;
}

// Whether a stroke runs through the area of a shape.
inline bool Enters(const BezierPathSet& stroke, const ClipperLib::Paths& shape) {
    ClipperLib::Clipper clipper;
    clipper.AddPaths(ToClipper(stroke, kFlatness), ClipperLib::ptSubject, false);
    clipper.AddPaths(shape, ClipperLib::ptClip, true);
    ClipperLib::PolyTree tree;
    clipper.Execute(ClipperLib::ctIntersection, tree);
    ClipperLib::Paths inside;
    ClipperLib::OpenPathsFromPolyTree(tree, inside);
    return std::ranges::any_of(inside, [](const ClipperLib::Path& line) {
        return std::abs(line.front().X - line.back().X) + std::abs(line.front().Y - line.back().Y) >
               kClipperUnits;
    });
}

inline std::string CheckOpenPieces(const RandomCut& cut, const std::vector<BezierPathSet>& pieces) {
    double length = 0;
    for (const BezierPathSet& piece : pieces) length += LengthOf(piece, kFlatness);
    const double whole = LengthOf(cut.shape, kFlatness);
    if (std::abs(length - whole) <= 1e-4 * whole) return "";
    // A stretch that the path runs along twice is left once.
    return length < whole && Covers(pieces, cut.shape) ? "" : "the lengths don't add up";
}

inline std::string CheckAsTheyLie(const RandomCut& cut, const std::vector<BezierPathSet>& pieces) {
    using namespace ClipperLib;
    if (!cut.isClosed) return pieces.empty() ? "" : CheckOpenPieces(cut, pieces);

    const Paths shape = ToClipper(cut.shape, kFlatness);
    const double whole = AreaOf(Clip(ctUnion, shape, {}));
    const double slack = 2 * kFlatness * (LengthOf(cut.shape, 1) + LengthOf(cut.stroke, 1));
    const Paths side = cut.side ? ToClipper(*cut.side, kFlatness) : Paths{};
    const Paths sides[] = {Clip(ctIntersection, shape, side), Clip(ctDifference, shape, side)};
    if (pieces.empty()) {
        const bool liesOnBothSides = std::min(AreaOf(sides[0]), AreaOf(sides[1])) > slack;
        return liesOnBothSides && Enters(cut.stroke, shape) ? "it wasn't cut" : "";
    }

    // Pieces that add up to the whole, and cover all of it an odd number of times, don't overlap.
    double sum = 0;
    Paths onSide[2];
    for (const BezierPathSet& piece : pieces) {
        if (!AreJoined(piece.points.front(), piece.points[piece.counts.front() - 1])) continue; // a hair
        const Paths flat = ToClipper(piece, kFlatness);
        const double area = AreaOf(piece);
        sum += std::abs(area);
        Paths& its = onSide[AreaOf(Clip(ctIntersection, flat, side)) < area / 2];
        its.insert(its.end(), flat.begin(), flat.end());
    }
    if (std::abs(sum - whole) > slack) return "the areas don't add up";
    for (const int which : {0, 1})
        if (AreaOf(Clip(ctXor, onSide[which], sides[which])) > slack)
            return "the pieces differ from Clipper's";
    return "";
}

// What is wrong with the pieces; empty when nothing is. Clipper itself loses areas now and then where
// outlines coincide, which turning them puts right.
inline std::string CheckPieces(RandomCut cut, std::vector<BezierPathSet> pieces) {
    std::string fault;
    for (int attempt = 0; attempt < 4; ++attempt) {
        fault = CheckAsTheyLie(cut, pieces);
        if (fault.empty()) break;
        for (BezierPathSet* path : {&cut.shape, &cut.stroke, cut.side ? &*cut.side : nullptr})
            if (path) Turn(*path, 0.1);
        for (BezierPathSet& piece : pieces) Turn(piece, 0.1);
    }
    return fault;
}

} // namespace knife

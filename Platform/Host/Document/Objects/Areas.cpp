#include "Platform/Host/Document/Objects/Areas.h"

#include "Platform/Host/Document/Objects/Outlines.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

namespace {
struct Edge {
    PathPoint top, bottom;
    size_t part;
    double At(double y) const { return top.x + (bottom.x - top.x) * (y - top.y) / (bottom.y - top.y); }
};

// A region as lines across the page cut it. Each of its parts is filled by itself, with holes where its
// contours lie over each other; where parts lie over each other they count once.
class Region {
public:
    void Add(const Contour& contour, size_t part) {
        const std::vector<PathPoint> points = Flatten(contour, 0.01);
        for (size_t i = 0; i < points.size(); ++i) {
            const PathPoint a = points[i], b = points[(i + 1) % points.size()];
            if (a.y != b.y) edges.push_back(a.y < b.y ? Edge{a, b, part} : Edge{b, a, part});
        }
        parts = std::max(parts, part + 1);
    }

    // Band by band from corner to corner, since between them a width changes evenly but for crossings.
    double Area() {
        constexpr int kMostBands = 4096;
        if (edges.empty()) return 0;
        std::ranges::sort(edges, {}, [](const Edge& edge) { return edge.top.y; });
        std::vector<double> corners;
        double left = edges[0].top.x, right = left;
        for (const Edge& edge : edges) {
            corners.insert(corners.end(), {edge.top.y, edge.bottom.y});
            left = std::min({left, edge.top.x, edge.bottom.x});
            right = std::max({right, edge.top.x, edge.bottom.x});
        }
        std::ranges::sort(corners);
        const double height = corners.back() - corners.front();
        negligible = height * (right - left) * 1e-7;

        double area = 0, from = corners.front();
        size_t next = 0;
        for (const double corner : corners) {
            if (corner == from || (corner - from < height / kMostBands && corner != corners.back())) continue;
            while (next < edges.size() && edges[next].top.y < corner) crossed.push_back(edges[next++]);
            area += AreaBetween(from, corner, 12);
            std::erase_if(crossed, [&](const Edge& edge) { return edge.bottom.y <= corner; });
            from = corner;
        }
        return area;
    }

private:
    double WidthAt(double y) {
        cuts.clear();
        for (const Edge& edge : crossed)
            if (edge.top.y <= y && y < edge.bottom.y) cuts.push_back({edge.At(y), edge.part});
        std::ranges::sort(cuts);
        isWithin.assign(parts, false);
        size_t partsHere = 0;
        double width = 0, start = 0;
        for (const auto& [x, part] : cuts) {
            if (partsHere > 0) width += x - start;
            isWithin[part] = !isWithin[part];
            isWithin[part] ? ++partsHere : --partsHere;
            start = x;
        }
        return width;
    }

    double AreaBetween(double from, double to, int halvings) {
        const double height = to - from, middle = from + height / 2;
        const double area = (WidthAt(from + height / 4) + WidthAt(to - height / 4)) / 2 * height;
        if (halvings == 0 || std::abs(area - WidthAt(middle) * height) <= negligible) return area;
        return AreaBetween(from, middle, halvings - 1) + AreaBetween(middle, to, halvings - 1);
    }

    std::vector<Edge> edges, crossed; // all, and those that the present band meets
    std::vector<std::pair<double, size_t>> cuts;
    std::vector<bool> isWithin;
    size_t parts = 0;
    double negligible = 0;
};

// The fill of an arc is a sector.
void CloseThroughCentre(Contour& arc, const Object& object) {
    const FixedRect oval =
        OvalOfArc(LocalBounds(object), ToPoints(object.values[1]), ToPoints(object.values[0]));
    const PathPoint end = arc.points.back(), centre{(ToPoints(oval.left) + ToPoints(oval.right)) / 2,
                                                    (ToPoints(oval.top) + ToPoints(oval.bottom)) / 2};
    arc.points.insert(arc.points.end(), {end, end, centre, centre});
}
} // namespace

double AreaFactor(const Matrix& matrix) {
    const Affine affine = ToAffine(matrix);
    return std::abs(affine.hh * affine.vv - affine.hv * affine.vh);
}

double AreaOf(const Object& object) {
    if (PlainKind(object) == kObjKindGroup && object.members) {
        double area = 0;
        for (const Object& member : *object.members)
            area += AreaOf(member) *
                    (member.extras && member.extras->matrix ? AreaFactor(*member.extras->matrix) : 1);
        return area;
    }
    Outline outline = OutlineOf(object);
    if (PlainKind(object) == kObjKindArc && !outline.front().points.empty())
        CloseThroughCentre(outline.front(), object);
    // A module fills each of its contours by itself, and open ones are mere lines.
    const bool isOwned = PlainKind(object) == kObjKindTool;
    Region region;
    for (size_t i = 0; i < outline.size(); ++i)
        if (!isOwned || outline[i].isClosed) region.Add(outline[i], isOwned ? i : 0);
    return region.Area();
}

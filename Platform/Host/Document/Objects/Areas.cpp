#include "Platform/Host/Document/Objects/Areas.h"

#include "Platform/Host/Document/Objects/Outlines.h"

#include <cmath>
#include <polyclipping/clipper.hpp>
#include <span>

namespace {
using ClipperLib::Paths;

constexpr double kUnitsPerPoint = 4096;

// Without the places where contours lie over each other, or a contour over itself.
Paths RegionWithin(std::span<const Contour> contours) {
    Paths region;
    for (const Contour& contour : contours) {
        ClipperLib::Path& path = region.emplace_back();
        for (const PathPoint point : Flatten(contour, 0.01))
            path.emplace_back(std::llround(point.x * kUnitsPerPoint), std::llround(point.y * kUnitsPerPoint));
    }
    ClipperLib::SimplifyPolygons(region, ClipperLib::pftEvenOdd);
    return region;
}

// A module fills each of its contours by itself, and open ones are mere lines.
Paths RegionOfOwned(const Outline& outline) {
    Paths region;
    for (const Contour& contour : outline) {
        if (!contour.isClosed) continue;
        const Paths own = RegionWithin({&contour, 1});
        region.insert(region.end(), own.begin(), own.end());
    }
    ClipperLib::SimplifyPolygons(region, ClipperLib::pftNonZero);
    return region;
}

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
    double area = 0;
    if (PlainKind(object) == kObjKindGroup && object.members) {
        for (const Object& member : *object.members)
            area += AreaOf(member) *
                    (member.extras && member.extras->matrix ? AreaFactor(*member.extras->matrix) : 1);
        return area;
    }
    Outline outline = OutlineOf(object);
    if (PlainKind(object) == kObjKindArc && !outline.front().points.empty())
        CloseThroughCentre(outline.front(), object);
    const Paths region = PlainKind(object) == kObjKindTool ? RegionOfOwned(outline) : RegionWithin(outline);
    for (const ClipperLib::Path& path : region) area += ClipperLib::Area(path); // holes count against it
    return std::abs(area) / (kUnitsPerPoint * kUnitsPerPoint);
}

#include "Platform/GraphicsFilters/Support/Writing/Cutter.h"

#include "Platform/GraphicsFilters/Support/Writing/Device.h"

namespace filters::writing {
namespace {
namespace clip = ClipperLib;
constexpr double kUnitsInPoint = 1024;

clip::Paths ToUnits(const Path& path) {
    clip::Paths polygons;
    for (const Contour& contour : path.contours) {
        clip::Path& polygon = polygons.emplace_back();
        for (const Point corner : Corners(contour))
            polygon.emplace_back(std::lround(corner.x * kUnitsInPoint),
                                 std::lround(corner.y * kUnitsInPoint));
    }
    return polygons;
}

Path ToPath(const clip::Paths& polygons, bool areClosed) {
    const auto toPoint = [](clip::IntPoint point) {
        return Point{double(point.X), double(point.Y)} * (1 / kUnitsInPoint);
    };
    Path path;
    for (const clip::Path& polygon : polygons) {
        if (polygon.size() < 2) continue;
        path.MoveTo(toPoint(polygon[0]));
        for (size_t i = 1; i < polygon.size(); ++i) path.LineTo(toPoint(polygon[i]));
        if (areClosed) path.Close();
    }
    return path;
}
} // namespace

Cutter::Cutter(const std::vector<Path>& paths) {
    for (const Path& path : paths) {
        clip::Paths simple; // their holes run the other way round
        clip::SimplifyPolygons(ToUnits(path), simple, clip::pftEvenOdd);
        inside.insert(inside.end(), simple.begin(), simple.end());
    }
    clip::SimplifyPolygons(inside, clip::pftNonZero);
}

Path Cutter::CutArea(const Path& path) const {
    clip::Clipper clipper;
    clipper.AddPaths(ToUnits(path), clip::ptSubject, true);
    clipper.AddPaths(inside, clip::ptClip, true);
    clip::Paths pieces;
    clipper.Execute(clip::ctIntersection, pieces);
    return ToPath(pieces, true);
}

Path Cutter::CutLine(const Path& path) const {
    clip::Clipper clipper;
    clipper.AddPaths(ToUnits(path), clip::ptSubject, false);
    clipper.AddPaths(inside, clip::ptClip, true);
    clip::PolyTree tree;
    clipper.Execute(clip::ctIntersection, tree);
    clip::Paths pieces;
    clip::OpenPathsFromPolyTree(tree, pieces);
    return ToPath(pieces, false);
}

} // namespace filters::writing

#include "Platform/GraphicsFilters/Support/Writing/Cutter.h"

#include "Platform/GraphicsFilters/Support/Writing/Device.h"
#include "Platform/Polygons/Crossings.h"

#include <algorithm>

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

void Intersect(const clip::Paths& pieces, bool areAreas, const clip::Paths& inside, auto& result) {
    clip::Clipper clipper;
    clipper.AddPaths(pieces, clip::ptSubject, areAreas);
    clipper.AddPaths(polygons::Near(inside, pieces), clip::ptClip, true);
    clipper.Execute(clip::ctIntersection, result);
}

clip::Paths Cut(const clip::Paths& areas, clip::ClipType how, const clip::Paths& others) {
    clip::Clipper clipper;
    clipper.AddPaths(areas, clip::ptSubject, true);
    clipper.AddPaths(polygons::Near(others, areas), clip::ptClip, true);
    clip::Paths result;
    clipper.Execute(how, result);
    return result;
}

clip::Paths Grown(const clip::Paths& area, double points) {
    clip::ClipperOffset offset;
    offset.AddPaths(area, clip::jtMiter, clip::etClosedPolygon);
    clip::Paths grown;
    offset.Execute(grown, points * kUnitsInPoint);
    return grown;
}

// Where a row of pixels enters and leaves the polygons, by turns.
std::vector<int32_t> ColumnsInside(const clip::Paths& polygons, const Picture& picture, int32_t row) {
    const Box& box = picture.box;
    const double y = (box.top + (row + 0.5) * box.Height() / picture.height) * kUnitsInPoint;
    std::vector<int32_t> columns;
    for (const clip::Path& polygon : polygons)
        for (size_t i = 0; i < polygon.size(); ++i) {
            const clip::IntPoint from = polygon[i ? i - 1 : polygon.size() - 1], to = polygon[i];
            if ((double(from.Y) < y) == (double(to.Y) < y)) continue;
            const double x =
                double(from.X) + (y - double(from.Y)) * double(to.X - from.X) / double(to.Y - from.Y);
            const double column = (x / kUnitsInPoint - box.left) / box.Width() * picture.width;
            columns.push_back(int32_t(std::clamp<double>(std::round(column), 0, picture.width)));
        }
    std::ranges::sort(columns);
    return columns;
}

Picture PartOf(const Picture& picture, int32_t top, int32_t left, int32_t bottom, int32_t right) {
    const double width = picture.box.Width() / picture.width, height = picture.box.Height() / picture.height;
    Picture part{{picture.box.left + left * width, picture.box.top + top * height,
                  picture.box.left + right * width, picture.box.top + bottom * height},
                 right - left,
                 bottom - top,
                 {}};
    for (int32_t row = top; row < bottom; ++row) {
        const uint8_t* const pixels = &picture.pixels[size_t(row) * size_t(picture.width) * 3];
        part.pixels.insert(part.pixels.end(), pixels + ptrdiff_t(left) * 3, pixels + ptrdiff_t(right) * 3);
    }
    return part;
}
} // namespace

Cutter::Cutter(const std::vector<Path>& paths) {
    for (const Path& path : paths) {
        const clip::Paths simple = polygons::ClipOf(ToUnits(path), clip::pftEvenOdd);
        inside.insert(inside.end(), simple.begin(), simple.end());
    }
    if (paths.size() > 1) inside = polygons::Simplified(inside, clip::pftNonZero);
    // The clipper takes level lines on the edge of an area for inside, and upright ones for outside.
    constexpr double kLine = 1.0 / 256, kSmoothEdge = 0.35;
    reach = Grown(inside, kLine);
    edge = Cut(reach, clip::ctDifference, Grown(inside, -kSmoothEdge));
}

bool Cutter::IsTangledWith(const clip::Paths& polygons) const {
    clip::Paths all = polygons::Near(inside, polygons);
    all.insert(all.end(), polygons.begin(), polygons.end());
    return polygons::AreTangled(all);
}

Path Cutter::CutArea(const Path& path) const {
    const clip::Paths whole = ToUnits(path);
    if (IsTangledWith(whole)) return ToPath(polygons::WithinBox(whole, polygons::BoxAround(inside)), true);
    clip::Paths pieces;
    Intersect(whole, true, inside, pieces);
    return ToPath(pieces, true);
}

void Cutter::CutAreas(std::vector<Shape>& areas) const {
    clip::Paths open = inside;
    for (size_t i = areas.size(); i-- > 0;) {
        const clip::Paths whole = ToUnits(areas[i].path);
        if (IsTangledWith(whole)) {
            areas[i].path = CutArea(areas[i].path);
            continue;
        }
        const clip::Paths seen = Cut(whole, clip::ctIntersection, open),
                          atEdge = Cut(seen, clip::ctIntersection, edge);
        areas[i].path = ToPath(seen, true);
        if (atEdge.empty()) continue;
        open = Cut(open, clip::ctDifference, atEdge);
        clip::CleanPolygons(open); // each area leaves points on its sides, of which thousands would come
    }
}

std::vector<Path> Cutter::CutIslands(const Path& path) const {
    const clip::Paths whole = ToUnits(path);
    if (IsTangledWith(whole)) return {CutArea(path)};
    clip::PolyTree tree;
    Intersect(whole, true, inside, tree);
    std::vector<Path> islands;
    for (const clip::PolyNode* node = tree.GetFirst(); node; node = node->GetNext()) {
        if (node->IsHole()) continue;
        clip::Paths island{node->Contour};
        for (const clip::PolyNode* const hole : node->Childs) island.push_back(hole->Contour);
        islands.push_back(ToPath(island, true));
    }
    return islands;
}

Path Cutter::CutLine(const Path& path) const {
    const clip::Paths whole = ToUnits(path);
    if (IsTangledWith(whole)) return path;
    clip::PolyTree tree;
    Intersect(whole, false, reach, tree);
    clip::Paths pieces;
    clip::OpenPathsFromPolyTree(tree, pieces);
    return ToPath(pieces, false);
}

// In as many pieces as the clip's edge has steps. Each reaches under the next one, so that no seam shows.
std::vector<Picture> Cutter::CutPicture(const Picture& picture) const {
    std::vector<Picture> pieces;
    std::vector<int32_t> columns = ColumnsInside(inside, picture, 0), next;
    for (int32_t top = 0, row = 1; row <= picture.height; ++row, columns = next) {
        next = row < picture.height ? ColumnsInside(inside, picture, row) : std::vector<int32_t>();
        if (next == columns && row < picture.height) continue;
        const int32_t bottom = next.empty() ? row : row + 1;
        for (size_t i = 0; i + 1 < columns.size(); i += 2)
            if (columns[i] < columns[i + 1])
                pieces.push_back(PartOf(picture, top, columns[i], bottom, columns[i + 1]));
        top = row;
    }
    return pieces;
}

bool Cutter::Holds(const Path& area) const {
    const clip::Paths whole = ToUnits(area);
    if (IsTangledWith(whole)) return false;
    clip::Clipper clipper;
    clipper.AddPaths(whole, clip::ptSubject, true);
    clipper.AddPaths(inside, clip::ptClip, true);
    clip::Paths outside;
    clipper.Execute(clip::ctDifference, outside);
    return outside.empty();
}

} // namespace filters::writing

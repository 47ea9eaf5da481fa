// A clip for formats that have none: shapes are cut to what lies within it.
#pragma once

#include "Platform/GraphicsFilters/Support/Path.h"

#include <clipper.hpp>

namespace filters::writing {

struct Picture;
struct Shape;

class Cutter {
public:
    // To all that the paths fill together.
    explicit Cutter(const std::vector<Path>& paths);

    Path CutArea(const Path& path) const;

    // The same, for areas that lie on each other, the lowest first. Their smooth edges at the clip would add
    // up, and words with a gradient, which comes in many bands, become bold. So what of an area lies below
    // others keeps away from the clip's edge.
    void CutAreas(std::vector<Shape>& areas) const;

    std::vector<Path> CutIslands(const Path& path) const; // what hangs together, each with its holes
    Path CutLine(const Path& path) const;
    std::vector<Picture> CutPicture(const Picture& picture) const;
    bool Holds(const Path& area) const; // the whole of it

private:
    bool IsTangledWith(const ClipperLib::Paths& polygons) const;

    ClipperLib::Paths inside;
    ClipperLib::Paths reach; // the same, with the lines that run along its edge
    ClipperLib::Paths edge;  // the band along it that readers draw smooth
};

} // namespace filters::writing

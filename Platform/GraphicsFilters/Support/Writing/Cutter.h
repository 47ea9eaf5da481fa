// A clip for formats that have none: shapes are cut to what lies within it.
#pragma once

#include "Platform/GraphicsFilters/Support/Path.h"

#include <clipper.hpp>

namespace filters::writing {

class Cutter {
public:
    // To all that the paths fill together.
    explicit Cutter(const std::vector<Path>& paths);

    Path CutArea(const Path& path) const;
    Path CutLine(const Path& path) const;

private:
    ClipperLib::Paths inside;
};

} // namespace filters::writing

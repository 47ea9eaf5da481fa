// What a pattern repeats, by two steps on the page.
#pragma once

#include "Platform/GraphicsFilters/Support/Path.h"

namespace filters {

struct Tiling {
    Point across, down;
    double firstColumn, lastColumn, firstRow, lastRow;

    double Count() const { return (lastColumn - firstColumn + 1) * (lastRow - firstRow + 1); }

    template <class Use> void ForEach(Use use) const {
        for (auto row = int64_t(firstRow); row <= int64_t(lastRow); ++row)
            for (auto column = int64_t(firstColumn); column <= int64_t(lastColumn); ++column)
                use(across * double(column) + down * double(row));
    }

    // What the cells in an area show of a shape, joined where it goes on in the next one: there it would have
    // a seam. Parts that lie apart are paths of their own. None when it doesn't reach the edge of its cell,
    // or when cells overlap.
    std::vector<Path> Joined(const Path& shape, bool fillsAllItWindsRound, const Path& cell,
                             const Box& area) const;
};

} // namespace filters

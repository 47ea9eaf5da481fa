#include "Platform/GraphicsFilters/Support/Rasters.h"

namespace filters {

Raster OnGrid(Raster raster, int32_t columns, int32_t rows) {
    if (raster.columns == columns && raster.rows == rows) return raster;
    const auto size = size_t(raster.depth / 8);
    std::vector<uint8_t> own(size_t(raster.columns) * size);
    raster.readRow = [=, read = raster.readRow, ownColumns = raster.columns,
                      ownRows = raster.rows](int32_t row, uint8_t* out) mutable {
        read(int32_t(int64_t(row) * ownRows / rows), own.data());
        for (int64_t column = 0; column < columns; ++column)
            out = std::copy_n(&own[size_t(column * ownColumns / columns) * size], size, out);
    };
    raster.columns = columns;
    raster.rows = rows;
    return raster;
}

Raster WithSharpPixels(Raster raster) {
    constexpr double kSeen = 2, kSmoothed = 0.5; // points
    constexpr int32_t kMostPixels = 2048;        // on a side
    const auto countFor = [](int32_t count, Point side) {
        const double pixel = side.Length() / count;
        if (count == 1 || !(pixel > kSeen) || count > kMostPixels) return count; // one has no neighbours
        return count * int32_t(std::min(std::ceil(pixel / kSmoothed), double(kMostPixels / count)));
    };
    const int32_t columns = countFor(raster.columns, raster.rowEnd - raster.corner),
                  rows = countFor(raster.rows, raster.columnEnd - raster.corner);
    return OnGrid(std::move(raster), columns, rows);
}

} // namespace filters

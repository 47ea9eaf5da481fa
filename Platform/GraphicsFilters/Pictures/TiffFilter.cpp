// The TIFF filter. What records can't tell, or the user has to be asked about, it gives up, so that the
// raster module reads it: several pictures, transparency, Lab, more than 8 bits a channel, odd resolutions,
// and damaged files.
#include "Platform/GraphicsFilters/Pictures/Pictures.h"

namespace filters {
namespace {
// Pixels an inch; 0 when the raster module would ask for another.
double ResolutionOf(const BITMAPINFOHEADER& header) {
    constexpr double kScreen = 72, kLeast = 21, kMost = 2399;
    if (header.biXPelsPerMeter != header.biYPelsPerMeter) return 0;
    const double resolution = header.biXPelsPerMeter ? PixelsPerInch(header.biXPelsPerMeter) : kScreen;
    return resolution >= kLeast && resolution <= kMost ? resolution : 0;
}

void ReadPicture(Session& session) {
    constexpr double kLargest = 32767; // points
    std::unique_ptr<PictureSource> source =
        CountTiffPages(session.Bytes()) == 1 ? ReadTiff(session.Bytes(), 1) : nullptr;
    if (!source || source->Opacity() || source->header.biCompression == kImagingLab ||
        source->header.biClrImportant)
        throw Failure{kFilterGaveUp};
    source = Upright(std::move(source));
    Raster raster = RasterOf(*source);
    const double resolution = ResolutionOf(source->header);
    if (resolution == 0 || std::max(raster.columns, raster.rows) * 72.0 / resolution > kLargest)
        throw Failure{kFilterGaveUp};
    raster.rowEnd.x = raster.columns * 72.0 / resolution;
    raster.columnEnd.y = raster.rows * 72.0 / resolution;
    raster.readRow = [&session, rows = raster.rows, read = raster.readRow](int32_t row, uint8_t* pixels) {
        if (row % 128 == 0) session.Progress(double(row) / rows);
        read(row, pixels);
    };

    Writer writer(session);
    writer.BeginPage(raster.rowEnd.x, raster.columnEnd.y);
    writer.Draw(raster);
    writer.EndPage();
    writer.Finish();
}
} // namespace

void ReadDrawing(Session& session) try { ReadPicture(session); } catch (const ImagingError&) {
    throw Failure{kFilterGaveUp};
}

} // namespace filters

// The pictures of a PDF page and their masks. Each fills the unit square of its matrix.
#pragma once

#include "Platform/GraphicsFilters/Pdf/MuPdf.h"

namespace filters {

using Pixels = std::shared_ptr<fz_pixmap>;

constexpr const char* kCutPictures = "some pictures are cut short";

// How many rows of a picture the file has: none when it can't be decoded. For the others MuPDF draws black
// ones. These two may be left by a long jump.
int CountRows(fz_context* context, fz_image* image);
fz_image* FirstRows(fz_context* context, fz_image* image, int count);

// In grey, RGB or CMYK; those of a mask are one byte, 255 where it lets through. With a matrix, of whose unit
// square they shall fill as many pixels, they may be halved some times.
Pixels PixelsOf(fz_context* context, fz_image* image, const fz_matrix* shown = nullptr);

// As fz_fill_image, in the colours that the picture has.
void DrawImage(fz_context* context, fz_device* onto, fz_image* image, fz_matrix matrix, float alpha,
               fz_color_params colours);

// Through a mask, which may be null.
Raster RasterOf(const Pixels& pixels, const Pixels& mask, const fz_matrix& matrix, bool isSmooth);

// A colour through a mask.
Raster StencilOf(const Pixels& mask, const StreamColour& colour, const fz_matrix& matrix);

// All over, within the raster's mask.
void GiveColour(Raster& raster, const StreamColour& colour);

// The outline of a mask with hard edges, in rectangles. None when it is soft, or too fine.
std::optional<Path> OutlineOf(const fz_pixmap& mask, const fz_matrix& matrix);

} // namespace filters

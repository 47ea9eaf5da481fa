#include "Platform/GraphicsFilters/Pdf/Images.h"

namespace filters {
namespace {
const uint8_t* RowOf(const fz_pixmap& pixels, int64_t row) {
    return pixels.samples + row * pixels.stride;
}

Raster Placed(const fz_pixmap& pixels, int32_t depth, const fz_matrix& matrix) {
    return {pixels.w, pixels.h, depth, {}, Mapped(0, 0, matrix), Mapped(1, 0, matrix), Mapped(0, 1, matrix),
            {}};
}

using Runs = std::vector<std::pair<int, int>>; // first column and end

std::optional<Runs> RunsOf(const fz_pixmap& mask, int row) {
    Runs runs;
    const uint8_t* levels = RowOf(mask, row);
    for (int column = 0; column < mask.w; ++column, levels += mask.n) {
        if (*levels == 0) continue;
        if (*levels != 255) return {};
        if (runs.empty() || runs.back().second != column) runs.emplace_back(column, column);
        ++runs.back().second;
    }
    return runs;
}
} // namespace

Pixels PixelsOf(fz_context* context, fz_image* image) {
    Held<fz_pixmap> pixels = Hold(context, fz_drop_pixmap, [&] {
        return fz_get_pixmap_from_image(context, image, nullptr, nullptr, nullptr, nullptr);
    });
    fz_colorspace* const space = pixels->colorspace;
    if (!space || fz_colorspace_is_gray(context, space) || fz_colorspace_is_rgb(context, space) ||
        fz_colorspace_is_cmyk(context, space))
        return pixels;
    return Hold(context, fz_drop_pixmap, [&] {
        return fz_convert_pixmap(context, pixels.get(), fz_device_rgb(context), nullptr, nullptr,
                                 fz_default_color_params, 1);
    });
}

Raster RasterOf(const Pixels& pixels, const Pixels& mask, float opacity, const fz_matrix& matrix) {
    const int colours = pixels->n - pixels->alpha - pixels->s;
    if (colours < 1) throw PdfError();
    Raster raster = Placed(*pixels, colours * 8, matrix);
    raster.readRow = [=](int32_t row, uint8_t* out) {
        const uint8_t* in = RowOf(*pixels, row);
        if (!mask && pixels->n == colours && opacity >= 1)
            return void(std::copy_n(in, size_t(pixels->w) * size_t(colours), out));
        const int white = colours == 4 ? 0 : 255;
        const uint8_t* through = mask ? RowOf(*mask, int64_t(row) * mask->h / pixels->h) : nullptr;
        for (int64_t column = 0; column < pixels->w; ++column, in += pixels->n) {
            const float shown =
                through ? opacity * float(through[column * mask->w / pixels->w * mask->n]) / 255 : opacity;
            const int own =
                pixels->alpha ? in[pixels->n - 1] : 255; // the colours are multiplied by it already
            for (int i = 0; i < colours; ++i)
                *out++ = uint8_t(std::lround(float(white) + shown * float(in[i] - white * own / 255)));
        }
    };
    return raster;
}

Raster StencilOf(const Pixels& mask, const StreamColour& colour, const fz_matrix& matrix) {
    Raster raster = Placed(*mask, 1, matrix);
    std::array<uint8_t, 3> ink;
    for (size_t i = 0; i < ink.size(); ++i) {
        const uint8_t* c = colour.components;
        ink[i] = colour.kind == kColourCmyk ? uint8_t(std::max(255 - c[i] - c[3], 0))
                                            : c[colour.kind == kColourRgb ? i : 0];
    }
    raster.palette = {{255, 255, 255}, ink};
    raster.readRow = [mask](int32_t row, uint8_t* out) {
        std::fill_n(out, (mask->w + 7) / 8, 0);
        for (int64_t column = 0; column < mask->w; ++column)
            if (RowOf(*mask, row)[column * mask->n] >= 128) out[column / 8] |= uint8_t(0x80 >> column % 8);
    };
    return raster;
}

// Rows that are alike make one rectangle for each of their runs.
std::optional<Path> OutlineOf(const fz_pixmap& mask, const fz_matrix& matrix) {
    constexpr size_t kMostRectangles = 4000;
    const fz_matrix ofPixels = fz_pre_scale(matrix, 1 / float(mask.w), 1 / float(mask.h));
    Path outline;
    Runs open;
    for (int row = 0, top = 0; row <= mask.h; ++row) {
        const std::optional<Runs> runs = row < mask.h ? RunsOf(mask, row) : Runs();
        if (!runs || outline.contours.size() > kMostRectangles) return {};
        if (*runs == open) continue;
        for (const auto& [first, end] : open)
            outline.contours.push_back(
                Mapped({float(first), float(top), float(end), float(row)}, ofPixels).contours[0]);
        open = *runs;
        top = row;
    }
    return outline;
}

} // namespace filters

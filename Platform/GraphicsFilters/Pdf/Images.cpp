#include "Platform/GraphicsFilters/Pdf/Images.h"

#include "Platform/GraphicsFilters/Support/Rasters.h"

namespace filters {
namespace {
constexpr int64_t kMostPixels = 1 << 30; // few bytes of a file can tell of many more

const uint8_t* RowOf(const fz_pixmap& pixels, int64_t row) {
    return pixels.samples + row * pixels.stride;
}

Raster Placed(const fz_pixmap& pixels, int32_t depth, const fz_matrix& matrix) {
    return {pixels.w, pixels.h, depth, {}, Mapped(0, 0, matrix), Mapped(1, 0, matrix), Mapped(0, 1, matrix),
            {},       {}};
}

// Their last channel: that of a mask, or the opacity.
RasterMask MaskOf(const fz_pixmap& pixels) {
    RasterMask mask{pixels.w, pixels.h, std::vector<uint8_t>(size_t(pixels.w) * size_t(pixels.h))};
    uint8_t* level = mask.levels.data();
    for (int row = 0; row < pixels.h; ++row) {
        const uint8_t* const last = RowOf(pixels, row) + pixels.n - 1;
        for (int64_t column = 0; column < pixels.w; ++column) *level++ = last[column * pixels.n];
    }
    return mask;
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

size_t CountBytes(fz_context* context, fz_compressed_buffer* packed, size_t most) {
    fz_stream* samples = nullptr;
    size_t count = 0;
    fz_var(samples);
    fz_var(count);
    fz_try(context) {
        samples = fz_open_image_decomp_stream_from_buffer(context, packed, nullptr);
        count = fz_skip(context, samples, most);
    }
    fz_always(context) {
        fz_drop_stream(context, samples);
    }
    fz_catch(context) {} // then it gives none
    return count;
}

// MuPDF makes a black box of a picture that it can't decode. Trying to do so mends JPEG files that don't tell
// their height.
bool CanBeDecoded(fz_context* context, fz_image* image, fz_compressed_buffer* packed) {
    if (CountBytes(context, packed, 1)) return true;
    if (packed->params.type != FZ_IMAGE_JPEG) return false;
    void* session = nullptr;
    fz_warning_cb* const warn = fz_warning_callback(context, &session);
    fz_set_warning_callback(context, nullptr, nullptr);
    fz_try(context) {
        fz_drop_pixmap(context, fz_get_pixmap_from_image(context, image, nullptr, nullptr, nullptr, nullptr));
    }
    fz_always(context) {
        fz_set_warning_callback(context, warn, session);
    }
    fz_catch(context) {
        return false;
    }
    return CountBytes(context, packed, 1);
}

// The range of the colours is in the range of the samples. MuPDF takes one for the other, and so stretches
// them.
void MendLab(fz_context* context, fz_image* image) {
    constexpr float kRanges[][2] = {{0, 100}, {-128, 127}, {-128, 127}};
    if (!fz_colorspace_is_lab(context, image->colorspace) ||
        std::max(image->decode[0], image->decode[1]) <= 1)
        return;
    image->use_decode = false;
    for (size_t i = 0; i < 6; ++i) {
        const auto [least, most] = kRanges[i / 2];
        float& end = image->decode[i];
        end = (end - least) / (most - least);
        image->use_decode |= end != float(i % 2);
    }
}
} // namespace

int CountRows(fz_context* context, fz_image* image) {
    fz_compressed_buffer* const packed = fz_compressed_image_buffer(context, image);
    if (!packed || int64_t(image->w) * image->h > kMostPixels) return image->h;
    if (packed->params.type > FZ_IMAGE_RLD) return CanBeDecoded(context, image, packed) ? image->h : 0;
    const size_t row = (size_t(image->w) * image->n * image->bpc + 7) / 8;
    return int(CountBytes(context, packed, row * size_t(image->h)) / row);
}

fz_image* FirstRows(fz_context* context, fz_image* image, int count) {
    MendLab(context, image);
    const fz_irect area{0, 0, image->w, count};
    fz_matrix size = fz_scale(float(image->w), float(image->h));
    fz_pixmap* const pixels = fz_get_pixmap_from_image(context, image, &area, &size, nullptr, nullptr);
    fz_image* rows = nullptr;
    fz_var(rows);
    fz_try(context) {
        rows = fz_new_image_from_pixmap(context, pixels, nullptr);
    }
    fz_always(context) {
        fz_drop_pixmap(context, pixels);
    }
    fz_catch(context) {
        fz_rethrow(context);
    }
    return rows;
}

void DrawImage(fz_context* context, fz_device* onto, fz_image* image, fz_matrix matrix, float alpha,
               fz_color_params colours) {
    MendLab(context, image);
    fz_fill_image(context, onto, image, matrix, alpha, colours);
}

Pixels PixelsOf(fz_context* context, fz_image* image, const fz_matrix* shown) {
    if (int64_t(image->w) * image->h > kMostPixels)
        throw Failure{kFilterNoMemory, "A picture in the file has more than a billion pixels."};
    MendLab(context, image);
    Held<fz_pixmap> pixels = Hold(context, fz_drop_pixmap, [&] {
        fz_matrix matrix = shown ? *shown : fz_identity;
        return fz_get_pixmap_from_image(context, image, nullptr, shown ? &matrix : nullptr, nullptr, nullptr);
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

Raster RasterOf(const Pixels& pixels, const Pixels& mask, const fz_matrix& matrix, bool isSmooth) {
    const int colours = pixels->n - pixels->alpha - pixels->s;
    if (colours < 1) throw PdfError();
    Raster raster = Placed(*pixels, colours * 8, matrix);
    if (mask || pixels->alpha) raster.mask = MaskOf(mask ? *mask : *pixels);
    raster.readRow = [=](int32_t row, uint8_t* out) {
        const uint8_t* in = RowOf(*pixels, row);
        if (pixels->n == colours) return void(std::copy_n(in, size_t(pixels->w) * size_t(colours), out));
        for (int column = 0; column < pixels->w; ++column, in += pixels->n) {
            const int opacity = pixels->alpha ? in[pixels->n - 1] : 255; // multiplied into the colours
            for (int i = 0; i < colours; ++i)
                *out++ = opacity ? uint8_t(std::min(in[i] * 255 / opacity, 255)) : 255;
        }
    };
    if (!isSmooth) raster = WithSharpPixels(std::move(raster));
    // The host has one grid for both, so a coarser picture takes that of its mask. A shadow is often one
    // pixel.
    const int32_t columns = std::max(raster.columns, raster.mask.columns),
                  rows = std::max(raster.rows, raster.mask.rows);
    return OnGrid(std::move(raster), columns, rows);
}

Raster StencilOf(const Pixels& mask, const StreamColour& colour, const fz_matrix& matrix) {
    Raster raster = Placed(*mask, 0, matrix);
    raster.mask = MaskOf(*mask);
    GiveColour(raster, colour);
    return raster;
}

void GiveColour(Raster& raster, const StreamColour& colour) {
    const size_t count = colour.kind == kColourCmyk ? 4 : 3;
    raster.depth = int32_t(count) * 8;
    raster.readRow = [=, columns = raster.columns](int32_t, uint8_t* out) {
        for (int32_t column = 0; column < columns; ++column)
            for (size_t i = 0; i < count; ++i) *out++ = colour.components[colour.kind == kColourGrey ? 0 : i];
    };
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

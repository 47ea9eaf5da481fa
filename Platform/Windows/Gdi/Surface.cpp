#include "Platform/Windows/Gdi/Surface.h"
#include "Platform/Windows/Gdi/Pixels.h"
#include <algorithm>
#include <fstream>
#include <new>
#include <png.h>

Surface::Surface(int width, int height, uint32_t pixel)
    : width(std::max(width, 1)), height(std::max(height, 1)),
      pixels(size_t(this->width) * size_t(this->height), pixel) {}

COLORREF Surface::Pixel(int x, int y) const {
    return gdi::ColorOf(Row(y)[x]);
}

namespace {
struct PngWriter {
    // The codec's own way out would end the program.
    png_structp png = png_create_write_struct(
        PNG_LIBPNG_VER_STRING, nullptr, [](png_structp, png_const_charp) { throw std::bad_alloc(); },
        nullptr);
    png_infop info = png_create_info_struct(png);

    PngWriter() = default;
    ~PngWriter() { png_destroy_write_struct(&png, &info); }
    PngWriter(const PngWriter&) = delete;
};
} // namespace

bool Surface::SavePng(const char* path) const {
    std::ofstream file(path, std::ios::binary);
    const PngWriter writer;
    const auto write = [](png_structp png, png_bytep bytes, size_t count) {
        static_cast<std::ofstream*>(png_get_io_ptr(png))
            ->write(reinterpret_cast<const char*>(bytes), std::streamsize(count));
    };
    png_set_write_fn(writer.png, &file, write, nullptr);
    png_set_IHDR(writer.png, writer.info, png_uint_32(width), png_uint_32(height), 8, PNG_COLOR_TYPE_RGB,
                 PNG_INTERLACE_NONE, PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
    png_write_info(writer.png, writer.info);
    png_set_bgr(writer.png);
    png_set_filler(writer.png, 0, PNG_FILLER_AFTER);
    for (int y = 0; y < height; y++) png_write_row(writer.png, reinterpret_cast<png_const_bytep>(Row(y)));
    png_write_end(writer.png, writer.info);
    return bool(file.flush());
}

std::shared_ptr<Surface> Surface::ReadPng(const char* path, int width, int height) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    const std::unique_ptr<png_image, decltype(&png_image_free)> reading(&image, png_image_free);
    if (!png_image_begin_read_from_file(&image, path) || image.width != png_uint_32(width) ||
        image.height != png_uint_32(height))
        return nullptr;
    image.format = PNG_FORMAT_BGRA;
    const auto surface = std::make_shared<Surface>(width, height);
    if (!png_image_finish_read(&image, nullptr, surface->Row(0), 0, nullptr)) return nullptr;
    for (uint32_t& pixel : surface->pixels) pixel = MixPixels(0, pixel | 0xFF000000, pixel >> 24);
    return surface;
}

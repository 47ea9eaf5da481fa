#include "Platform/Windows/Gdi/Surface.h"
#include "Platform/Windows/Gdi/Pixels.h"
#include <algorithm>
#include <cairo.h>
#include <new>

Surface::Surface(int width, int height) : width(std::max(width, 1)), height(std::max(height, 1)) {
    surface = cairo_image_surface_create(CAIRO_FORMAT_RGB24, this->width, this->height);
    pixels = reinterpret_cast<uint32_t*>(cairo_image_surface_get_data(surface));
    if (!pixels) {
        cairo_surface_destroy(surface);
        throw std::bad_alloc();
    }
    std::fill_n(pixels, size_t(this->width) * size_t(this->height), 0xFFFFFF);
}

Surface::~Surface() {
    cairo_surface_destroy(surface);
}

COLORREF Surface::Pixel(int x, int y) const {
    return gdi::ColorOf(Row(y)[x]);
}

bool Surface::SavePng(const char* path) const {
    return cairo_surface_write_to_png(surface, path) == CAIRO_STATUS_SUCCESS;
}

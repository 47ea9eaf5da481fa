#include "Platform/GraphicsFilters/Pdf/MuPdf.h"

namespace filters {

void EndAllThatIsOpen(fz_context* context, fz_device* device) {
    while (device->container_len > 0) {
        switch (device->container[device->container_len - 1].type) {
        case fz_device_container_stack_is_group:
            fz_end_group(context, device);
            break;
        case fz_device_container_stack_is_tile:
            fz_end_tile(context, device);
            break;
        case fz_device_container_stack_is_mask:
            fz_end_mask(context, device);
            break;
        default:
            fz_pop_clip(context, device);
        }
    }
}
Path PathOf(fz_context* context, const fz_path* path, const fz_matrix& matrix) {
    struct Walk {
        Path path;
        fz_matrix matrix;

        static Walk& Of(void* walk) { return *static_cast<Walk*>(walk); }
        Point At(float x, float y) const { return Mapped(x, y, matrix); }
    } walk{{}, matrix};
    fz_path_walker walker{};
    walker.moveto = [](fz_context*, void* w, float x, float y) {
        Walk::Of(w).path.MoveTo(Walk::Of(w).At(x, y));
    };
    walker.lineto = [](fz_context*, void* w, float x, float y) {
        Walk::Of(w).path.LineTo(Walk::Of(w).At(x, y));
    };
    walker.curveto = [](fz_context*, void* w, float x1, float y1, float x2, float y2, float x3, float y3) {
        Walk& own = Walk::Of(w);
        own.path.CurveTo(own.At(x1, y1), own.At(x2, y2), own.At(x3, y3));
    };
    walker.closepath = [](fz_context*, void* w) { Walk::Of(w).path.Close(); };
    fz_walk_path(context, path, &walker, &walk);
    return std::move(walk.path);
}

bool IsOnNoPlate(fz_context* context, fz_colorspace* space) {
    if (!space || !fz_colorspace_is_device_n(context, space)) return false;
    for (int i = 0; i < fz_colorspace_n(context, space); ++i) {
        const char* const plate = fz_colorspace_colorant(context, space, i);
        if (!plate || plate != std::string_view("None")) return false;
    }
    return true;
}

StreamColour ColourOf(fz_context* context, fz_colorspace* space, const float* components) {
    const float* c = components;
    if (!space) return Grey(0);
    if (fz_colorspace_is_gray(context, space)) return Grey(c[0]);
    if (fz_colorspace_is_cmyk(context, space)) return Cmyk(c[0], c[1], c[2], c[3]);
    float rgb[3];
    if (!fz_colorspace_is_rgb(context, space)) {
        Guarded(context, [&] {
            fz_convert_color(context, space, components, fz_device_rgb(context), rgb, nullptr,
                             fz_default_color_params);
        });
        c = rgb;
    }
    return Rgb(c[0], c[1], c[2]);
}

} // namespace filters

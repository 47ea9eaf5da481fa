// What a picture of recorded calls costs: the pixels that each call draws, or as many as take as long.
#pragma once

#include "Platform/GraphicsFilters/Pdf/Recording.h"

namespace filters {

// In points.
inline double PixelsIn(const fz_rect& area) {
    return fz_is_empty_rect(area)
               ? 0
               : double(area.x1 - area.x0) * (area.y1 - area.y0) * kDotsInPoint * kDotsInPoint;
}

// A cell is drawn once and then copied. Its area and size are in the pattern's own space.
inline double WorkOfTiles(const fz_rect& area, const fz_rect& cell, float across, float down,
                          const fz_matrix& matrix) {
    constexpr double kLeastForCell = 30;
    const double cells = double(area.x1 - area.x0) / std::abs(across) * (area.y1 - area.y0) / std::abs(down);
    return cells * std::max(PixelsIn(fz_transform_rect(cell, matrix)), kLeastForCell);
}

// Some kilobytes can unpack to millions of triangles, each as large as the page.
inline void SpendForMesh(Session& session, fz_context* context, fz_shade* shade, const fz_matrix& matrix,
                         const Box& page) try {
    if (!shade->buffer) return;
    const fz_rect visible{float(page.left), float(page.top), float(page.right), float(page.bottom)};
    struct Mesh {
        Session& session;
        double mostPixels;
    } mesh{session, PixelsIn(visible)};
    const auto spend = [](fz_context* own, void* to, fz_vertex* a, fz_vertex* b, fz_vertex* c) {
        constexpr double kWorkForTriangle = 200;
        const double pixels =
            std::abs((b->p.x - a->p.x) * (c->p.y - a->p.y) - (c->p.x - a->p.x) * (b->p.y - a->p.y)) / 2 *
            kDotsInPoint * kDotsInPoint;
        const Mesh& of = *static_cast<Mesh*>(to);
        if (!of.session.Affords(kWorkForTriangle + std::min(of.mostPixels, pixels)))
            fz_throw(own, FZ_ERROR_ABORT, "stopped");
    };
    Guarded(context, [&] { fz_process_shade(context, shade, matrix, visible, nullptr, spend, &mesh); });
} catch (const PdfError&) {
    session.Spend(0);
}

// By a call's arguments, within what the clips leave.
template <class... Rest>
double WorkOf(fz_context* context, const fz_rect& visible, const fz_path* path, int, fz_matrix matrix,
              Rest...) {
    return PixelsIn(fz_intersect_rect(fz_bound_path(context, path, nullptr, matrix), visible));
}
template <class... Rest>
double WorkOf(fz_context* context, const fz_rect& visible, const fz_path* path, const fz_stroke_state* stroke,
              fz_matrix matrix, Rest...) {
    return PixelsIn(fz_intersect_rect(fz_bound_path(context, path, stroke, matrix), visible));
}
template <class... Rest>
double WorkOf(fz_context*, const fz_rect& visible, fz_image*, fz_matrix matrix, Rest...) {
    return PixelsIn(fz_intersect_rect(fz_transform_rect(fz_unit_rect, matrix), visible));
}
template <class... Rest> double WorkOf(fz_context*, const fz_rect& visible, fz_shade*, Rest...) {
    return PixelsIn(visible);
}
template <class... Rest> double WorkOf(fz_context*, const fz_rect& visible, fz_rect group, Rest...) {
    return PixelsIn(fz_intersect_rect(group, visible));
}
inline double WorkOf(fz_context*, const fz_rect&, fz_rect area, fz_rect cell, float across, float down,
                     fz_matrix matrix, int) {
    return WorkOfTiles(area, cell, across, down, matrix);
}
template <class... Rest> double WorkOf(fz_context*, const fz_rect&, Rest...) { // letters are small
    return 0;
}

} // namespace filters

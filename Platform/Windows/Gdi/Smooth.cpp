#include "Platform/Windows/Gdi/Smooth.h"
#include <cairo.h>

namespace gdi {

static void SetClip(cairo_t* cairo, const Clip& clip) {
    for (const RECT& r : clip.Rectangles()) {
        cairo_rectangle(cairo, r.left, r.top, r.right - r.left, r.bottom - r.top);
    }
    cairo_clip(cairo);
}

bool DrawsSmoothly(const DeviceContext& dc, const Brush& brush) {
    return dc.antialiased && dc.surface && dc.now.rop2 == R2_COPYPEN && brush.log.lbStyle == BS_SOLID;
}

void FillSmoothly(DeviceContext& dc, const Outline& outline, int fillMode, const Brush& brush) {
    cairo_t* cairo = cairo_create(dc.surface->Cairo());
    SetClip(cairo, dc.VisibleClip());
    cairo_translate(cairo, dc.origin.x, dc.origin.y);
    size_t i = 0;
    for (const Outline::Figure& figure : outline.figures) {
        cairo_new_sub_path(cairo);
        for (; i < figure.end; i++) cairo_line_to(cairo, outline.points[i].x, outline.points[i].y);
        cairo_close_path(cairo);
    }
    const Rgb rgb = dc.Resolve(brush.log.lbColor);
    cairo_set_source_rgb(cairo, (rgb >> 16) / 255.0, (rgb >> 8 & 0xFF) / 255.0, (rgb & 0xFF) / 255.0);
    cairo_set_fill_rule(cairo, fillMode == WINDING ? CAIRO_FILL_RULE_WINDING : CAIRO_FILL_RULE_EVEN_ODD);
    cairo_fill(cairo);
    cairo_destroy(cairo);
}

} // namespace gdi

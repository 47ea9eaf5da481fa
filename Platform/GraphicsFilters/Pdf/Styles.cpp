#include "Platform/GraphicsFilters/Pdf/Styles.h"

#include <span>

namespace filters {

std::optional<StreamColour> ShownColour(fz_context* context, const Canvas& canvas, fz_colorspace* space,
                                        const float* components, float alpha) {
    if (alpha <= 0) return {};
    return canvas.ink ? *canvas.ink : ColourOf(context, space, components);
}

Pen PenOf(Session& session, const fz_stroke_state& stroke, const fz_matrix& matrix,
          const StreamColour& colour) {
    constexpr double kVisible = 0.5;
    const double unevenness = std::min(std::hypot(matrix.a - matrix.d, matrix.b + matrix.c),
                                       std::hypot(matrix.a + matrix.d, matrix.b - matrix.c));
    if (stroke.linewidth * unevenness > kVisible)
        session.NoteLoss("lines have the same width in every direction");
    const double scale = fz_matrix_expansion(matrix);
    Pen pen{colour, stroke.linewidth * scale, int16_t(stroke.start_cap), int16_t(stroke.linejoin),
            stroke.miterlimit};
    for (const float length : std::span(stroke.dash_list, size_t(stroke.dash_len)))
        pen.dashes.push_back(length * scale);
    pen.dashPhase = stroke.dash_phase * scale;
    return pen;
}

} // namespace filters

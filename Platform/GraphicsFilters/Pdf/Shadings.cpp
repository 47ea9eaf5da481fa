#include "Platform/GraphicsFilters/Pdf/Shadings.h"

namespace filters {
namespace {
constexpr int kSteps = 64;

// Each step lies on the one before, so that nothing shows between them.
class Steps {
public:
    Steps(fz_context* context, const fz_shade& shade, const fz_matrix& matrix, float opacity, Canvas& canvas)
        : context(context), shade(shade), matrix(matrix), opacity(opacity), canvas(canvas),
          area(canvas.VisibleArea()), start{shade.u.l_or_r.coords[0][0], shade.u.l_or_r.coords[0][1]},
          end{shade.u.l_or_r.coords[1][0], shade.u.l_or_r.coords[1][1]} {}

    void DrawLinear() {
        // The area, measured along the axis from 0 to 1 and across it.
        const Point axis = end - start, side{-axis.y, axis.x};
        const fz_matrix back = fz_invert_matrix(matrix);
        Box reach;
        for (const Point corner : Path::Of(area).contours[0].Flattened()) {
            const Point own = Mapped(corner.x, corner.y, back) - start;
            reach.Include(Point{own.Along(axis), own.Along(side)} * (1 / axis.Along(axis)));
        }
        if (!shade.u.l_or_r.extend[1]) reach.right = std::min(reach.right, 1.0);
        const auto at = [&](double along, double across) {
            return OnPage(start + axis * along + side * across);
        };
        for (int step = 0; step < kSteps; ++step) {
            const double from =
                step == 0 && shade.u.l_or_r.extend[0] ? std::min(reach.left, 0.0) : double(step) / kSteps;
            if (from >= reach.right) break;
            Fill(Path::Through({at(from, reach.top), at(reach.right, reach.top),
                                at(reach.right, reach.bottom), at(from, reach.bottom)},
                               true),
                 step);
        }
    }

    // From the larger circle to the smaller one.
    void DrawRadial() {
        const double radii[2] = {shade.u.l_or_r.coords[0][2], shade.u.l_or_r.coords[1][2]};
        const bool grows = radii[1] > radii[0];
        if (shade.u.l_or_r.extend[grows]) Fill(Path::Of(area), grows ? kSteps - 1 : 0);
        for (int i = 0; i < kSteps; ++i) {
            const int step = grows ? kSteps - 1 - i : i;
            const double t = double(step + grows) / kSteps, radius = radii[0] + (radii[1] - radii[0]) * t;
            const Point centre = OnPage(start + (end - start) * t);
            Fill(Path::Of(
                     Ellipse{centre, Point{matrix.a, matrix.b} * radius, Point{matrix.c, matrix.d} * radius}),
                 step);
        }
    }

private:
    Point OnPage(Point point) const { return Mapped(point.x, point.y, matrix); }

    void Fill(Path path, int step) {
        const StreamColour colour =
            ColourOf(context, shade.colorspace, shade.function[step * 255 / (kSteps - 1)], opacity);
        if (std::exchange(before, colour) != colour)
            canvas.Add(Canvas::Shape{std::move(path), {.fill = Paint{colour}}});
    }

    fz_context* const context;
    const fz_shade& shade;
    const fz_matrix matrix;
    const float opacity;
    Canvas& canvas;
    const Box area;
    const Point start, end;
    StreamColour before{};
};
} // namespace

void DrawShading(fz_context* context, const fz_shade& shade, const fz_matrix& matrix, float opacity,
                 Canvas& canvas) {
    Session& session = canvas.writer.session;
    if ((shade.type != FZ_LINEAR && shade.type != FZ_RADIAL) || !shade.use_function)
        return session.NoteLoss("mesh shadings are left out");
    const Box area = canvas.VisibleArea();
    if (area.IsEmpty()) return;
    session.NoteLoss("shadings are drawn in steps");
    Steps steps(context, shade, fz_concat(shade.matrix, matrix), opacity, canvas);
    canvas.Add(Canvas::Clip{Path::Of(area)});
    if (shade.type == FZ_LINEAR)
        steps.DrawLinear();
    else
        steps.DrawRadial();
    canvas.Add(Canvas::End());
}

} // namespace filters

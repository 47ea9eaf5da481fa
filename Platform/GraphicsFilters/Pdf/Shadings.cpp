// Straight and round shadings as gradients. Those of the host lie on a shape's bounds.
#include "Platform/GraphicsFilters/Pdf/Shadings.h"

namespace filters {
namespace {
constexpr double kUnseen = 0.01; // of a shading's length

class Shading {
public:
    Shading(fz_context* context, const fz_shade& shade, const fz_matrix& matrix, float opacity,
            Canvas& canvas)
        : context(context), shade(shade), matrix(fz_concat(shade.matrix, matrix)), opacity(opacity),
          canvas(canvas), area(canvas.FreshClip() ? canvas.FreshClip()->Bounds() : canvas.VisibleArea()) {}

    void DrawGround() {
        if (shade.use_background && !(Extends(0) && Extends(1)) && !area.IsEmpty())
            Fill(Path::Of(area), {ColourOf(context, shade.colorspace, shade.background)}, opacity);
    }

    bool Draw() {
        if (area.IsEmpty()) return true;
        if (!SampleOf(shade, 0) || matrix.a * matrix.d == matrix.b * matrix.c) return false;
        if (shade.type == FZ_LINEAR) return DrawLinear();
        return shade.type == FZ_RADIAL && DrawRadial();
    }

private:
    // Where the shading lies: from 0 to 1, and beyond where it extends.
    struct Axis {
        Point slope;
        double atOrigin;

        double At(Point point) const { return atOrigin + slope.Along(point); }
    };

    Point OwnPoint(int index) const {
        return {shade.u.l_or_r.coords[index][0], shade.u.l_or_r.coords[index][1]};
    }
    bool Extends(int end) const { return shade.u.l_or_r.extend[end]; }

    StreamColour ColourAt(double place) const {
        return ColourOf(context, shade.colorspace,
                        SampleOf(shade, int(std::lround(std::clamp(place, 0.0, 1.0) * 255))));
    }

    // As few stops as look the same. The host has them at whole percents.
    std::vector<Gradient::Stop> Stops(const std::function<double(double)>& placeAt) const {
        constexpr int kLast = 100, kUnseenLevels = 2;
        std::vector<StreamColour> colours;
        for (int percent = 0; percent <= kLast; ++percent)
            colours.push_back(ColourAt(placeAt(percent * 0.01)));
        const auto isStraight = [&](int from, int to) {
            for (int i = from + 1; i < to; ++i)
                for (size_t c = 0; c < std::size(colours[0].components); ++c) {
                    const int first = colours[size_t(from)].components[c],
                              last = colours[size_t(to)].components[c];
                    if (std::abs(first + (last - first) * (i - from) / (to - from) -
                                 colours[size_t(i)].components[c]) > kUnseenLevels)
                        return false;
                }
            return true;
        };
        std::vector<Gradient::Stop> stops{{0, colours[0]}};
        for (int from = 0; from < kLast;) {
            int to = from + 1;
            while (to < kLast && isStraight(from, to + 1)) ++to;
            stops.push_back({to * 0.01, colours[size_t(to)]});
            from = to;
        }
        return stops;
    }

    Paint PaintOf(Gradient gradient) const {
        const StreamColour middle = ColourAt(0.5);
        const bool isEven = std::ranges::all_of(gradient.stops, [&](const Gradient::Stop& stop) {
            return stop.colour == gradient.stops[0].colour;
        });
        if (isEven) return {gradient.stops[0].colour};
        return {middle, std::move(gradient)};
    }

    void Fill(Path path, Paint paint, float ownOpacity) {
        if (!path.contours.empty())
            canvas.Add(Canvas::Shape{std::move(path), {.fill = std::move(paint)}}, ownOpacity);
    }

    Gradient Linear(const Axis& axis, const Box& bounds) const {
        double first = INFINITY, last = -INFINITY;
        for (const Point corner : Path::Of(bounds).contours[0].Flattened()) {
            first = std::min(first, axis.At(corner));
            last = std::max(last, axis.At(corner));
        }
        Gradient gradient;
        gradient.degrees = std::round(std::atan2(axis.slope.x, axis.slope.y) / kTurn * 360);
        gradient.stops = Stops([=](double at) { return first + (last - first) * at; });
        return gradient;
    }

    // The part of the area where the shading's places lie within these.
    Path Band(const Axis& axis, double from, double to) const {
        std::vector<Point> corners = Path::Of(area).contours[0].Flattened();
        corners.pop_back();
        for (const auto& [limit, sign] : {std::pair(from, 1.0), std::pair(to, -1.0)}) {
            std::vector<Point> kept;
            for (size_t i = 0; i < corners.size(); ++i) {
                const Point corner = corners[i], next = corners[(i + 1) % corners.size()];
                const double here = (axis.At(corner) - limit) * sign, there = (axis.At(next) - limit) * sign;
                if (here >= 0) kept.push_back(corner);
                if ((here >= 0) != (there >= 0))
                    kept.push_back(corner + (next - corner) * (here / (here - there)));
            }
            corners = std::move(kept);
        }
        return corners.size() < 3 ? Path() : Path::Through(corners, true);
    }

    bool DrawLinear() {
        constexpr double kLongest = 4; // for stops at whole percents to be fine enough
        const Point start = OwnPoint(0), along = OwnPoint(1) - start;
        const double length = along.Along(along);
        if (length == 0) return true;
        const fz_matrix back = fz_invert_matrix(matrix);
        const Axis axis{Point{back.a * along.x + back.b * along.y, back.c * along.x + back.d * along.y} *
                            (1 / length),
                        (Point{back.e, back.f} - start).Along(along) / length};
        double first = INFINITY, last = -INFINITY;
        for (const Point corner : Path::Of(area).contours[0].Flattened()) {
            first = std::min(first, axis.At(corner));
            last = std::max(last, axis.At(corner));
        }
        const bool isWhole = (Extends(0) || first > -kUnseen) && (Extends(1) || last < 1 + kUnseen);
        if (isWhole && last - first < kLongest) {
            if (!canvas.FillFreshClip(PaintOf(Linear(axis, area)), opacity))
                Fill(Path::Of(area), PaintOf(Linear(axis, area)), opacity);
            return true;
        }
        // They lie on each other, so that nothing shows between them.
        canvas.Add(Canvas::Group{{opacity}});
        if (Extends(0)) Fill(Band(axis, first, 0.5), {ColourAt(0)}, 1);
        if (Extends(1)) Fill(Band(axis, 0.5, last), {ColourAt(1)}, 1);
        const Path band = Band(axis, 0, 1);
        Fill(band, PaintOf(Linear(axis, band.Bounds())), 1);
        canvas.Add(Canvas::End());
        return true;
    }

    // The host's rings are ellipses that shrink from the one round the bounds to a point. So a rectangle is
    // sought that holds the area, and whose rings are the shading's.
    bool DrawRadial() {
        constexpr double kLargest = 6; // of a shading's radii; beyond, there are too few rings
        const double radii[2] = {shade.u.l_or_r.coords[0][2], shade.u.l_or_r.coords[1][2]};
        const int outer = radii[1] > radii[0], inner = 1 - outer;
        const double radius = radii[outer], innerShare = radii[inner] / radius;
        const Point centre = Mapped(OwnPoint(outer).x, OwnPoint(outer).y, matrix),
                    focus = Mapped(OwnPoint(inner).x, OwnPoint(inner).y, matrix), shift = centre - focus;
        const Point half{std::hypot(matrix.a, matrix.c) * radius, std::hypot(matrix.b, matrix.d) * radius};
        const bool isUpright =
            std::abs(matrix.a * matrix.b + matrix.c * matrix.d) * radius * radius < kUnseen * half.x * half.y;
        const bool isRoundItsMiddle = shift.Length() < kUnseen * half.Length();
        if (!(radius > 0) || !isUpright || (innerShare > 0 && (!isRoundItsMiddle || !Extends(inner))))
            return false;

        const Box circle{centre.x - half.x, centre.y - half.y, centre.x + half.x, centre.y + half.y};
        const auto sizeFor = [&](const Box& held) { // in radii; infinite when there is none
            const double r2 = std::numbers::sqrt2;
            double size = 0;
            for (const auto& [needed, reach] : {std::pair(focus.x - held.left, half.x - r2 * shift.x),
                                                std::pair(held.right - focus.x, half.x + r2 * shift.x),
                                                std::pair(focus.y - held.top, half.y - r2 * shift.y),
                                                std::pair(held.bottom - focus.y, half.y + r2 * shift.y)})
                size = std::max(size, reach > 0 ? needed / reach : INFINITY);
            return size;
        };
        double size = sizeFor(area);
        const bool isGrounded = size > kLargest && Extends(outer);
        if (isGrounded) size = sizeFor(circle);
        const bool needsClip = !Extends(outer) && !circle.Holds(area.Widened(-kUnseen));
        if (!(size > 0 && size <= kLargest)) return false;

        const Point middle = focus + shift * (std::numbers::sqrt2 * size);
        const Box bounds{middle.x - half.x * size, middle.y - half.y * size, middle.x + half.x * size,
                         middle.y + half.y * size};
        Gradient gradient;
        gradient.kind = Gradient::kElliptical;
        gradient.centre = {(focus.x - bounds.left) / bounds.Width(),
                           (focus.y - bounds.top) / bounds.Height()};
        gradient.stops = Stops([&](double at) {
            const double share = (1 - at) * std::numbers::sqrt2 * size; // of the radius
            const double fromInner = (share - innerShare) / (1 - innerShare);
            return outer == 1 ? fromInner : 1 - fromInner;
        });
        const Paint paint = PaintOf(gradient);
        const bool isOneShape = bounds.Widened(kUnseen * half.Length()).Holds(area) &&
                                area.Widened(kUnseen * half.Length()).Holds(bounds);
        if (isOneShape && !needsClip && canvas.FillFreshClip(paint, opacity)) return true;
        canvas.Add(Canvas::Group{{opacity}});
        if (isGrounded) Fill(Path::Of(area), {ColourAt(outer)}, 1);
        if (needsClip) canvas.Add(Canvas::Clip{Path::Of(Ellipse{centre, {half.x, 0}, {0, half.y}})});
        Fill(Path::Of(bounds), paint, 1);
        if (needsClip) canvas.Add(Canvas::End());
        canvas.Add(Canvas::End());
        return true;
    }

    fz_context* const context;
    const fz_shade& shade;
    const fz_matrix matrix;
    const float opacity;
    Canvas& canvas;
    const Box area;
};
} // namespace

bool DrawShading(fz_context* context, const fz_shade& shade, const fz_matrix& matrix, float opacity,
                 Canvas& canvas) {
    const auto draw = [&] { return Shading(context, shade, matrix, opacity, canvas).Draw(); };
    Shading(context, shade, matrix, opacity, canvas).DrawGround();
    if (fz_is_infinite_rect(shade.bbox)) return draw();
    canvas.Add(Canvas::Clip{Mapped(shade.bbox, fz_concat(shade.matrix, matrix))});
    const bool isDrawn = draw();
    canvas.Add(Canvas::End());
    return isDrawn;
}

} // namespace filters

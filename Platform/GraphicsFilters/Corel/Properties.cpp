#include "Platform/GraphicsFilters/Corel/Properties.h"

namespace filters {
namespace {
std::vector<double> DashesOf(const Properties& style, double width) {
    constexpr int kMostDots = 8;
    const double unit = std::max(width, 1.0), gap = style.Length("draw:distance", unit);
    std::vector<double> dashes;
    for (const auto& [count, length] :
         {std::pair{"draw:dots1", "draw:dots1-length"}, {"draw:dots2", "draw:dots2-length"}})
        for (int i = 0; i < style.Number(count) && i < kMostDots; ++i)
            dashes.insert(dashes.end(), {style.Has(length) ? style.Length(length, unit) : unit, gap});
    return gap > 0 ? dashes : std::vector<double>();
}

Pen PenOf(const Properties& style) {
    Pen pen{style.Colour("svg:stroke-color"), style.Length("svg:stroke-width")};
    const std::string cap = style.Word("svg:stroke-linecap"), join = style.Word("svg:stroke-linejoin");
    pen.cap = cap == "round" ? Pen::kRound : cap == "square" ? Pen::kSquare : Pen::kButt;
    pen.join = join == "round" ? Pen::kRound : join == "bevel" ? Pen::kBevel : Pen::kMiter;
    if (style.Word("draw:stroke") == "dash") pen.dashes = DashesOf(style, pen.width);
    return pen;
}

Paint GradientOf(const Properties& style) {
    Gradient gradient;
    const std::string kind = style.Word("draw:style");
    if (kind == "radial" || kind == "ellipsoid") gradient.kind = Gradient::kElliptical;
    if (kind == "square" || kind == "rectangular") gradient.kind = Gradient::kRectangular;
    gradient.degrees = style.Number("draw:angle");
    gradient.centre = {style.Number("svg:cx", 0.5), style.Number("svg:cy", 0.5)};
    for (const char* list : {"svg:linearGradient", "svg:radialGradient"})
        for (const Properties& stop : style.Children(list))
            gradient.stops.push_back({stop.Number("svg:offset"), stop.Colour("svg:stop-color")});
    if (gradient.stops.size() < 2)
        gradient.stops = {{0, style.Colour("draw:start-color")}, {1, style.Colour("draw:end-color")}};
    return {gradient.stops.front().colour, gradient};
}

// By its end, radii and two choices, as SVG has it.
void AddArc(const Properties& arc, Point end, Path& path) {
    const double turn = arc.Number("librevenge:rotate") * kTurn / 360;
    const Point across{std::cos(turn), std::sin(turn)}, down{-across.y, across.x};
    const Point radii{std::abs(arc.Length("svg:rx")), std::abs(arc.Length("svg:ry"))};
    const Point start = path.End(), half = (end - start) * 0.5;
    if (radii.x == 0 || radii.y == 0 || half == Point()) return path.LineTo(end);
    // Where the ellipse is a circle of radius 1; radii that are too short grow.
    const Point chord{half.Along(across) / radii.x, half.Along(down) / radii.y};
    const double growth = std::max(chord.Length(), 1.0), length = chord.Length() / growth;
    const bool isClockwise = arc.Number("librevenge:sweep") != 0,
               isLarge = arc.Number("librevenge:large-arc") != 0;
    const double rise =
        std::sqrt(std::max(1 - length * length, 0.0)) / chord.Length() * (isClockwise != isLarge ? 1 : -1);
    Ellipse ellipse{{}, across * (radii.x * growth), down * (radii.y * growth)};
    ellipse.centre = start + half + ellipse.first * (-chord.y * rise) + ellipse.second * (chord.x * rise);
    const double from = ellipse.AngleOf(start - ellipse.centre);
    double sweep = ellipse.AngleOf(end - ellipse.centre) - from;
    if ((sweep > 0) != isClockwise) sweep += isClockwise ? kTurn : -kTurn;
    path.ArcTo(ellipse, from, sweep);
}
} // namespace

double Properties::Number(const char* name, double otherwise) const {
    const double value = Has(name) ? list[name]->getDouble() : otherwise;
    return std::isfinite(value) ? value : otherwise;
}

double Properties::Length(const char* name, double whole) const {
    const librevenge::RVNGUnit unit = Has(name) ? list[name]->getUnit() : librevenge::RVNG_INCH;
    return Number(name) * (unit == librevenge::RVNG_POINT     ? 1
                           : unit == librevenge::RVNG_TWIP    ? 0.05
                           : unit == librevenge::RVNG_PERCENT ? whole
                                                              : 72);
}

Box Properties::Frame() const {
    Box frame;
    frame.Include(At("svg:x", "svg:y"));
    frame.Include(At("svg:x", "svg:y") + At("svg:width", "svg:height"));
    return frame;
}

StreamColour Properties::Colour(const char* name) const {
    const std::string word = Word(name);
    const unsigned long value = word.starts_with('#') ? std::strtoul(word.c_str() + 1, nullptr, 16) : 0;
    return {kColourRgb, {}, {uint8_t(value >> 16), uint8_t(value >> 8), uint8_t(value), 0}};
}

std::vector<Properties> Properties::Children(const char* name) const {
    std::vector<Properties> children;
    if (const librevenge::RVNGPropertyListVector* all = list.child(name))
        for (unsigned long i = 0; i < all->count(); ++i) children.emplace_back((*all)[i]);
    return children;
}

Style StyleOf(const Properties& style, Session& session) {
    Style made;
    const std::string fill = style.Word("draw:fill"), stroke = style.Word("draw:stroke");
    if (fill == "solid") made.fill = {style.Colour("draw:fill-color")};
    if (fill == "gradient") made.fill = GradientOf(style);
    if (fill == "bitmap") session.NoteLoss("fills of pictures and patterns are left out");
    if (stroke != "none" && style.Number("svg:stroke-opacity", 1) > 0) made.pen = PenOf(style);
    if (style.Has("draw:marker-start-path") || style.Has("draw:marker-end-path"))
        session.NoteLoss("arrowheads are left out");
    made.fillsAllItWindsRound = style.Word("svg:fill-rule") == "nonzero";
    return made;
}

Path PathOf(const Properties& shape) {
    Path path;
    for (const Properties& step : shape.Children("svg:d")) {
        const std::string action = step.Word("librevenge:path-action");
        const Point start = path.End(), end = step.At("svg:x", "svg:y"),
                    control = step.At("svg:x1", "svg:y1");
        if (action == "M") path.MoveTo(end);
        if (action == "L") path.LineTo(end);
        if (action == "C") path.CurveTo(control, step.At("svg:x2", "svg:y2"), end);
        if (action == "Q")
            path.CurveTo(start + (control - start) * (2.0 / 3), end + (control - end) * (2.0 / 3), end);
        if (action == "A") AddArc(step, end, path);
        if (action == "Z") path.Close();
    }
    return path;
}

} // namespace filters

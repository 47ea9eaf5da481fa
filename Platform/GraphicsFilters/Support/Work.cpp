// What the host's work for an object costs, by measurement.
#include "Platform/GraphicsFilters/Support/Writer.h"

namespace filters {
namespace {
// For a square point that is covered. What is transparent is drawn by itself first.
constexpr double kForPlain = 1.0 / 8, kForGradient = 3, kForTransparent = 5;

double AreaOf(const Box& box) {
    return box.IsEmpty() ? 0 : box.Width() * box.Height();
}
} // namespace

void Writer::SpendFor(const Extent& extent, const Style& style) {
    const Box seen = VisibleArea().Within(extent.bounds);
    double work = AreaOf(seen) * (style.fill && style.fill->gradient ? kForGradient : kForPlain);
    work += extent.outline ? WorkForOutline(*extent.outline, style.pen.has_value()) : kWorkForObject;
    for (Bracket& bracket : brackets) {
        if (bracket.transparency.IsNone() || seen.IsEmpty()) continue;
        const double before = AreaOf(bracket.drawn);
        bracket.drawn.Include({seen.left, seen.top});
        bracket.drawn.Include({seen.right, seen.bottom});
        work += kForTransparent * (AreaOf(bracket.drawn) - before);
    }
    session.Spend(work);
}

// By its length. Curves take their time wherever they lie, lines only where they can be seen.
double Writer::WorkForOutline(const Path& outline, bool hasPen) const {
    constexpr double kForPoint = 30, kForPointOfPennedCurve = 300;
    const double forPointOfCurve = hasPen ? kForPointOfPennedCurve : kForPoint;
    const auto onPage = [this](Point p) {
        return Point{std::clamp(p.x, 0.0, pageWidth), std::clamp(p.y, 0.0, pageHeight)};
    };
    const double longest = Point{pageWidth, pageHeight}.Length();
    double work = kWorkForObject * double(outline.contours.size());
    for (const Contour& contour : outline.contours)
        for (size_t i = 1; i < contour.points.size(); ++i) {
            const Point from = contour.points[i - 1], to = contour.points[i];
            work += contour.isCurved ? forPointOfCurve * std::min((to - from).Length(), longest)
                                     : kForPoint * (onPage(to) - onPage(from)).Length();
        }
    return work;
}

double Writer::WorkForLetters(const Text& text) {
    constexpr double kForText = 10'000, kForPointOfLetter = 64;
    double work = kForText;
    for (const TextSpan& span : text.spans)
        work += kForPointOfLetter * span.size * double(span.characters.size());
    return work;
}

} // namespace filters

#include "TOOLPROJ/Gradient/Drawing/BandPainter.h"

#include "TOOLPROJ/Gradient/Drawing/Layout.h"
#include "TOOLPROJ/kits/owners/Scopes.h"

#include <cstring>

namespace {

void UseTint(const ZVGradientColor& stop, double tint) {
    ColorSpec color = stop.color;
    color.tint = uint16_t(tint);
    UseColor(color, stop.name);
}

// So much of a stop's ink, or of its process inks.
void UsePart(const ZVGradientColor& stop, double part) {
    if (IsSpot(stop)) return UseTint(stop, stop.color.tint * part);
    CMYKColor inks;
    host->ColorToCMYK(&stop.color, &inks);
    for (uint16_t* ink : {&inks.cyan, &inks.magenta, &inks.yellow, &inks.black}) *ink = uint16_t(*ink * part);
    ColorSpec color;
    host->MakeCMYKColor(inks, &color);
    UseColor(color, nullptr);
}

} // namespace

void UseColor(const ColorSpec& color, const char* inkName) {
    ColorSpec opaque = color; // what shows through is the business of a mask
    opaque.flags &= ~kColorTransparent;
    View().SetViewFill(kFillColor, &opaque, sizeof opaque, inkName);
    View().SetViewPen(kFillColor, &opaque, sizeof opaque, inkName);
}

void BandPainter::Paint(int32_t band, const std::function<void()>& fill) const {
    band = std::clamp(band, 0, Count() - 1);
    const ColorSpec& blended = ramp[size_t(band)].color;
    const std::span stops = gradient.Stops();
    size_t next = std::min<size_t>(1, stops.size() - 1);
    while (next + 1 < stops.size() && stops[next].position <= band * kLastPosition / Count()) ++next;
    const ZVGradientColor &from = stops[next ? next - 1 : 0], &to = stops[next];
    uint32_t& output = ViewState().outputFlags;
    const bool hasSpotPlates = output & kSeparations && !(output & kSpotsAsProcess);
    if (!hasSpotPlates || (!IsSpot(from) && !IsSpot(to))) {
        UseColor(blended, nullptr);
        return fill();
    }

    const int32_t start = Count() * from.position / kLastPosition,
                  end = Count() * to.position / kLastPosition;
    const double part = std::clamp(double(band - start) / (end - start + 1), 0.0, 1.0);
    if (IsSpot(from) && IsSpot(to) && std::strcmp(from.name, to.name) == 0) {
        UseTint(from, from.color.tint + part * (to.color.tint - from.color.tint));
        return fill();
    }
    // One ink fades out, and the other is printed over it as it comes in.
    UsePart(from, 1 - part);
    fill();
    const ReplacedValue overprinting(output, output | kOverprint);
    UsePart(to, part);
    fill();
}

void BandPainter::PaintBand(int32_t band, const Box& rectangle) const {
    const FixedRect rect = ToFixed(rectangle);
    Paint(band, [&] { View().DrawViewRect(kDrawFill, &rect); });
}

void BandPainter::PaintOvalBand(int32_t band, const Box& bounds) const {
    const FixedRect rect = ToFixed(bounds);
    Paint(band, [&] { View().DrawViewOval(kDrawFill, &rect); });
}

void BandPainter::PaintBand(int32_t band, const Contour& polygon) const {
    std::vector<ZVFixedPoint> points;
    for (const Point point : polygon) points.push_back(ToFixed(point));
    Paint(band, [&] { View().DrawViewPolygon(kDrawFill, points.data(), int16_t(points.size())); });
}

void BandPainter::PaintBand(int32_t band, const std::vector<Contour>& outline) const {
    std::vector<ZVFixedPoint> points;
    std::vector<int32_t> counts;
    for (const Contour& contour : outline) {
        counts.push_back(int32_t(contour.size()));
        for (const Point point : contour) points.push_back(ToFixed(point));
    }
    Paint(band, [&] {
        View().DrawViewPolyPolygon(kDrawFill, points.data(), counts.data(), int16_t(counts.size()));
    });
}

void ReportInks(const Gradient& gradient, Point place) {
    const FixedRect speck = ToFixed(Box{place, place + Point{1, 1}});
    CMYKColor used{};
    for (const ZVGradientColor& stop : gradient.Stops()) {
        if (IsSpot(stop)) {
            UseColor(stop.color, stop.name);
            View().DrawViewRect(kDrawFill, &speck);
            continue;
        }
        CMYKColor inks{0xffff, 0xffff, 0xffff, 0xffff}; // the way round the colour circle may need any
        if (!gradient.Has(kGradientHueBlend)) host->ColorToCMYK(&stop.color, &inks);
        used.cyan |= inks.cyan;
        used.magenta |= inks.magenta;
        used.yellow |= inks.yellow;
        used.black |= inks.black;
    }
    if (!(used.cyan | used.magenta | used.yellow | used.black)) return;
    ColorSpec color;
    host->MakeCMYKColor(used, &color);
    UseColor(color, nullptr);
    View().DrawViewRect(kDrawFill, &speck);
}

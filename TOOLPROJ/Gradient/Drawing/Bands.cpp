#include "TOOLPROJ/Gradient/Drawing/Bands.h"

#include "TOOLPROJ/Gradient/Drawing/BandPainter.h"
#include "TOOLPROJ/Gradient/Drawing/Outlines.h"
#include "TOOLPROJ/Gradient/Drawing/Pixels.h"
#include "TOOLPROJ/Gradient/Ramps/Coverage.h"
#include "TOOLPROJ/kits/owners/Owned.h"
#include "TOOLPROJ/kits/owners/Scopes.h"

namespace {

// Strips and sectors reach on under the next one, since smooth edges that only meet leave a seam. Strips also
// reach over a whole pixel of a screen, or the first colour would show through many thin ones.
constexpr double kBandWidth = 2, kPointsUnderNext = 1;

void DrawStrips(const BandPainter& painter, const GradientPoints& axis, const Box& area) {
    const Point along = axis.second - axis.first;
    if (along == Point{}) return;
    const Transform fromAxis{along, {-along.y, along.x}, axis.first};
    const Box covered = fromAxis.Inverse()(area); // in lengths of the axis, along it and across it
    const int32_t count = painter.Count();
    const double width = std::max(kBandWidth / count, 1.0 / count + kPointsUnderNext / Length(along));
    for (int32_t i = 1; i < count && !host->IsDrawInterrupted(); ++i) {
        Box strip = covered;
        strip.topLeft.x = std::max(covered.topLeft.x, double(i) / count);
        if (i < count - 1) strip.bottomRight.x = std::min(covered.bottomRight.x, double(i) / count + width);
        if (strip.Size().x <= 0) continue;
        Contour corners = strip.Corners();
        for (Point& corner : corners) corner = fromAxis(corner);
        if (along.x == 0 || along.y == 0)
            painter.PaintBand(i, fromAxis(strip));
        else
            painter.PaintBand(i, corners);
    }
}

// The point of the square round (0, 0) that lies a number of half sides clockwise from the left.
Point OnSquare(double halfSides) {
    const double way = std::fmod(halfSides + 1, 8); // from the bottom left corner
    const double along = std::fmod(way, 2) - 1;
    const Point onSide[] = {{-1, -along}, {along, -1}, {1, along}, {-along, 1}};
    return onSide[int(way / 2)];
}

void DrawSectors(const BandPainter& painter, const GradientPoints& points, const Box& area, uint32_t flags) {
    const Point centre = points.first, before = centre - area.topLeft, behind = area.bottomRight - centre;
    const double reach = std::max({before.x, before.y, behind.x, behind.y});
    const int32_t steps = 2 * painter.Count();
    const double start = 8.0 * SweepStart(points) / kSweepTurn, step = 8.0 / steps;
    for (int32_t k = 0; k < steps && !host->IsDrawInterrupted(); ++k) {
        const double from = start + k * step, to = start + std::min<double>(k + kBandWidth, steps) * step;
        Contour sector{centre, centre + OnSquare(from) * reach};
        const double corner = 2 * std::floor((from + 1) / 2) + 1;
        if (corner < to) sector.push_back(centre + OnSquare(corner) * reach);
        sector.insert(sector.end(), {centre + OnSquare(to) * reach, centre});
        painter.PaintBand(SweepColor(k, painter.Count(), flags), sector);
    }
}

void DrawRings(const BandPainter& painter, int32_t kind, const Box& box, const FillLayout& layout) {
    const Box outer = layout.bounds.Scaled(kind == kGradientElliptical ? std::numbers::sqrt2 : 1);
    std::vector<Contour> outline;
    if (kind == kGradientShape) outline = FlattenObjectOutline(layout.object, outer, layout.Scale());
    for (int32_t i = 0; i < painter.Count() && !host->IsDrawInterrupted(); ++i) {
        const double part = double(i) / painter.Count();
        const Box ring{Between(outer.topLeft, box.topLeft, part),
                       Between(outer.bottomRight, box.bottomRight, part)};
        if (kind == kGradientRectangular) {
            painter.PaintBand(i, ring);
        } else if (kind == kGradientElliptical) {
            painter.PaintOvalBand(i, ring);
        } else {
            std::vector<Contour> copy = outline;
            for (Contour& contour : copy)
                for (Point& point : contour) point = ring.At(outer.FractionOf(point));
            painter.PaintBand(i, copy);
        }
    }
}

// Into a map whose pixels stand for those of a rectangle of the device.
Status DrawBandsInto(const PSPixelMap& map, const PixelRect& pixels, const Gradient& gradient,
                     FillLayout layout, int32_t count) {
    Owned<OffscreenRef, &HostProcs::DisposeOffscreen> offscreen;
    if (const Status status = host->NewOffscreenForPixels(&map, offscreen.Receive())) return status;
    const OnExit shown([] { host->EndOffscreenDrawing(0); });
    if (const Status status = host->BeginOffscreenDrawing()) return status;
    ViewSettings settings = ViewState();
    if (!host->LockOffscreen(offscreen.Get())) return kOutOfMemory;
    const OnExit unlock([&] { host->UnlockOffscreen(offscreen.Get()); });
    const Point shift{Ratio(pixels.left, FromFixed(settings.scaleH)),
                      Ratio(pixels.top, FromFixed(settings.scaleV))};
    settings.origin = ToFixed(FromFixed(settings.origin) + shift);
    View().RestoreViewDrawing(&settings);
    layout.area = layout.area.Grown(Ratio(2, layout.Scale())); // for the pixels that its edges only touch
    DrawBands(gradient, layout, count);
    return kNoError;
}

} // namespace

void DrawBands(const Gradient& gradient, const FillLayout& layout, int32_t count) {
    const BandPainter painter(gradient, count);
    const GradientPoints points = PlacePoints(gradient, layout.bounds);
    painter.PaintBand(0, layout.area);
    if (gradient->kind == kGradientDirectional)
        DrawStrips(painter, points, layout.area);
    else if (gradient->kind == kGradientRadial)
        DrawSectors(painter, points, layout.area, gradient->flags);
    else
        DrawRings(painter, gradient->kind, {points.first, points.second}, layout);
}

Status DrawMaskedBands(const Gradient& gradient, const FillLayout& layout, int32_t count) {
    const PixelRect pixels = PixelsOf(layout);
    const int32_t width = pixels.right - pixels.left, height = pixels.bottom - pixels.top;
    if (width <= 0 || height <= 0) return kNoError;

    const bool isMasked = HasTransparentStops(gradient);
    ByteMap coverage(isMasked ? width : 0, height);
    const PSPixelMap mask = coverage.View(kGrayMode);
    if (isMasked)
        if (const Status status =
                DrawBandsInto(mask, pixels, MakeMaskGradient(gradient, true, false), layout, count))
            return status;

    const ImageMode mode = gradient.Has(kGradientTransparency) ? kGrayMode : kRgbMode;
    const int32_t depth = host->GetModeChannelCount(mode);
    ByteMap colors(width * depth, height);
    const PSPixelMap image{1, {0, 0, height, width}, mode, colors.width, depth, 1, colors.bytes.data()};
    if (const Status status = DrawBandsInto(image, pixels, gradient, layout, count)) return status;
    if (!host->IsDrawInterrupted())
        View().DrawViewImage(&image, &image.bounds, pixels.top, pixels.left, nullptr,
                             isMasked ? &mask : nullptr, 1);
    return kNoError;
}

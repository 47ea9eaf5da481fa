#include "TOOLPROJ/Gradient/Drawing/Indexes.h"

#include "TOOLPROJ/Gradient/Drawing/Outlines.h"
#include "TOOLPROJ/Gradient/Ramps/ColorRamp.h"

namespace {

constexpr int32_t kLastIndex = kFullRamp - 1;
constexpr int32_t kRingsBetweenChecks = 20;

// Far outside of any device; shapes that reach further are cut off here, so that walking them ends.
constexpr double kFurthestPixel = 1 << 18;

int32_t Truncated(double pixels) {
    return int32_t(std::clamp(pixels, -kFurthestPixel, kFurthestPixel));
}
POINT NearestPixel(Point point) {
    return {Truncated(std::round(point.x)), Truncated(std::round(point.y))};
}

// `indexAt` takes a pixel's x and y on the device.
template <class IndexAt> void FillPixels(ByteMap& map, const PixelRect& pixels, IndexAt indexAt) {
    const int32_t width = map.width, left = pixels.left;
    for (int32_t y = 0; y < map.height; ++y) {
        uint8_t* const row = map.Row(y);
        const double deviceY = pixels.top + y;
        for (int32_t x = 0; x < width; ++x) row[x] = uint8_t(indexAt(double(left + x), deviceY));
    }
}

void FillDirectional(ByteMap& map, const PixelRect& pixels, const GradientPoints& axis,
                     const Transform& back) {
    const Point along = axis.second - axis.first;
    const Point rate = along * Ratio(kFullRamp, Dot(along, along));
    const double perColumn = Dot(back.right, rate), perRow = Dot(back.down, rate);
    const double atOrigin = Dot(back(Point{0.5, 0.5}) - axis.first, rate);
    FillPixels(map, pixels, [=](double x, double y) {
        return int32_t(std::min(std::max(atOrigin + perRow * y + perColumn * x, 0.0), double(kLastIndex)));
    });
}

// Along the sides of a square round the centre, clockwise from the left: 0 to kSweepTurn - 1.
int32_t PseudoAngle(Point offset) {
    constexpr int32_t kEighth = kSweepTurn / 8;
    const double across = std::abs(offset.x), up = std::abs(offset.y);
    if (up == 0) return offset.x < 0 ? 0 : 4 * kEighth;
    const int32_t angle = across < up    ? 2 * kEighth + int32_t(kEighth * offset.x / up)
                          : offset.x > 0 ? 4 * kEighth - int32_t(kEighth * up / across)
                                         : int32_t(kEighth * up / across);
    return offset.y < 0 ? angle : kSweepTurn - 1 - angle;
}

// From a pixel to its offset from the centre's pixel, in the directions of the object.
Transform OffsetsFrom(Point centre, const FillLayout& layout) {
    const Point middle = layout.toDevice(centre);
    const Transform shift{{1, 0}, {0, 1}, {-std::floor(middle.x), -std::floor(middle.y)}};
    const Transform back = layout.toDevice.Inverse();
    const double size = Length(back.right);
    const auto unit = [&](Point step) { return Point{Ratio(step.x, size), Ratio(step.y, size)}; };
    return shift.Then({unit(back.right), unit(back.down), {}});
}

void FillRadial(ByteMap& map, const PixelRect& pixels, const GradientPoints& points, const FillLayout& layout,
                uint32_t flags) {
    uint8_t table[kSweepTurn];
    const int32_t start = SweepStart(points);
    for (int32_t i = 0; i < kSweepTurn; ++i)
        table[(start + i) % kSweepTurn] =
            uint8_t(SweepColor(i * 2 * kFullRamp / kSweepTurn, kFullRamp, flags));
    const Transform offsets = OffsetsFrom(points.first, layout);
    FillPixels(map, pixels, [&, offsets](double x, double y) {
        return table[PseudoAngle(offsets(Point{x, y}))];
    });
}

void FillSpiral(ByteMap& map, const PixelRect& pixels, const GradientPoints& points, const FillLayout& layout,
                uint32_t flags) {
    constexpr int32_t kHalfTurn = kSweepTurn / 2;
    constexpr double kWindings = 1440.0 * kHalfTurn / 360;
    const bool isFull = flags & kGradientFullSweep, isReversed = isFull && flags & kGradientReverseSweep;
    const auto direction = int32_t(-AngleOf(points.second - points.first) * kHalfTurn / kPi);
    const int32_t start = isFull ? direction / 2 : direction - kHalfTurn;
    const Point halfAxes = layout.bounds.Size() * (layout.Scale() / 2);
    const Transform offsets = OffsetsFrom(points.first, layout);
    FillPixels(map, pixels, [&](double x, double y) {
        const Point offset = offsets(Point{x, y});
        const Point part{Ratio(offset.x, halfAxes.x), Ratio(offset.y, halfAxes.y)};
        const auto radial = int32_t(std::max((1 - Dot(part, part)) * kWindings, -1e9));
        const auto index = uint8_t((PseudoAngle(offset) / (isFull ? 2 : 1) + radial + start) >> 2);
        return isReversed ? kLastIndex - index : index;
    });
}

// Rectangles or ellipses from the bounds to a box of fractions.
void FillRings(MapPainter& painter, const PixelRect& pixels, const Box& onDevice, const Box& box,
               bool isRound) {
    const POINT corner = NearestPixel(onDevice.topLeft), end = NearestPixel(onDevice.bottomRight);
    const int32_t width = end.x - corner.x, height = end.y - corner.y;
    const int32_t top = Truncated(box.topLeft.y * height), left = Truncated(box.topLeft.x * width);
    const int32_t below = height - Truncated(box.bottomRight.y * height);
    const int32_t beside = width - Truncated(box.bottomRight.x * width);
    const auto fill = isRound ? &MapPainter::FillEllipse : &MapPainter::FillBox;
    painter.SetRasterOrigin(corner.x - pixels.left, corner.y - pixels.top);
    for (int32_t i = 0; i < kLastIndex; ++i) {
        if (i % kRingsBetweenChecks == 0 && host->IsDrawInterrupted()) return;
        (painter.*fill)(i * top / kFullRamp, i * left / kFullRamp, height - i * below / kFullRamp,
                        width - i * beside / kFullRamp, uint8_t(i));
    }
}

// The outline, shrinking as the bounds would to a box of fractions.
void FillShapes(MapPainter& painter, const PixelRect& pixels, const FillLayout& layout,
                const std::vector<Contour>& outline, const Box& box) {
    std::vector<PixelContour> outer, inner;
    for (const Contour& contour : outline) {
        outer.emplace_back();
        inner.emplace_back();
        for (const Point point : contour) {
            outer.back().push_back(NearestPixel(layout.toDevice(point)));
            const Point shrunk = layout.bounds.At(box.At(layout.bounds.FractionOf(point)));
            inner.back().push_back(NearestPixel(layout.toDevice(shrunk)));
        }
    }
    painter.SetRasterOrigin(-pixels.left, -pixels.top);
    std::vector<PixelContour> between = outer;
    for (int32_t i = 0; i <= kLastIndex && !host->IsDrawInterrupted(); ++i) {
        for (size_t c = 0; c < outer.size(); ++c)
            for (size_t k = 0; k < outer[c].size(); ++k) {
                const POINT from = outer[c][k], to = inner[c][k];
                between[c][k] = {from.x + (to.x - from.x) * i / kFullRamp,
                                 from.y + (to.y - from.y) * i / kFullRamp};
            }
        painter.FillPolygon(i == kLastIndex ? inner : between, uint8_t(i));
    }
}

void FillBoxKind(ByteMap& map, const PixelRect& pixels, const Gradient& gradient, const FillLayout& layout) {
    const bool isRound = gradient->kind == kGradientElliptical;
    const Box& bounds = layout.bounds;
    // The ellipses lie round their rectangles, and the innermost is to lie within the box.
    const Box box = Box::Around(FromFixed(gradient->first), FromFixed(gradient->second))
                        .Scaled(isRound ? 1 / std::numbers::sqrt2 : 1);
    MapPainter painter(map);
    if (gradient->kind == kGradientShape)
        FillShapes(painter, pixels, layout, FlattenObjectOutline(layout.object, bounds, layout.Scale()), box);
    else if (layout.IsUpright())
        FillRings(painter, pixels, layout.toDevice(bounds), box, isRound);
    else if (isRound)
        FillShapes(painter, pixels, layout,
                   {FlattenEllipse(bounds.Scaled(std::numbers::sqrt2), layout.Scale())}, box);
    else
        FillShapes(painter, pixels, layout, {bounds.Corners()}, box);
}

} // namespace

ByteMap BuildIndexMap(const Gradient& gradient, const FillLayout& layout, const PixelRect& pixels) {
    ByteMap map(pixels.right - pixels.left, pixels.bottom - pixels.top);
    const GradientPoints points = PlacePoints(gradient, layout.bounds);
    if (gradient->kind == kGradientDirectional)
        FillDirectional(map, pixels, points, layout.toDevice.Inverse());
    if (gradient->kind == kGradientRadial) FillRadial(map, pixels, points, layout, gradient->flags);
    if (gradient->kind == kGradientSpiral) FillSpiral(map, pixels, points, layout, gradient->flags);
    if (IsBoxKind(gradient->kind)) FillBoxKind(map, pixels, gradient, layout);
    return map;
}

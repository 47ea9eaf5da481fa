#include "TOOLPROJ/brushwork/Select/MarqueeShapes.h"

#include <cmath>

namespace {
PixelRect Between(POINT a, POINT b) {
    return {std::min<int32_t>(a.y, b.y), std::min<int32_t>(a.x, b.x), std::max<int32_t>(a.y, b.y),
            std::max<int32_t>(a.x, b.x)};
}

// A rectangle that is too high or too wide for the image spans it.
PixelRect FixedAt(const Marquee& marquee, POINT corner) {
    PixelRect rect = Between(corner, {corner.x + marquee.fixedWidth, corner.y + marquee.fixedHeight});
    const PixelRect& image = marquee.image;
    if (marquee.shape != MarqueeShape::kRectangle) return rect;
    if (Height(rect) > Height(image)) return {image.top, rect.left, image.bottom, rect.right};
    if (Width(rect) > Width(image)) return {rect.top, image.left, rect.bottom, image.right};
    return rect;
}

PixelRect Unclipped(const Marquee& marquee, POINT pointer, int16_t keys) {
    const PixelRect& image = marquee.image;
    const POINT anchor = marquee.anchor;
    if (marquee.shape == MarqueeShape::kRow) return {pointer.y, image.left, pointer.y + 1, image.right};
    if (marquee.shape == MarqueeShape::kColumn) return {image.top, pointer.x, image.bottom, pointer.x + 1};
    if (marquee.fixedWidth) return FixedAt(marquee, pointer);

    int32_t across = pointer.x - anchor.x, down = pointer.y - anchor.y;
    const bool isCentred = keys & kControlKey;
    if (keys & kConstrainKey) {
        int32_t side = std::max(std::abs(across), std::abs(down));
        if (!isCentred)
            side = std::min<int32_t>({side, across < 0 ? anchor.x : image.right - anchor.x,
                                      down < 0 ? anchor.y : image.bottom - anchor.y});
        across = across < 0 ? -side : side;
        down = down < 0 ? -side : side;
    }
    return Between(isCentred ? POINT{anchor.x - across, anchor.y - down} : anchor,
                   {anchor.x + across, anchor.y + down});
}
} // namespace

PixelRect Marquee::DraggedTo(POINT pointer, int16_t keys) const {
    return Intersection(Unclipped(*this, pointer, keys), image);
}

PixelRect Marquee::Clicked(bool centresFixedSize) const {
    if (!fixedWidth || !centresFixedSize) return DraggedTo(anchor, 0);
    const int32_t across = fixedWidth / 2, down = fixedHeight / 2;
    return Intersection(Between({anchor.x - across, anchor.y - down}, {anchor.x + across, anchor.y + down}),
                        image);
}

void RenderSoftOval(const PixelRect& oval, const PixelRect& part, OutRows mask) {
    constexpr double kHardness = 0.95;
    const double steepness = std::pow(10, 1.35 * kHardness + std::pow(1.2 * kHardness, 7));
    const double core = 2 * kHardness - std::pow(kHardness, 1.56); // of the radius
    const double stretch = double(Width(oval)) / Height(oval), radius = Width(oval) / 2.0;
    const int32_t middleRow = oval.top + Height(oval) / 2, middleColumn = oval.left + Width(oval) / 2;
    for (int32_t row = part.top; row < part.bottom; ++row) {
        uint8_t* out = mask.At(row - part.top, 0).data;
        const double down = stretch * (row - middleRow);
        for (int32_t column = part.left; column < part.right; ++column) {
            const double across = column - middleColumn;
            const double beyond = std::sqrt(across * across + down * down) / radius - core;
            *out++ = beyond <= 0 ? kFull : uint8_t(255 * std::exp(-2.25 * steepness * beyond * beyond));
        }
    }
}

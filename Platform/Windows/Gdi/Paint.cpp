#include "Platform/Windows/Gdi/Paint.h"
#include "Platform/Windows/Gdi/Scan.h"
#include "Platform/Windows/Gdi/Smooth.h"
#include <algorithm>

namespace gdi {

RasterOperation RasterOperation::OfPen(int rop2) {
    int code = 0;
    for (int i = 0; i < 8; i++) {
        const int penAndDestination = (i >> 2) * 2 + (i & 1);
        code |= ((rop2 - 1) >> penAndDestination & 1) << i;
    }
    return RasterOperation(uint8_t(code));
}

// ---- Ink

// Eight rows each, 1 where the lines are.
static const uint8_t kHatches[][8] = {
    {0, 0, 0, 0, 0xFF, 0, 0, 0},                      // HS_HORIZONTAL
    {0x08, 0x08, 0x08, 0x08, 0x08, 0x08, 0x08, 0x08}, // HS_VERTICAL
    {0x80, 0x40, 0x20, 0x10, 0x08, 0x04, 0x02, 0x01}, // HS_FDIAGONAL
    {0x01, 0x02, 0x04, 0x08, 0x10, 0x20, 0x40, 0x80}, // HS_BDIAGONAL
    {0x08, 0x08, 0x08, 0x08, 0xFF, 0x08, 0x08, 0x08}, // HS_CROSS
    {0x81, 0x42, 0x24, 0x18, 0x18, 0x24, 0x42, 0x81}, // HS_DIAGCROSS
};

static const Pixels* HatchPixels(uintptr_t hatch) {
    static const std::vector<Pixels> all = [] {
        std::vector<Pixels> made;
        for (const auto& rows : kHatches) {
            made.push_back({const_cast<uint8_t*>(rows), 1, 8, 8, 1, {}, {}});
        }
        return made;
    }();
    return &all[hatch < all.size() ? hatch : 0];
}

Ink::Ink(const DeviceContext& dc, const Brush& brush) : target(dc.Target()), origin(dc.origin) {
    if (!target) return;
    const auto valueOf = [&](COLORREF color) { return target->ValueOf(dc.Resolve(color)); };
    switch (brush.log.lbStyle) {
    case BS_NULL:
        none = true;
        break;
    case BS_SOLID:
        value = valueOf(brush.log.lbColor);
        break;
    case BS_HATCHED:
        pattern = HatchPixels(brush.log.lbHatch);
        twoColors = true;
        twoValues[0] = valueOf(dc.now.backColor);
        twoValues[1] = valueOf(brush.log.lbColor);
        seeThrough = dc.now.backMode == TRANSPARENT;
        break;
    default:
        pattern = &brush.pattern->pixels;
        break;
    }
}

void Ink::ReadRow(int patternY) {
    rowRead = patternY;
    row.resize(size_t(pattern->width));
    pattern->Read(0, patternY, pattern->width, row.data());
    if (twoColors) {
        for (uint32_t& pixel : row) pixel = twoValues[pixel];
    } else if (!pattern->IsLike(*target)) {
        for (uint32_t& pixel : row) pixel = target->ValueOf(pattern->RgbAt(pixel));
    }
}

static int Wrapped(int value, int size) {
    return (value % size + size) % size;
}

const uint32_t* Ink::Values(int x, int y, int count) {
    values.resize(size_t(count));
    if (!pattern) {
        std::fill(values.begin(), values.end(), value);
        return values.data();
    }
    const int patternY = Wrapped(y - origin.y, pattern->height);
    if (patternY != rowRead) ReadRow(patternY);
    size_t at = size_t(Wrapped(x - origin.x, pattern->width));
    for (uint32_t& pixel : values) {
        pixel = row[at];
        if (++at == row.size()) at = 0;
    }
    if (seeThrough) {
        painted.resize(values.size());
        for (int i = 0; i < count; i++) {
            const int column = Wrapped(x + i - origin.x, 8);
            painted[size_t(i)] = pattern->Row(patternY)[0] >> (7 - column) & 1;
        }
    }
    return values.data();
}

// ---- Painter

Painter::Painter(DeviceContext& dc, const Brush& brush, int rop2)
    : target(dc.Target()), clip(dc.VisibleClip()), origin(dc.origin), ink(dc, brush),
      operation(RasterOperation::OfPen(rop2)) {
    if (!target) return;
    flip = operation(ink.Value(), 0, 0, target->opaque);
    keep = operation(ink.Value(), 0, ~0u, target->opaque) ^ flip;
}

void Painter::operator()(int y, int left, int right) {
    clip.Cut(y + origin.y, left + origin.x, right + origin.x,
             [&](int from, int to) { Paint(y + origin.y, from, to); });
}

void Painter::Paint(int y, int left, int right) {
    const int count = right - left;
    OpenRun pixels(*target, left, y, count, room);
    if (!ink.IsSolid()) {
        const uint32_t* pattern = ink.Values(left, y, count);
        const uint8_t* painted = ink.Painted();
        for (int i = 0; i < count; i++) {
            if (!painted || painted[i]) pixels[i] = operation(pattern[i], 0, pixels[i], target->opaque);
        }
    } else if (keep == 0) {
        std::fill(pixels.begin(), pixels.end(), flip);
    } else {
        for (uint32_t& pixel : pixels) pixel = (pixel & keep) ^ flip;
    }
}

void Fill(DeviceContext& dc, const Outline& outline, int fillMode, const Brush& brush) {
    if (DrawsSmoothly(dc, brush)) {
        FillSmoothly(dc, outline, fillMode, brush);
        return;
    }
    Painter painter(dc, brush);
    if (!painter.DrawsNothing()) ScanInside(outline, fillMode, painter.Bounds(), std::ref(painter));
}

void FillBox(Painter& painter, const RECT& box) {
    const RECT visible = Intersection(box, painter.Bounds());
    for (int y = visible.top; y < visible.bottom; y++) painter(y, visible.left, visible.right);
}

} // namespace gdi

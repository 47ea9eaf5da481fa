#include "Platform/Windows/Gdi/Smooth.h"
#include "Platform/Windows/Gdi/Scan.h"
#include <algorithm>

namespace gdi {

SmoothPainter::SmoothPainter(DeviceContext& dc, COLORREF color)
    : target(*dc.Target()), clip(dc.VisibleClip()), origin(dc.origin), color(dc.Resolve(color)),
      value(target.ValueOf(this->color)) {}

void SmoothPainter::Draw(int y, int left, int count, const uint8_t* coverage) {
    left += origin.x;
    clip.Cut(y + origin.y, left, left + count,
             [&](int from, int to) { Mix(from, y + origin.y, to - from, coverage + (from - left)); });
}

static Rgb Mixed(Rgb below, Rgb above, uint32_t coverage) {
    Rgb mixed = 0;
    for (int shift : {0, 8, 16}) {
        const uint32_t a = below >> shift & 0xFF, b = above >> shift & 0xFF;
        mixed |= (a * (255 - coverage) + b * coverage + 127) / 255 << shift;
    }
    return mixed;
}

void SmoothPainter::Mix(int x, int y, int count, const uint8_t* coverage) {
    OpenRun pixels(target, x, y, count, room);
    for (int i = 0; i < count; i++) {
        if (coverage[i] == 255) {
            pixels[i] = value;
        } else if (coverage[i] > 0) {
            pixels[i] = target.ValueOf(Mixed(target.RgbAt(pixels[i]), color, coverage[i]));
        }
    }
}

bool DrawsSmoothly(const DeviceContext& dc, const Brush& brush) {
    return dc.antialiased && dc.Target() && dc.Target()->depth > 8 && dc.now.rop2 == R2_COPYPEN &&
           brush.log.lbStyle == BS_SOLID;
}

namespace {

// Each pixel is looked at in so many rows, and its width is measured in so many parts.
constexpr int kRows = 4, kParts = 64;

// Adds up how much of a row's pixels is covered.
class RowCoverage {
public:
    RowCoverage(SmoothPainter& painter, const RECT& bounds)
        : painter(painter), left(bounds.left), changes(size_t(bounds.right - bounds.left) + 2) {}
    ~RowCoverage() { Draw(); }

    void Add(int fineY, int fineLeft, int fineRight) {
        const int y = fineY >= 0 ? fineY / kRows : -((kRows - 1 - fineY) / kRows);
        if (y != row) {
            Draw();
            row = y;
        }
        Change(fineLeft - left * kParts, 1);
        Change(fineRight - left * kParts, -1);
    }

private:
    // From a place on, pixels are covered more or less.
    void Change(int place, int direction) {
        const int pixel = place / kParts, part = place % kParts;
        changes[size_t(pixel)] += direction * (kParts - part);
        changes[size_t(pixel) + 1] += direction * part;
        first = std::min(first, pixel);
        end = std::max(end, pixel + 2);
    }

    void Draw() {
        if (first >= end) return;
        coverage.clear();
        int parts = 0;
        for (int i = first; i < end; i++) {
            parts += std::exchange(changes[size_t(i)], 0);
            coverage.push_back(uint8_t((parts * 255 + kRows * kParts / 2) / (kRows * kParts)));
        }
        painter.Draw(row, left + first, end - first, coverage.data());
        first = INT32_MAX;
        end = 0;
    }

    SmoothPainter& painter;
    int left, row = 0, first = INT32_MAX, end = 0;
    std::vector<int> changes; // of the covered parts, from each pixel to the next
    std::vector<uint8_t> coverage;
};

} // namespace

void FillSmoothly(DeviceContext& dc, const Outline& outline, int fillMode, const Brush& brush) {
    SmoothPainter painter(dc, brush.log.lbColor);
    const RECT bounds = Intersection(painter.Bounds(), outline.Box(1));
    if (IsEmpty(bounds)) return;
    RowCoverage coverage(painter, bounds);
    // A fine pixel stands for its middle here.
    Outline fine = outline;
    fine.Transform({kParts, 0, 0, kRows, -0.5, -0.5});
    ScanInside(fine, fillMode,
               {bounds.left * kParts, bounds.top * kRows, bounds.right * kParts, bounds.bottom * kRows},
               [&](int y, int left, int right) { coverage.Add(y, left, right); });
}

} // namespace gdi

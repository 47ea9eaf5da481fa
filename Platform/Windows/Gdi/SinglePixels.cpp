// Reading and setting single pixels, and filling from one on.
#include "Platform/Windows/Gdi/Draw.h"
#include "Platform/Windows/Gdi/Paint.h"
#include <algorithm>

using namespace gdi;

// Where a logical point lies in the context's pixels, if it is visible.
static std::optional<POINT> PixelAt(DeviceContext& dc, int x, int y) {
    const POINT p = Rounded(dc.ToDevice(POINT{x, y})), at{p.x + dc.origin.x, p.y + dc.origin.y};
    bool isVisible = false;
    dc.VisibleClip().Cut(at.y, at.x, at.x + 1, [&](int, int) { isVisible = true; });
    return isVisible && dc.Target() ? std::optional(at) : std::nullopt;
}

COLORREF SetPixel(HDC hdc, int x, int y, COLORREF color) {
    DeviceContext* dc = ContextOf(hdc);
    const std::optional<POINT> at = dc ? PixelAt(*dc, x, y) : std::nullopt;
    if (!at) return CLR_INVALID;
    const Pixels& pixels = *dc->Target();
    const uint32_t value = pixels.ValueOf(dc->Resolve(color));
    pixels.Write(at->x, at->y, 1, &value);
    return ColorOf(pixels.RgbAt(value));
}

BOOL SetPixelV(HDC dc, int x, int y, COLORREF color) {
    return SetPixel(dc, x, y, color) != CLR_INVALID;
}

COLORREF GetPixel(HDC hdc, int x, int y) {
    DeviceContext* dc = ContextOf(hdc);
    const std::optional<POINT> at = dc ? PixelAt(*dc, x, y) : std::nullopt;
    if (!at) return CLR_INVALID;
    uint32_t value;
    dc->Target()->Read(at->x, at->y, 1, &value);
    return ColorOf(dc->Target()->RgbAt(value));
}

namespace {

// Collects the pixels that are connected to one, run by run.
class Flood {
public:
    Flood(const Pixels& pixels, const Area& visible, uint32_t color, bool isBorder)
        : width(pixels.width), height(pixels.height), open(size_t(width) * size_t(pixels.height)) {
        std::vector<uint32_t> row(size_t(pixels.width));
        for (const RECT& r : visible.Rectangles()) {
            for (int y = r.top; y < r.bottom; y++) {
                pixels.Read(r.left, y, r.right - r.left, row.data());
                for (int x = r.left; x < r.right; x++) {
                    const Rgb rgb = pixels.RgbAt(row[size_t(x - r.left)]);
                    open[At(x, y)] = (rgb == color) != isBorder;
                }
            }
        }
    }

    bool IsOpen(int x, int y) const { return x >= 0 && x < width && y >= 0 && y < height && open[At(x, y)]; }

    // Each pixel comes once.
    template <class Callback> void From(POINT start, Callback&& run) {
        std::vector<POINT> waiting{start};
        while (!waiting.empty()) {
            const POINT p = waiting.back();
            waiting.pop_back();
            if (!IsOpen(p.x, p.y)) continue;
            int left = p.x, right = p.x + 1;
            while (IsOpen(left - 1, p.y)) left--;
            while (IsOpen(right, p.y)) right++;
            for (int x = left; x < right; x++) {
                open[At(x, p.y)] = false;
                for (int y : {p.y - 1, p.y + 1}) {
                    // One point for each run above and below.
                    if (IsOpen(x, y) && (x == left || !IsOpen(x - 1, y))) waiting.push_back({x, y});
                }
            }
            run(p.y, left, right);
        }
    }

private:
    size_t At(int x, int y) const { return size_t(y) * size_t(width) + size_t(x); }

    int width, height;
    std::vector<bool> open;
};

} // namespace

BOOL ExtFloodFill(HDC hdc, int x, int y, COLORREF color, UINT how) {
    DeviceContext* dc = ContextOf(hdc);
    if (!dc || how > FLOODFILLSURFACE) return FALSE;
    const std::optional<POINT> at = PixelAt(*dc, x, y);
    if (!at) return FALSE;
    const Area visible(dc->VisibleClip().Rectangles());
    Flood flood(*dc->Target(), visible, dc->Resolve(color), how == FLOODFILLBORDER);
    if (!flood.IsOpen(at->x, at->y)) return FALSE;
    Painter painter(*dc, *dc->now.brush);
    flood.From(*at, [&](int row, int left, int right) {
        if (!painter.DrawsNothing()) painter(row - dc->origin.y, left - dc->origin.x, right - dc->origin.x);
    });
    return TRUE;
}

// What a device context keeps.
#pragma once

#include "Platform/Windows/Gdi/Objects.h"
#include "Platform/Windows/Gdi/Surface.h"
#include <optional>

namespace gdi {

// The measures of the screen, in which an inch is 96 pixels.
constexpr SIZE kScreenPixels{1920, 1440}, kScreenMillimeters{508, 381};
constexpr int kPixelsPerInch = 96;

struct Mapping {
    int mode = MM_TEXT, graphicsMode = GM_COMPATIBLE;
    POINT windowOrigin{0, 0}, viewportOrigin{0, 0};
    SIZE windowExtent{1, 1}, viewportExtent{1, 1};
    Matrix world;
    // While a metafile is played, its device coordinates are led on to this context's.
    std::optional<Matrix> outer;
};

// What SaveDC keeps.
struct Settings {
    Settings();

    Selected<Pen> pen;
    Selected<Brush> brush;
    Selected<Font> font;
    Selected<Palette> palette;
    Selected<Bitmap> bitmap; // of a memory context
    Mapping mapping;
    POINT position{0, 0}; // logical
    COLORREF textColor = RGB(0, 0, 0), backColor = RGB(255, 255, 255);
    int backMode = OPAQUE, rop2 = R2_COPYPEN, fillMode = ALTERNATE, stretchMode = BLACKONWHITE;
    float miterLimit = 10;
    UINT textAlign = 0;
    int characterExtra = 0, breakExtra = 0, breakCount = 0;
    std::optional<Area> clip, metaClip; // device coordinates
};

// Where a context draws, as rectangles sorted like an area's.
class Clip {
public:
    Clip() = default;
    explicit Clip(const Area& area) : rectangles(area.Rectangles()), box(area.Box()) {}
    const RECT& Box() const { return box; }
    const std::vector<RECT>& Rectangles() const { return rectangles; }

    // Calls back with the parts of a run (left, right) that may be drawn.
    template <class Callback> void Cut(int y, int left, int right, Callback&& callback) const;

private:
    std::vector<RECT> rectangles;
    RECT box{};
};

struct DeviceContext final : Object {
    explicit DeviceContext(DWORD kind);
    ~DeviceContext() override;

    // The pixels that it draws on; null when it only measures.
    const Pixels* Target() const {
        return surface ? &surfacePixels : now.bitmap ? &now.bitmap->pixels : nullptr;
    }
    const Clip& VisibleClip(); // in the target's coordinates
    void MappingChanged();
    // From logical units to pixels for texts, which stay upright whatever directions the mapping mode has.
    Matrix TextScale() const;
    void ClipChanged() { clipKnown = false; }
    // A colour that may name an entry of the palette.
    Rgb Resolve(COLORREF color) const;

    Vector ToDevice(POINT p) const { return toDevice({double(p.x), double(p.y)}); }

    Settings now;
    std::vector<Settings> saved;
    Matrix toDevice; // logical to device coordinates

    std::shared_ptr<Surface> surface;
    Pixels surfacePixels;
    POINT origin{0, 0}; // where the device's (0, 0) lies in the target
    Area visible;       // of the surface
    bool antialiased = false;

    Path path;
    bool pathOpen = false;   // between BeginPath and EndPath
    bool pathReady = false;  // after EndPath
    bool figureOpen = false; // the next line continues the path's last figure

private:
    Clip clip;
    bool clipKnown = false;
};

inline DeviceContext* ContextOf(HDC dc) {
    return Find<DeviceContext>(dc);
}

template <class Callback> void Clip::Cut(int y, int left, int right, Callback&& callback) const {
    if (y < box.top || y >= box.bottom || left >= box.right || right <= box.left) return;
    if (rectangles.size() == 1) {
        callback(left > box.left ? left : box.left, right < box.right ? right : box.right);
        return;
    }
    // The first rectangle that reaches down to the row.
    size_t low = 0, high = rectangles.size();
    while (low < high) {
        const size_t middle = (low + high) / 2;
        if (rectangles[middle].bottom <= y) {
            low = middle + 1;
        } else {
            high = middle;
        }
    }
    for (; low < rectangles.size() && rectangles[low].top <= y; low++) {
        const int from = left > rectangles[low].left ? left : rectangles[low].left;
        const int to = right < rectangles[low].right ? right : rectangles[low].right;
        if (from < to) callback(from, to);
    }
}

} // namespace gdi

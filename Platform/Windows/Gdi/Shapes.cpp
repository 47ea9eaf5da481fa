// Shapes that lie in a rectangle, and arcs.
#include "Platform/Windows/Gdi/Draw.h"
#include "Platform/Windows/Gdi/Stroke.h"
#include <algorithm>
#include <cmath>
#include <numbers>

using namespace gdi;

RECT gdi::DeviceBox(const DeviceContext& dc, const RECT& r) {
    const POINT a = Rounded(dc.ToDevice(POINT{r.left, r.top})),
                b = Rounded(dc.ToDevice(POINT{r.right, r.bottom}));
    return {std::min(a.x, b.x), std::min(a.y, b.y), std::max(a.x, b.x), std::max(a.y, b.y)};
}

namespace {

constexpr double kCircle = 2 * std::numbers::pi;

// Where a shape's outline runs. In GM_COMPATIBLE that is in whole device pixels, the right and bottom ones
// left out; in GM_ADVANCED in logical units, to be turned with the rest.
struct Frame {
    Vector topLeft, bottomRight;
    Matrix toFrame, toDevice; // from logical units, to device coordinates

    Frame(const DeviceContext& dc, int left, int top, int right, int bottom) {
        double inset = 0;
        const Pen& pen = *dc.now.pen;
        if (dc.now.mapping.graphicsMode == GM_ADVANCED) {
            topLeft = {double(std::min(left, right)), double(std::min(top, bottom))};
            bottomRight = {double(std::max(left, right)), double(std::max(top, bottom))};
            toDevice = dc.toDevice;
            inset = pen.width / 2.0;
        } else {
            const RECT box = DeviceBox(dc, {left, top, right, bottom});
            topLeft = {double(box.left), double(box.top)};
            bottomRight = {box.right - 1.0, box.bottom - 1.0};
            toFrame = dc.toDevice;
            inset = (PenWidth(dc) - 1) / 2;
        }
        if ((pen.style & PS_STYLE_MASK) == PS_INSIDEFRAME && pen.width > 1) {
            topLeft = topLeft + Vector{inset, inset};
            bottomRight = bottomRight - Vector{inset, inset};
        }
    }

    bool IsEmpty() const { return topLeft.x > bottomRight.x || topLeft.y > bottomRight.y; }

    // The angle of the ray from the centre through a point, as the ellipse in the frame counts it.
    double AngleOf(int x, int y) const {
        const Vector center = (topLeft + bottomRight) * 0.5, radius = (bottomRight - topLeft) * 0.5;
        const Vector ray = toFrame({double(x), double(y)}) - center;
        return std::atan2(ray.y / std::max(radius.y, 0.5), ray.x / std::max(radius.x, 0.5));
    }
};

struct ArcAngles {
    double start, sweep;
};

// Angles grow clockwise on the screen.
ArcAngles AnglesOf(const Frame& frame, int xStart, int yStart, int xEnd, int yEnd) {
    const double start = frame.AngleOf(xStart, yStart);
    double sweep = frame.AngleOf(xEnd, yEnd) - start;
    if (sweep >= 0) sweep -= kCircle;
    return {start, sweep};
}

template <class Callback>
BOOL DrawInFrame(DeviceContext* dc, int left, int top, int right, int bottom, bool filled, Callback&& add) {
    if (!dc) return FALSE;
    const Frame frame(*dc, left, top, right, bottom);
    if (frame.IsEmpty()) return TRUE;
    Path path;
    add(path, frame);
    path.Transform(frame.toDevice);
    DrawFigures(*dc, path, filled);
    return TRUE;
}

} // namespace

BOOL Rectangle(HDC hdc, int left, int top, int right, int bottom) {
    DeviceContext* dc = ContextOf(hdc);
    return DrawInFrame(dc, left, top, right, bottom, true, [](Path& path, const Frame& frame) {
        const Vector a = frame.topLeft, b = frame.bottomRight;
        path.MoveTo({b.x, a.y});
        path.LineTo(a);
        path.LineTo({a.x, b.y});
        path.LineTo(b);
        path.Close();
    });
}

BOOL Ellipse(HDC hdc, int left, int top, int right, int bottom) {
    DeviceContext* dc = ContextOf(hdc);
    return DrawInFrame(dc, left, top, right, bottom, true, [](Path& path, const Frame& frame) {
        AddArc(path, frame.topLeft, frame.bottomRight, 0, -kCircle, false);
        path.Close();
    });
}

BOOL RoundRect(HDC hdc, int left, int top, int right, int bottom, int cornerWidth, int cornerHeight) {
    DeviceContext* dc = ContextOf(hdc);
    return DrawInFrame(dc, left, top, right, bottom, true, [&](Path& path, const Frame& frame) {
        const Vector corner = frame.toFrame.Turned({double(cornerWidth), double(cornerHeight)});
        AddRoundRectangle(path, frame.topLeft, frame.bottomRight, {std::abs(corner.x), std::abs(corner.y)});
    });
}

BOOL Arc(HDC hdc, int left, int top, int right, int bottom, int xStart, int yStart, int xEnd, int yEnd) {
    DeviceContext* dc = ContextOf(hdc);
    return DrawInFrame(dc, left, top, right, bottom, false, [&](Path& path, const Frame& frame) {
        const ArcAngles arc = AnglesOf(frame, xStart, yStart, xEnd, yEnd);
        AddArc(path, frame.topLeft, frame.bottomRight, arc.start, arc.sweep, false);
    });
}

BOOL Chord(HDC hdc, int left, int top, int right, int bottom, int xStart, int yStart, int xEnd, int yEnd) {
    DeviceContext* dc = ContextOf(hdc);
    return DrawInFrame(dc, left, top, right, bottom, true, [&](Path& path, const Frame& frame) {
        const ArcAngles arc = AnglesOf(frame, xStart, yStart, xEnd, yEnd);
        AddArc(path, frame.topLeft, frame.bottomRight, arc.start, arc.sweep, false);
        path.Close();
    });
}

BOOL Pie(HDC hdc, int left, int top, int right, int bottom, int xStart, int yStart, int xEnd, int yEnd) {
    DeviceContext* dc = ContextOf(hdc);
    return DrawInFrame(dc, left, top, right, bottom, true, [&](Path& path, const Frame& frame) {
        const ArcAngles arc = AnglesOf(frame, xStart, yStart, xEnd, yEnd);
        path.MoveTo((frame.topLeft + frame.bottomRight) * 0.5);
        AddArc(path, frame.topLeft, frame.bottomRight, arc.start, arc.sweep, true);
        path.Close();
    });
}

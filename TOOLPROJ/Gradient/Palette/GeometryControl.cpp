#include "TOOLPROJ/Gradient/Palette/GeometryControl.h"

#include "Platform/Windows/User.h"
#include "TOOLPROJ/Gradient/Palette/Angle.h"
#include "TOOLPROJ/Gradient/Palette/Palette.h"
#include "TOOLPROJ/Gradient/Palette/Pictures.h"

namespace {

constexpr COLORREF kWhite = 0xffffff, kBlack = 0, kGrey = 0xbfbfbf, kRed = 0x0000ff, kPink = 0xffbfff;
constexpr int32_t kReach = 4;         // of a handle
constexpr int32_t kMargin = 5;        // in which a centre can't lie
constexpr double kGuideRadius = 0.35; // of the width

POINT operator+(POINT a, POINT b) {
    return {a.x + b.x, a.y + b.y};
}
POINT operator-(POINT a, POINT b) {
    return {a.x - b.x, a.y - b.y};
}
bool IsNear(POINT a, POINT b, int32_t reach) {
    return std::abs(a.x - b.x) <= reach && std::abs(a.y - b.y) <= reach;
}
int32_t Sign(int32_t value) {
    return (value > 0) - (value < 0);
}
RECT Around(POINT centre, int32_t before, int32_t behind) {
    return {centre.x - before, centre.y - before, centre.x + behind, centre.y + behind};
}

// The point at a distance from the centre towards another; downwards when they are the same.
POINT ProjectToRadius(POINT centre, POINT towards, int32_t radius) {
    const Point step{double(towards.x - centre.x), double(towards.y - centre.y)};
    if (step == Point{}) return {centre.x, centre.y + radius};
    return {int32_t(centre.x + radius * step.x / Length(step)),
            int32_t(centre.y + radius * step.y / Length(step))};
}

// To the nearest of eight directions.
POINT Snapped(POINT step) {
    constexpr int32_t kDiagonal = 30;
    if (std::abs(step.x) < std::abs(step.y) / 2) return {0, step.y};
    if (std::abs(step.y) < std::abs(step.x) / 2) return {step.x, 0};
    return {kDiagonal * Sign(step.x), kDiagonal * Sign(step.y)};
}

POINT Squared(POINT step) {
    const int32_t side = std::max(std::abs(step.x), std::abs(step.y));
    return {step.x < 0 ? -side : side, step.y < 0 ? -side : side};
}

// The working gradient's points as pixels of the item.
class GeometryControl {
public:
    explicit GeometryControl(const ShortRect& bounds)
        : width(bounds.right - bounds.left), height(bounds.bottom - bounds.top) {
        if (gradient->kind == kGradientDirectional) gradient->first = {kFixedHalf, kFixedHalf};
    }

    void DrawGeometryControl(HDC dc) const;
    void Press(POINT point);
    void DoubleClick(POINT point);

private:
    POINT ToPixels(ZVFixedPoint point) const {
        return {int32_t(FromFixed(point.h) * width), int32_t(FromFixed(point.v) * height)};
    }
    // Rounded up, so that the same pixel comes back.
    ZVFixedPoint FromPixels(POINT point) const {
        return {Fixed(std::ceil(Ratio(point.y, height) * kFixedOne)),
                Fixed(std::ceil(Ratio(point.x, width) * kFixedOne))};
    }
    POINT CentreToPixels() const { return ToPixels(gradient->first); }
    POINT SecondPointToPixels() const { return ToPixels(gradient->second); }
    RECT BoxToPixels() const {
        const POINT first = CentreToPixels(), second = SecondPointToPixels();
        return {first.x, first.y, second.x, second.y};
    }
    void SetSecondPointFromPixels(POINT point) { gradient->second = FromPixels(point); }
    void SetCentreFromPixels(POINT point) { // the second point goes along
        const Point offset = FromFixed(gradient->second) - FromFixed(gradient->first);
        gradient->first = FromPixels(point);
        gradient->second = ToFixed(FromFixed(gradient->first) + offset);
    }
    void SetBoxFromPixels(POINT corner, POINT opposite) {
        gradient->first = FromPixels(corner);
        gradient->second = FromPixels(opposite);
        OrderCorners(gradient->first, gradient->second);
    }
    void AimSecondPoint(POINT point, int32_t length) {
        const POINT centre = CentreToPixels();
        SetSecondPointFromPixels(
            ProjectToRadius(centre, IsNear(point, centre, 0) ? centre + POINT{0, -1} : point, length));
    }

    void DrawDirection(HDC dc, const RECT& frame) const;
    void DrawBox(HDC dc) const;
    void PressBox(POINT point);
    void CentreBox();

    // Calls back with the pointer and the state of the constrain key whenever one of them has changed.
    template <class Step> void Track(POINT last, Step step) {
        SetCapture(Palette().window);
        for (bool wasConstrained = false; host->IsMouseButtonDown();) {
            const POINT now = PointerIn(kGeometryItem);
            const bool isConstrained = host->IsConstrainKeyDown();
            if (IsNear(now, last, 0) && isConstrained == wasConstrained) continue;
            step(last = now, wasConstrained = isConstrained);
            for (const int32_t item : {kPreviewItem, kGeometryItem})
                host->InvalidateDialogItem(Palette().window, item);
        }
        ReleaseCapture();
    }

    Gradient& gradient = Palette().working;
    const int32_t width, height;
};

void GeometryControl::DrawDirection(HDC dc, const RECT& frame) const {
    POINT centre = CentreToPixels(), end = SecondPointToPixels();
    const int32_t innerWidth = width - 4;
    if (gradient->kind == kGradientDirectional) {
        if (IsNear(end, centre, 0)) --end.y;
        end = ProjectToRadius(centre, end, innerWidth / 2 - 10);
        Ink(dc, kGrey).Ellipse(Inset(frame, 1));
    } else {
        const int32_t radius = int32_t(kGuideRadius * (frame.right - frame.left)) - 3;
        const auto inside = [&](int32_t place) { return std::max(std::min(place, innerWidth - kMargin), 7); };
        const POINT step = ProjectToRadius(centre, end, radius) - centre;
        centre = {inside(centre.x), inside(centre.y)};
        end = centre + step;
        Ink(dc, kGrey).Ellipse(Around(centre, radius, radius));
    }
    Ink(dc, kRed).Line(centre, end);
    Ink(dc, kWhite, true).Ellipse(Around(centre, 3, 4));
    Ink(dc, kRed).Ellipse(Around(centre, 3, 4));
    Ink(dc, kRed, true).Ellipse(Around(end, 3, 4));
}

void GeometryControl::DrawBox(HDC dc) const {
    const RECT box = BoxToPixels();
    const bool isRound = gradient->kind == kGradientElliptical;
    Ink(dc, isRound ? kPink : kRed).Rectangle(box);
    if (isRound) Ink(dc, kRed).Ellipse(box);
    Ink(dc, kRed, true).Rectangle(Around({box.right, box.bottom}, kReach, 0));
}

void GeometryControl::DrawGeometryControl(HDC dc) const {
    const RECT inside = DrawSunkenFrame(dc, {0, 0, width, height});
    Ink(dc, kWhite, true).Rectangle(inside);
    const bool isBox = IsBoxKind(gradient->kind);
    const RECT frame = isBox ? inside : Inset(inside, kMargin);
    if (!isBox) Ink(dc, kBlack).Rectangle(frame);
    const POINT middle{frame.left + (frame.right - frame.left) / 2,
                       frame.top + (frame.bottom - frame.top) / 2};
    Ink(dc, kGrey).Line({frame.left, middle.y}, {frame.right, middle.y});
    Ink(dc, kGrey).Line({middle.x, frame.top}, {middle.x, frame.bottom});
    const int saved = SaveDC(dc);
    IntersectClipRect(dc, inside.left, inside.top, inside.right, inside.bottom);
    if (isBox) DrawBox(dc);
    if (IsSweepKind(gradient->kind) || gradient->kind == kGradientDirectional) DrawDirection(dc, frame);
    RestoreDC(dc, saved);
}

void GeometryControl::PressBox(POINT point) {
    const POINT corner = CentreToPixels(), opposite = SecondPointToPixels();
    const auto isUpTo = [&](POINT from) {
        return point.x > from.x - kReach && point.x <= opposite.x && point.y > from.y - kReach &&
               point.y <= opposite.y;
    };
    const bool isOnBox = isUpTo(corner);
    if (isOnBox && !isUpTo(opposite))
        return Track(point, [&](POINT now, bool) {
            SetBoxFromPixels(corner + (now - point), opposite + (now - point));
        });
    const POINT anchor = isOnBox ? corner : point;
    Track(point, [&](POINT now, bool isConstrained) {
        SetBoxFromPixels(anchor, isConstrained ? anchor + Squared(now - anchor) : now);
    });
}

void GeometryControl::Press(POINT point) {
    if (IsBoxKind(gradient->kind)) return PressBox(point);
    const POINT centre = CentreToPixels();
    const POINT handle = ProjectToRadius(centre, SecondPointToPixels(), int32_t(kGuideRadius * width - 5));
    const bool sweeps = IsSweepKind(gradient->kind);
    if (gradient->kind == kGradientDirectional || (sweeps && IsNear(point, handle, kReach)))
        Track(point, [&](POINT now, bool isConstrained) {
            const POINT step = isConstrained ? Snapped(now - centre) : now - centre;
            gradient->second =
                ToFixed(FromFixed(gradient->first) + Point{Ratio(step.x, width), Ratio(step.y, height)});
        });
    else if (sweeps && IsNear(point, centre, kReach))
        Track(point, [&](POINT now, bool isConstrained) {
            const auto inside = [](int32_t place, int32_t size) {
                return std::max(std::min(place, size - 1 - kMargin), kMargin);
            };
            SetCentreFromPixels(isConstrained ? now : POINT{inside(now.x, width), inside(now.y, height)});
        });
}

// It keeps its size as far as it fits.
void GeometryControl::CentreBox() {
    const Point size = FromFixed(gradient->second) - FromFixed(gradient->first);
    const Point half = Point{std::min(size.x, 1.0), std::min(size.y, 1.0)} * 0.5;
    gradient->first = ToFixed(Point{0.5, 0.5} - half);
    gradient->second = ToFixed(Point{0.5, 0.5} + half);
}

void GeometryControl::DoubleClick(POINT point) {
    const POINT centre = CentreToPixels();
    const int32_t room = width - 2 * kMargin;
    if (IsBoxKind(gradient->kind)) {
        CentreBox();
    } else if (gradient->kind == kGradientDirectional) {
        if (IsNear(point, centre, 6))
            SetPaletteAngle(gradient, 0);
        else
            AimSecondPoint(point, room / 2);
    } else if (IsNear(point, centre, kReach)) {
        SetCentreFromPixels({width / 2, height / 2});
    } else {
        AimSecondPoint(point, int32_t(room * kGuideRadius));
    }
}

} // namespace

void HandleGeometryControl(uint32_t message, void* data) {
    if (message == kMsgDialogDrawItem) {
        const auto& drawing = *static_cast<const DialogDrawing*>(data);
        return GeometryControl(drawing.bounds).DrawGeometryControl(drawing.dc);
    }
    if (message != kMsgDialogItemMouseDown && message != kMsgDialogItemDoubleClick) return;
    const auto& mouse = *static_cast<const DialogMouse*>(data);
    const POINT point{mouse.point.h, mouse.point.v};
    GeometryControl control(mouse.bounds);
    message == kMsgDialogItemMouseDown ? control.Press(point) : control.DoubleClick(point);
    RefreshPaletteControls();
}

#include "TOOLPROJ/brushwork/Brushes/BrushTip.h"

#include "Platform/Windows/Gdi.h"
#include "TOOLPROJ/brushwork/Brushes/Matrix3.h"

#include <cmath>
#include <numbers>
#include <optional>
#include <vector>

namespace {
constexpr double kRadiansPerDegree = std::numbers::pi / 180;

// The diagram runs from -100 to 100 both ways.
constexpr double kHalfSide = 100, kRadius = 70, kAxis = 90, kOverhang = 20, kHandle = 5;
constexpr DoublePoint kArrowWing{75, 10};

// Counterclockwise on the screen.
DoublePoint Turned(DoublePoint point, double degrees) {
    const double sine = std::sin(degrees * kRadiansPerDegree), cosine = std::cos(degrees * kRadiansPerDegree);
    return {point.x * cosine + point.y * sine, point.y * cosine - point.x * sine};
}

DoublePoint MiddleOf(const PixelRect& rect) {
    return {(rect.left + rect.right) / 2.0, (rect.top + rect.bottom) / 2.0};
}

void DrawBrushTipPicture(HDC dc, const PixelRect& inner, const BrushInfo& brush) {
    const auto place = [&](DoublePoint point) {
        const DoublePoint turned = Turned(point, brush.angle), middle = MiddleOf(inner);
        return POINT{LONG(middle.x + turned.x * Width(inner) / (2 * kHalfSide)),
                     LONG(middle.y + turned.y * Height(inner) / (2 * kHalfSide))};
    };
    const auto lines = [&](std::initializer_list<DoublePoint> points) {
        std::vector<POINT> placed;
        for (const DoublePoint& point : points) placed.push_back(place(point));
        Polyline(dc, placed.data(), int(placed.size()));
    };
    const auto ellipse = [&](double y, double across, double down, int fill) {
        constexpr int32_t kDegreesPerCorner = 10;
        std::vector<POINT> corners;
        for (int32_t angle = 0; angle < 360; angle += kDegreesPerCorner) {
            const DoublePoint unit = Turned({1, 0}, angle);
            corners.push_back(place({unit.x * across, y + unit.y * down}));
        }
        SelectObject(dc, GetStockObject(fill));
        Polygon(dc, corners.data(), int(corners.size()));
    };

    const int saved = SaveDC(dc);
    SelectObject(dc, GetStockObject(BLACK_PEN));
    const double minor = kRadius * brush.roundness / 100;
    ellipse(0, kRadius, minor, LTGRAY_BRUSH);
    lines({{-kAxis, 0}, {kAxis, 0}});
    lines({{0, -minor - kOverhang}, {0, minor + kOverhang}});
    lines({kArrowWing, {kAxis, 0}, {kArrowWing.x, -kArrowWing.y}});
    for (const double y : {minor, -minor}) ellipse(y, kHandle, kHandle, NULL_BRUSH);
    RestoreDC(dc, saved);
}

int32_t Direction(const PixelRect& inner, ShortPoint point) {
    const int32_t up = (inner.top + inner.bottom) / 2 - point.v,
                  right = point.h - (inner.left + inner.right) / 2;
    return int32_t(std::atan2(up, right) / kRadiansPerDegree + 0.5);
}

int16_t TrackTipAngle(const PixelRect& inner, ShortPoint start, int32_t startAngle, ShortPoint point) {
    const int32_t angle = Direction(inner, point) - Direction(inner, start) + startAngle;
    return int16_t(angle > 180 ? angle - 360 : angle < -180 ? angle + 360 : angle);
}

// From the middle, along the brush's own axes.
DoublePoint InBrush(const PixelRect& inner, ShortPoint point, int32_t angle) {
    return Turned({point.h - MiddleOf(inner).x, point.v - MiddleOf(inner).y}, -angle);
}

int16_t TrackTipRoundness(const PixelRect& inner, int32_t angle, ShortPoint point) {
    constexpr double kRoundnessAtEdge = 143;
    const double part = (InBrush(inner, point, angle).y + 0.5) / (Height(inner) / 2);
    return int16_t(std::min(std::abs(int32_t(part * kRoundnessAtEdge + 0.5)), 100));
}
} // namespace

void DrawBrushTip(const DialogDrawing& drawing, const BrushInfo& brush) {
    host->FillRectangle(drawing.dc, &drawing.bounds, nullptr, kColorGround);
    host->FrameRectangle(drawing.dc, &drawing.bounds, nullptr, kColorFrame);
    DrawBrushTipPicture(drawing.dc, Grown(drawing.bounds, -1), brush);
}

void TrackBrushTip(HWND dialog, int32_t item, const DialogMouse& press, BrushInfo& brush,
                   const std::function<void()>& changed, const std::function<void()>& rested) {
    constexpr double kNearAxis = 5, kRestSeconds = 0.25;
    const PixelRect inner = Grown(press.bounds, -1);
    const int32_t startAngle = brush.angle;
    const bool setsRoundness = std::abs(InBrush(inner, press.point, startAngle).x) < kNearAxis;
    int16_t& value = setsRoundness ? brush.roundness : brush.angle;
    ShortPoint last = press.point;
    std::optional<double> changeTime;
    while (host->IsMouseStillDown()) {
        ShortPoint point;
        host->GetMousePosition(&point);
        host->ConvertPointToItem(dialog, item, &point);
        const int16_t next = setsRoundness ? TrackTipRoundness(inner, startAngle, point)
                                           : TrackTipAngle(inner, press.point, startAngle, point);
        if ((point.v != last.v || point.h != last.h) && std::exchange(value, next) != next) {
            changed();
            changeTime = host->GetTimeSeconds();
        }
        last = point;
        if (changeTime && host->GetTimeSeconds() - *changeTime >= kRestSeconds) {
            rested();
            changeTime.reset();
        }
    }
    if (changeTime) rested();
}

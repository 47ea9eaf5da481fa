#include "TOOLPROJ/pixelfx/Stylize/EmbossDial.h"

#include "Core/API/ZVTOOL.h"
#include "Platform/Windows/Gdi.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

namespace {
constexpr double kFullTurn = 6.28;
constexpr int32_t kRimHeight = 32;

// The square inside the item, three pixels from its edges.
struct Dial {
    int32_t centerX, centerY, radius;

    explicit Dial(const ShortRect& bounds)
        : centerX(bounds.left + 3 + (bounds.right - bounds.left - 6) / 2),
          centerY(bounds.top + 3 + (bounds.right - bounds.left - 6) / 2),
          radius((bounds.right - bounds.left - 6) / 2) {}

    // -7 is the centre.
    POINT PointAt(int32_t height, int32_t angle) const {
        const int32_t distance = (height + 7) * radius / (kRimHeight + 7);
        const double turn = angle * kFullTurn / 360;
        return {LONG(centerX + distance * std::cos(turn)), LONG(centerY - distance * std::sin(turn))};
    }

    Light LightAt(ShortPoint point) const {
        const double x = point.h - centerX, y = centerY - point.v;
        int32_t angle = int32_t(int32_t(std::atan2(y, x) * 360) / kFullTurn);
        if (angle < 0) angle += 360;
        return {double(angle),
                double(std::max(int32_t(std::sqrt(x * x + y * y) * kRimHeight / std::max(radius, 1)), 1))};
    }
};

void Circle(HDC dc, POINT middle, int32_t before, int32_t after) {
    Ellipse(dc, middle.x - before, middle.y - before, middle.x + after, middle.y + after);
}
void Line(HDC dc, int32_t fromX, int32_t fromY, int32_t toX, int32_t toY) {
    MoveToEx(dc, fromX, fromY, nullptr);
    LineTo(dc, toX, toY);
}

Light PointedAt(HWND dialog, int32_t item, const Dial& dial) {
    ShortPoint point;
    host->GetMousePosition(&point);
    host->ConvertPointToItem(dialog, item, &point);
    return dial.LightAt(point);
}
} // namespace

void DrawEmbossDial(const DialogDrawing& drawing, const Light& light) {
    const HDC dc = drawing.dc;
    const ShortRect& bounds = drawing.bounds;
    const Dial dial(bounds);
    const POINT center{dial.centerX, dial.centerY};
    const int saved = SaveDC(dc);

    SelectObject(dc, GetStockObject(NULL_PEN));
    SelectObject(dc, GetStockObject(WHITE_BRUSH));
    Ellipse(dc, bounds.left - 1, bounds.top - 1, bounds.right + 2, bounds.bottom + 2);

    const HPEN gray = CreatePen(PS_SOLID, 1, RGB(200, 200, 200));
    SelectObject(dc, gray);
    SelectObject(dc, GetStockObject(LTGRAY_BRUSH));
    Circle(dc, center, 7, 7);
    Line(dc, bounds.left + 1, dial.centerY, bounds.right - 1, dial.centerY);
    Line(dc, dial.centerX, bounds.top + 1, dial.centerX, bounds.bottom - 1);

    SelectObject(dc, GetStockObject(BLACK_PEN));
    const POINT handle = dial.PointAt(int32_t(light.height), int32_t(light.angle));
    Line(dc, center.x, center.y, handle.x, handle.y);
    Circle(dc, handle, 2, 3);
    SelectObject(dc, GetStockObject(BLACK_BRUSH));
    Circle(dc, dial.PointAt(kRimHeight, int32_t(light.angle)), 2, 2);

    RestoreDC(dc, saved);
    DeleteObject(gray);
}

Status TrackEmbossDial(HWND dialog, int32_t item, const Light& start, DialTracker& tracker) {
    ShortRect bounds;
    host->GetDialogItemRect(dialog, item, &bounds);
    // Points come in the item's own coordinates.
    const Dial dial({0, 0, int16_t(bounds.bottom - bounds.top), int16_t(bounds.right - bounds.left)});
    const bool turnsOnly = std::abs(PointedAt(dialog, item, dial).height - start.height) > 3;

    Light light{std::trunc(start.angle), std::trunc(start.height)};
    double changedAt = 0;
    Status status = kNoError;
    while (!status && host->IsMouseStillDown()) {
        host->SetModuleCursor(moduleInstance, turnsOnly ? kTurnLightCursor : kDragHandleCursor);
        Light pointed = PointedAt(dialog, item, dial);
        if (turnsOnly || pointed.height > kRimHeight) pointed.height = light.height;
        if (pointed.angle != light.angle || pointed.height != light.height) {
            light = pointed;
            tracker.Change(light);
            changedAt = host->GetTimeSeconds();
        }
        if (changedAt && host->GetTimeSeconds() - changedAt >= 0.1) {
            status = tracker.Restart();
            changedAt = 0;
        }
        if (!status) status = tracker.PreviewIdle();
    }
    if (!status && changedAt) status = tracker.Restart();
    host->SetModuleCursor(moduleInstance, kOverDialCursor);
    return status;
}

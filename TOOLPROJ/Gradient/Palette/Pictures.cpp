#include "TOOLPROJ/Gradient/Palette/Pictures.h"

#include "Platform/Windows/User.h"
#include "TOOLPROJ/Gradient/Drawing/Pixels.h"
#include "TOOLPROJ/Gradient/Palette/Palette.h"
#include "TOOLPROJ/kits/owners/Scopes.h"

namespace {

constexpr int32_t kMarkerStripHeight = 14;
constexpr int32_t kStripMargin = 5;
constexpr int32_t kStripCellSize = 3;

// The places of the markers' colour table behind those of the stops.
enum MarkerColor : uint8_t { kWhite = 128, kLightGrey, kGrey, kBlack, kNearWhite };

auto DrawInto(HDC dc) {
    host->PushDrawingPort(dc, 0, 1);
    return OnExit([] { host->PopDrawingPort(1); });
}

ByteMap StripCoverage(const Gradient& gradient, int32_t width, int32_t height) {
    const std::span stops = gradient.Stops();
    const auto opacity = [](const ZVGradientColor& stop) { return IsTransparent(stop) ? 0 : 255; };
    ByteMap coverage(width, height, uint8_t(opacity(stops.back())));
    MapPainter painter(coverage);
    for (int32_t k = 1, start = 0; k < gradient->stopCount; ++k) {
        const int32_t end = width * gradient->stops[k].position / kLastPosition;
        const int32_t from = opacity(gradient->stops[k - 1]), to = opacity(gradient->stops[k]);
        for (int32_t x = start; x < end; ++x)
            painter.FillColumn(x, 0, height, uint8_t(from + (to - from) * (x - start) / (end - start)));
        start = end;
    }
    return coverage;
}

void DrawRampStrip(const RECT& rect, const Gradient& gradient) {
    ByteMap indexes(rect.right - rect.left, rect.bottom - rect.top);
    for (int32_t y = 0; y < indexes.height; ++y)
        for (int32_t x = 0; x < indexes.width; ++x)
            indexes.Row(y)[x] = uint8_t(x * kFullRamp / indexes.width);
    if (!HasTransparentStops(gradient))
        return DrawIndexMap(indexes, RampPlanes(gradient), {rect.left, rect.top});
    ByteMap coverage = StripCoverage(gradient, indexes.width, indexes.height);
    DrawOverCheckerboard(indexes, RampPlanes(gradient), {rect.left, rect.top}, coverage, kStripCellSize);
}

ColorTable MarkerColors(const Gradient& gradient) {
    ColorTable colors{};
    const auto set = [&](size_t index, int red, int green, int blue) {
        colors[index] = uint8_t(red);
        colors[index + kFullRamp] = uint8_t(green);
        colors[index + size_t(2) * kFullRamp] = uint8_t(blue);
    };
    for (int32_t i = 0; i < gradient->stopCount; ++i) {
        RGBColor rgb;
        host->ColorToRGB(&gradient->stops[i].color, &rgb);
        set(size_t(i), rgb.red >> 8, rgb.green >> 8, rgb.blue >> 8);
    }
    size_t index = kWhite;
    for (const int level : {255, 192, 128, 0, 240}) set(index++, level, level, level);
    return colors;
}

// A diamond; a transparent stop's is black with a grey band.
void DrawMarker(MapPainter& painter, int32_t x, int32_t height, uint8_t color, bool isSelected) {
    const int32_t rows = std::min(height / 2 + 1, 5);
    const uint8_t outline = isSelected ? kWhite : kGrey;
    for (int32_t j = 0; j < rows; ++j) {
        const int32_t lower = height - 1 - j;
        if (isSelected) painter.FillSpan(x - rows + 1, x + rows, lower, kWhite);
        for (const int32_t y : {j, lower}) {
            if (color == kBlack && j == rows - 1) {
                painter.FillSpan(x - j, x + j, y, y == j ? kLightGrey : kGrey);
                continue;
            }
            painter.FillSpan(x - j, x + j, y, outline);
            if (j > 0) painter.FillSpan(x - j + 1, x + j - 1, y, color);
        }
    }
}

ByteMap MarkerMap(int32_t width, int32_t height, const Gradient& gradient, int32_t selectedStop) {
    ByteMap map(width, height, kLightGrey);
    const auto columnOf = [&](int32_t position) {
        return (width - 2 * kStripMargin) * position / kLastPosition + kStripMargin;
    };
    const int32_t middle = height / 2 <= 4 ? height / 2 + 1 : 5;
    {
        MapPainter painter(map);
        for (const int32_t tick : {25, 50, 75}) {
            painter.FillColumn(columnOf(tick), 0, middle - 2, kGrey);
            painter.FillColumn(columnOf(tick), middle + 2, height, kGrey);
        }
        painter.FillSpan(columnOf(gradient.Stops().front().position),
                         columnOf(gradient.Stops().back().position), middle, kBlack);
        const auto mark = [&](int32_t i, bool isSelected) {
            const ZVGradientColor& stop = gradient->stops[i];
            DrawMarker(painter, columnOf(stop.position), height,
                       uint8_t(IsTransparent(stop) ? int32_t(kBlack) : i), isSelected);
        };
        for (int32_t i = 0; i < gradient->stopCount; ++i) mark(i, false);
        mark(selectedStop, true);
    }
    return map;
}

void DrawRampMarkers(const RECT& rect, const Gradient& gradient, int32_t selectedStop) {
    ByteMap map = MarkerMap(rect.right - rect.left, rect.bottom - rect.top, gradient, selectedStop);
    DrawIndexMap(map, MarkerColors(gradient), {rect.left, rect.top});
}

} // namespace

Ink::Ink(HDC dc, COLORREF color, bool fills)
    : dc(dc), pen(CreatePen(PS_SOLID, 1, color)), brush(CreateSolidBrush(color)), saved(SaveDC(dc)) {
    SelectObject(dc, pen);
    SelectObject(dc, fills ? HGDIOBJ(brush) : GetStockObject(NULL_BRUSH));
}

Ink::~Ink() {
    RestoreDC(dc, saved);
    DeleteObject(pen);
    DeleteObject(brush);
}

void Ink::Line(POINT from, POINT to) const {
    MoveToEx(dc, from.x, from.y, nullptr);
    LineTo(dc, to.x, to.y);
}

RECT AreaOf(const ShortRect& bounds) {
    RECT area;
    host->RectToWindowsRect(&bounds, &area);
    return area;
}

RECT DrawSunkenFrame(HDC dc, const RECT& rect) {
    const auto [left, top, right, bottom] = rect;
    const struct {
        uint8_t grey;
        POINT from, corner, to;
    } angles[] = {
        {63, {left, bottom - 1}, {left, top}, {right, top}},
        {0, {left + 1, bottom - 2}, {left + 1, top + 1}, {right - 1, top + 1}},
        {255, {right - 1, top + 1}, {right - 1, bottom - 1}, {left, bottom - 1}},
        {191, {left + 2, bottom - 2}, {right - 2, bottom - 2}, {right - 2, top + 1}},
    };
    for (const auto& angle : angles) {
        const Ink ink(dc, RGB(angle.grey, angle.grey, angle.grey));
        ink.Line(angle.from, angle.corner);
        ink.Line(angle.corner, angle.to);
    }
    return Inset(rect, 2);
}

void DrawPaletteRamp(const DialogDrawing& drawing, const Gradient& gradient, int32_t selectedStop) {
    const RECT area = AreaOf(drawing.bounds);
    const int32_t border = area.bottom - kMarkerStripHeight;
    Ink(drawing.dc, RGB(200, 200, 200), true).Rectangle(area);
    const auto port = DrawInto(drawing.dc);
    DrawRampStrip(
        DrawSunkenFrame(drawing.dc, {area.left + kStripMargin, area.top, area.right - kStripMargin, border}),
        gradient);
    DrawRampMarkers(DrawSunkenFrame(drawing.dc, {area.left, border, area.right, area.bottom}), gradient,
                    selectedStop);
}

// There is no object here: neither its outline, nor points on it.
void DrawGradientPreview(const DialogDrawing& drawing, Gradient gradient) {
    gradient.Set(kGradientRelativePoints, false);
    if (gradient->kind == kGradientShape) gradient->kind = kGradientRectangular;
    const auto [left, top, right, bottom] = DrawSunkenFrame(drawing.dc, AreaOf(drawing.bounds));
    const Box square{{double(left), double(top)}, {double(right), double(bottom)}};
    const auto port = DrawInto(drawing.dc);
    DrawPixels(gradient, {square, square, {}}, {top, left, bottom, right}, true);
}

POINT PointerIn(int32_t item) {
    POINT point;
    GetCursorPos(&point);
    ScreenToClient(host->GetDialogItemWindow(Palette().window, item), &point);
    return point;
}

#include "TOOLPROJ/pixelfx/Adjust/CurveGraph.h"

#include <algorithm>

ShortRect CurveGraph::Inside() const {
    return {int16_t(bounds.top + 1), int16_t(bounds.left + 1), int16_t(bounds.bottom - 1),
            int16_t(bounds.right - 1)};
}

CurvePoint CurveGraph::PixelToCurveValue(ShortPoint pixel) const {
    const ShortRect inside = Inside();
    const int32_t width = std::max(inside.right - inside.left, 1);
    const int32_t height = std::max(inside.bottom - inside.top, 1);
    const int32_t across = std::clamp(pixel.h - inside.left, 0, width - 1);
    const int32_t up = std::clamp(inside.bottom - pixel.v, 1, height);
    if (percent) return {int16_t(255 - up * 255 / height), int16_t(255 - across * 255 / width)};
    return {int16_t(up * 255.0 / height + 0.5), int16_t(across * 255.0 / width + 0.5)};
}

ShortPoint CurveGraph::CurveValueToPixel(CurvePoint value) const {
    const ShortRect inside = Inside();
    const double across = value.input * (inside.right - inside.left) / 255.0 + 0.5;
    const double down = (255 - value.output) * (inside.bottom - inside.top) / 255.0 + 0.5;
    if (percent) return {int16_t(inside.bottom - down), int16_t(inside.right - across)};
    return {int16_t(inside.top + down), int16_t(inside.left + across)};
}

ShortPoint CurveGraph::SnapTo(CurvePoint value) const {
    const int32_t across = value.input * (bounds.right - bounds.left) / 255;
    const int32_t up = value.output * (bounds.bottom - bounds.top) / 255;
    if (percent) return {int16_t(bounds.top + up), int16_t(bounds.right - across)};
    return {int16_t(bounds.bottom - up), int16_t(bounds.left + across)};
}

static void Fill(HDC dc, int32_t top, int32_t left, int32_t bottom, int32_t right, int32_t color) {
    const ShortRect rect{int16_t(top), int16_t(left), int16_t(bottom), int16_t(right)};
    host->FillRectangle(dc, &rect, nullptr, color);
}

static void DrawGrid(HDC dc, const ShortRect& inside) {
    const int32_t halfWidth = (inside.right - inside.left) / 2;
    const int32_t halfHeight = (inside.bottom - inside.top) / 2;
    for (const int32_t across : {halfWidth / 2, halfWidth, halfWidth + halfWidth / 2}) {
        const int32_t column = inside.left + across;
        Fill(dc, inside.top, column, inside.bottom, column + 1, kColorGrid);
    }
    for (const int32_t down : {halfHeight / 2, halfHeight, halfHeight + halfHeight / 2}) {
        const int32_t row = inside.top + down;
        Fill(dc, row, inside.left, row + 1, inside.right, kColorGrid);
    }
}

void DrawCurveGraph(HDC dc, const CurveGraph& graph, const CurveChannel& channel, int16_t mode) {
    const ShortRect inside = graph.Inside();
    host->FrameRectangle(dc, &graph.bounds, nullptr, kColorFrame);
    host->FillRectangle(dc, &inside, nullptr, kColorGround);
    DrawGrid(dc, inside);

    const uint8_t* map = mode == kPencilMode ? channel.pencilMap : channel.curveMap;
    const int32_t width = inside.right - inside.left;
    for (int32_t i = 0; i < width; ++i) {
        const int16_t level = int16_t(i * 255 / width);
        const int32_t row = graph.CurveValueToPixel({map[level], level}).v;
        const int32_t column = graph.percent ? inside.right - 1 - i : inside.left + i;
        Fill(dc, row, column, row + 1, column + 1, kColorFrame);
    }
    if (mode == kPencilMode) return;
    for (int32_t i = 0; i < channel.pointCount; ++i) {
        const ShortPoint place = graph.CurveValueToPixel(channel.points[i]);
        Fill(dc, place.v - 1, place.h - 1, place.v + 2, place.h + 1, kColorFrame);
    }
}

#include "TOOLPROJ/rasterio/Preview/Handlers.h"

#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/User.h"
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/kits/tools/Labels.h"
#include "TOOLPROJ/kits/tools/PixelMaps.h"

#include <cmath>

namespace {
constexpr int16_t kOriginBitmap = 80;
constexpr struct {
    int32_t item;
    int16_t bitmap;
} kButtonBitmaps[] = {
    {kTileModeSingleButtonID, 10},    {kTileModeVerticalButtonID, 20}, {kTileModeHorizontalButtonID, 30},
    {kTileModeFourTiledButtonID, 40}, {kMagnifyButtonID, 50},          {kDropperToggleButtonID, 60},
    {kDropperOverrideButtonID, 70},
};

// Along one axis: which pixels of the image a tile shows, and where.
struct Shown {
    int32_t first, end;
    double from, to;
};
Shown FindShownPart(int32_t imageExtent, int32_t tileExtent, double origin, double magnification) {
    const double extent = imageExtent * magnification;
    if (extent < tileExtent) {
        const double from = std::trunc((tileExtent - extent) / 2);
        return {0, imageExtent, from, from + extent};
    }
    // The last pixel may be cut off, so that all are of one size.
    const int32_t first = std::clamp(int32_t(origin), 0, imageExtent - 1);
    const int32_t end = std::min(first + int32_t(std::ceil(tileExtent / magnification)), imageExtent);
    return {first, end, 0, (end - first) * magnification};
}

void DrawImageIntoMap(const ExportPreviewState& state, ImageRef image, PreviewPixelMap& map) {
    constexpr uint8_t kLightSquares = 255, kDarkSquares = 224;
    const Shown rows = FindShownPart(image->height, map.bounds.bottom, state.origin.v, state.magnification);
    const Shown columns = FindShownPart(image->width, map.bounds.right, state.origin.h, state.magnification);
    // The squares don't look out from under the image's edge.
    PixelRect squares{int32_t(rows.from), int32_t(columns.from), int32_t(rows.to), int32_t(columns.to)};
    if (squares.bottom - squares.top > 1 && squares.right - squares.left > 1)
        squares = {squares.top + 1, squares.left + 1, squares.bottom - 1, squares.right - 1};
    FillCheckerboard(&map, squares, kLightSquares, kDarkSquares);

    const PixelMapDrawing drawing(map);
    if (drawing.status != kNoError) return;
    const ReplacedValue area(image->area, {rows.first, columns.first, rows.end, columns.end});
    const auto fixed = [](double pixels) { return Fixed(pixels * kFixedOne); };
    DrawImageInRect(image, {}, {fixed(rows.from), fixed(columns.from), fixed(rows.to), fixed(columns.to)});
}

void DrawTileImage(const ExportPreviewState& state, const CPreviewTile& tile, const DialogDrawing& drawing) {
    const ShortRect& bounds = drawing.bounds;
    const PixelRect all{0, 0, bounds.bottom - bounds.top, bounds.right - bounds.left};
    PreviewPixelMap map{};
    if (!hostGlobals->currentView || AllocatePixelMap(&map, all, kRgbMode) != kNoError) return;
    const OnExit dispose([&] { DisposePixelMap(&map); });
    const COLORREF face = GetSysColor(COLOR_BTNFACE);
    for (ptrdiff_t plane = 0; plane < 3; ++plane)
        std::fill_n(map.baseAddr + plane * map.planeBytes, map.planeBytes, uint8_t(face >> 8 * plane));
    if (const ImageRef image = tile.GetTileImage()) DrawImageIntoMap(state, image, map);

    constexpr int32_t kInPixels = 0, kWithPlainPen = 1;
    host->PushDrawingPort(drawing.dc, kInPixels, kWithPlainPen);
    DisplayPixelMap(map, all, bounds.top, bounds.left);
    host->PopDrawingPort(0);
}

void DrawTileBorder(bool isActive, const DialogDrawing& drawing) {
    constexpr uint8_t kActiveColor[] = {100, 100, 200};
    DrawBevelFrame(drawing.dc, drawing.bounds, 3, !isActive, isActive ? kActiveColor : nullptr);
}

void DrawToolButton(ExportPreviewState& state, int32_t item, int16_t bitmap, const DialogDrawing& drawing) {
    DrawBitmapButton(drawing.dc, drawing.bounds, bitmap, state.buttonState[item], 1);
    const bool isChosen = item == ButtonOfTileMode(state.tileMode) ||
                          (item == kDropperToggleButtonID && state.dropperMode == DropperMode::Toggle) ||
                          (item == kDropperOverrideButtonID && state.dropperMode == DropperMode::Override);
    if (isChosen) DrawBevelFrame(drawing.dc, drawing.bounds, 1, true, nullptr);
}

void DrawPickedColorSwatch(const ExportPreviewState& state, const DialogDrawing& drawing) {
    const RGBColor color = state.pickedColor.ColorValueToRGB();
    host->FillRectangle(drawing.dc, &drawing.bounds, &color, kColorGiven);
    DrawBevelFrame(drawing.dc, drawing.bounds, 1, true, nullptr);
}
} // namespace

void DrawPreviewItem(ExportPreviewState& state, int32_t item, const DialogDrawing& drawing) {
    if (IsTileItem(item, kTileImage)) {
        ShowChanges(state);
        DrawTileImage(state, state.FindTile(item), drawing);
    }
    if (IsTileItem(item, kTileBorder)) DrawTileBorder(state.FindTile(item).id == state.activeTile, drawing);
    if (item == kPixelColorOwnerDrawID) DrawPickedColorSwatch(state, drawing);
    if (item == kPreviewOriginOwnerDrawID)
        BlitResourceBitmap(drawing.dc, &drawing.bounds, kOriginBitmap, SRCCOPY, true);
    for (const auto [button, bitmap] : kButtonBitmaps)
        if (item == button) DrawToolButton(state, item, bitmap, drawing);
}

void DrawColorCell(ExportPreviewState& state, const DialogDrawing& drawing) {
    const CPaletteColorList& palette = state.GetActiveTile().palette;
    if (size_t(drawing.cell - 1) >= palette.size()) return;
    const CPaletteColorValue& color = palette[size_t(drawing.cell - 1)];
    const RGBColor rgb = color.ColorValueToRGB();
    const auto [top, left, bottom, right] = drawing.bounds;
    const ShortRect inner{top, left, int16_t(bottom - 1), int16_t(right - 1)};
    host->FillRectangle(drawing.dc, &drawing.bounds, nullptr, kColorFrame);
    host->FillRectangle(drawing.dc, &inner, &rgb, kColorGiven);
    if (color.isTransparent || (state.pointerItem && color.Equals(state.pickedColor)))
        host->FrameRectangle(drawing.dc, &drawing.bounds, nullptr, kColorGround);
}

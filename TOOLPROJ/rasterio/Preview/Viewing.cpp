#include "TOOLPROJ/rasterio/Preview/Handlers.h"

#include "TOOLPROJ/kits/tools/Dialogs.h"

#include <cmath>
#include <cstdio>

namespace {
constexpr int32_t kPanCursor = 2, kZoomOutCursor = 20, kZoomInCursor = 21;
constexpr int32_t kMostZoomPower = 5; // of two, in and out

int32_t ZoomCommandFromPower(int32_t power) {
    return power + kMostZoomPower + 1;
}
int32_t ZoomPowerFromCommand(int32_t command) {
    return command - kMostZoomPower - 1;
}

void ShowPoint(const ExportPreviewState& state, int32_t item, ImagePoint point) {
    char text[32];
    std::snprintf(text, sizeof text, "(%d,%d)", int32_t(point.h), int32_t(point.v));
    host->SetDialogItemText(state.dialog, item, text);
    host->DrawDialogItem(state.dialog, item);
}

// In pixels of the screen.
ImagePoint MiddleOfTile(const ExportPreviewState& state) {
    const ShortRect area = state.RectOf(kTopLeftTile + kTileImage);
    return {(area.bottom - area.top) / 2.0, (area.right - area.left) / 2.0};
}

// What lies at a point of the tiles comes into their middle.
void Zoom(ExportPreviewState& state, double magnification, ImagePoint point) {
    if (std::abs(std::ilogb(magnification)) > kMostZoomPower) return;
    const ImagePoint middle = MiddleOfTile(state);
    const double before = std::exchange(state.magnification, magnification);
    state.SetPreviewOrigin({state.origin.v + point.v / before - middle.v / magnification,
                            state.origin.h + point.h / before - middle.h / magnification});
    ShowZoomAndOrigin(state);
    state.InvalidateTiles(kTileImage);
}

bool ClicksZoom(ExportPreviewState& state) {
    return QueryHostFlag() || state.buttonState[kMagnifyButtonID] == kButtonPressed;
}

void PanPreview(ExportPreviewState& state, int32_t item, ShortPoint start) {
    const ImagePoint firstOrigin = state.origin;
    while (host->IsMouseStillDown()) {
        host->SetCursorShape(kPanCursor);
        ShortPoint point;
        GetMousePointInWindow(state.dialog, &point, item);
        const ImagePoint before = state.origin;
        state.SetPreviewOrigin({firstOrigin.v + std::trunc((start.v - point.v) / state.magnification),
                                firstOrigin.h + std::trunc((start.h - point.h) / state.magnification)});
        if (state.origin == before) continue;
        ShowZoomAndOrigin(state);
        state.InvalidateTiles(kTileImage);
        host->DrawDialogItem(state.dialog, item);
    }
    host->SetCursorShape(kArrowCursor);
}

bool IsPointerOverTiles(const ExportPreviewState& state) {
    ShortPoint point;
    ShortRect bounds;
    host->GetMousePosition(&point);
    host->GetWindowBounds(state.dialog, &bounds);
    return point.h >= bounds.left && point.h < bounds.right && point.v >= bounds.top &&
           point.v < bounds.bottom - kControlsHeight;
}
} // namespace

void AddZoomItems(MenuRef menu) {
    for (int32_t power = kMostZoomPower; power >= -kMostZoomPower; --power) {
        const std::string text = std::to_string(std::ldexp(100.0, power)).substr(0, 4) + " %";
        AddCommandMenuItem(menu, text.c_str(), 0, ZoomCommandFromPower(power), 0);
    }
}

void ShowZoomAndOrigin(ExportPreviewState& state) {
    int32_t index;
    if (FindMenuItemByCommand(host->GetDialogItemMenu(state.dialog, kMagnificationPopUpMenuID),
                              ZoomCommandFromPower(std::ilogb(state.magnification)), &index))
        host->SetDialogItemValue(state.dialog, kMagnificationPopUpMenuID, index);
    ShowPoint(state, kPreviewOriginStaticBoxID, state.origin);
}

void OnZoomChosen(ExportPreviewState& state, int32_t command) {
    Zoom(state, std::ldexp(1.0, ZoomPowerFromCommand(command)), MiddleOfTile(state));
}

void ToggleMagnifier(ExportPreviewState& state) {
    BitmapButtonState& button = state.buttonState[kMagnifyButtonID];
    while (button == kButtonPressed && host->IsMouseStillDown()) {
    }
    button = button == kButtonPressed ? kButtonRaised : kButtonPressed;
    host->DrawDialogItem(state.dialog, kMagnifyButtonID);
}

void OnTileImageMouseDown(ExportPreviewState& state, int32_t item, ShortPoint point) {
    if (IsDropperOn(state) && !QueryHostFlag()) return TrackDropperInImage(state, item, point);
    if (ClicksZoom(state))
        return Zoom(state, state.magnification * (host->IsConstrainKeyDown() ? 0.5 : 2),
                    {double(point.v), double(point.h)});
    if (state.activeTile != state.FindTile(item).id) {
        state.activeTile = state.FindTile(item).id;
        FillSettingsItems(state);
    }
    state.InvalidateTiles(kTileBorder);
    state.InvalidateTiles(kTileImage);
    PanPreview(state, item, point);
}

void OnTileImageMouseMove(ExportPreviewState& state, int32_t item, ShortPoint point) {
    const CPreviewTile& active = state.GetActiveTile();
    const bool isActive = item == active.id + kTileImage;
    if (GetEffectiveDropperMode(state) == DropperMode::Off || QueryHostFlag())
        host->SetCursorShape(!ClicksZoom(state)           ? kArrowCursor
                             : host->IsConstrainKeyDown() ? kZoomOutCursor
                                                          : kZoomInCursor);
    else if (isActive)
        active.IsTileGif() ? SetDropperCursor(state) : host->SetCursorShape(kArrowCursor);
    const ImagePoint pixel = state.PreviewPointToImage(point);
    ShowPoint(state, kPreviewMouseStaticBoxID, pixel);
    if (isActive)
        UpdatePickedColor(state,
                          CPaletteColorValue(active.GetTilePixelColor(int32_t(pixel.v), int32_t(pixel.h))));
}

void OnZoomKeyDown(ExportPreviewState& state, const DialogKey& key) {
    if (IsPointerOverTiles(state) && key.modifiers & kControlKey)
        host->SetCursorShape(key.modifiers & kConstrainKey ? kZoomOutCursor : kZoomInCursor);
}

void OnZoomKeyUp(ExportPreviewState& state, const DialogKey& key) {
    if (IsPointerOverTiles(state) && (key.code == kCodeShift || key.code == kCodeControl))
        host->SetCursorShape(QueryHostFlag() ? kZoomInCursor : kArrowCursor);
}

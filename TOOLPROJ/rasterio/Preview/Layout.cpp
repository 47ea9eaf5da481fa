#include "TOOLPROJ/rasterio/Preview/Handlers.h"

#include "Platform/Windows/Modules.h"
#include "Platform/Windows/User.h"
#include "TOOLPROJ/kits/tools/Rectangles.h"

#include <cmath>
#include <cstdio>

namespace {
constexpr int32_t kModeButtons[] = {kTileModeSingleButtonID, kTileModeHorizontalButtonID,
                                    kTileModeVerticalButtonID, kTileModeFourTiledButtonID};

// In the order of their offsets in the PANE resource.
constexpr TilePart kTileControls[] = {kTileSizeText,      kTileSettingsPopUp, kTileShowPreviewBox,
                                      kTileSettingButton, kTileColorCount,    kTileColorsLabel};

ShortRect Inset(const ShortRect& rect, int32_t top, int32_t sides, int32_t bottom) {
    return {int16_t(rect.top + top), int16_t(rect.left + sides), int16_t(rect.bottom - bottom),
            int16_t(rect.right - sides)};
}

// Height and width.
ShortPoint ComputeTileSize(const ExportPreviewState& state) {
    const ShortRect all = state.RectOf(0);
    const int32_t rows = state.IsTileVisible(kBottomLeftTile) ? 2 : 1,
                  columns = state.IsTileVisible(kTopRightTile) ? 2 : 1;
    return {int16_t((all.bottom - all.top - kControlsHeight) / rows),
            int16_t((all.right - all.left) / columns)};
}

// The upper tiles have their controls above the image, the lower ones below it.
void PlaceTileItems(const ExportPreviewState& state, int32_t id, const ShortRect& frame,
                    const CResourceValue& offsets) {
    const bool isUpper = id < kBottomLeftTile;
    const ShortRect border = isUpper ? Inset(frame, 63, 3, 3) : Inset(frame, 8, 3, 58),
                    image = Inset(border, 3, 3, 3);
    host->SetDialogItemRect(state.dialog, id + kTileFrame, &frame);
    host->SetDialogItemRect(state.dialog, id + kTileBorder, &border);
    host->SetDialogItemRect(state.dialog, id + kTileImage, &image);
    const int32_t controlsTop = isUpper ? frame.top + 5 : frame.bottom - 50;
    int32_t pair = 0;
    for (const TilePart part : kTileControls) {
        const int32_t offset = offsets.GetResourcePair(pair++);
        host->MoveDialogItem(state.dialog, id + part, frame.left + (offset >> 16),
                             controlsTop + int16_t(offset));
    }
}

void ShowTileItems(ExportPreviewState& state, CPreviewTile& tile) {
    const bool isVisible = state.IsTileVisible(tile.id);
    for (const TilePart part :
         {kTileFrame, kTileImage, kTileSettingsPopUp, kTileShowPreviewBox, kTileSettingButton, kTileBorder})
        state.Show(tile.id + part, isVisible);
    state.Show(tile.id + kTileSizeText, isVisible && tile.showPreview);
    for (const TilePart part : {kTileColorCount, kTileColorsLabel})
        state.Show(tile.id + part, isVisible && tile.showPreview && tile.IsTileGif());
}
} // namespace

void MeasureInPixels(HWND dialog) {
    constexpr int32_t kUnits = 800;
    RECT scale{0, 0, kUnits, kUnits};
    MapDialogRect(dialog, &scale);
    const auto across = [&](int32_t pixels) {
        return int16_t(std::lround(double(pixels) * kUnits / scale.right));
    };
    const auto down = [&](int32_t pixels) {
        return int16_t(std::lround(double(pixels) * kUnits / scale.bottom));
    };
    for (HWND control = GetWindow(dialog, GW_CHILD); control; control = GetWindow(control, GW_HWNDNEXT)) {
        ShortRect rect;
        host->GetDialogItemRect(dialog, GetDlgCtrlID(control), &rect);
        MoveWindow(control, across(rect.left), down(rect.top), across(rect.right - rect.left),
                   down(rect.bottom - rect.top), FALSE);
    }
    RECT inner, outer;
    GetClientRect(dialog, &inner);
    GetWindowRect(dialog, &outer);
    SetWindowPos(dialog, {}, 0, 0, outer.right - outer.left - inner.right + across(inner.right),
                 outer.bottom - outer.top - inner.bottom + down(inner.bottom),
                 SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
}

void LayoutTiles(ExportPreviewState& state) {
    constexpr int kOffsetsResource = 100;
    CResourceValue offsets;
    offsets.LoadFromResource(moduleInstance, MAKEINTRESOURCEA(kOffsetsResource), "PANE");
    offsets.ParseResourcePairs();
    const auto [height, width] = ComputeTileSize(state);
    for (CPreviewTile& tile : state.tiles) {
        const bool isRight = tile.id == kTopRightTile || tile.id == kBottomRightTile;
        ShortRect frame{0, 0, height, width};
        MoveRectTo(&frame, int16_t(isRight ? width + 1 : 0),
                   int16_t(tile.id >= kBottomLeftTile ? height + 1 : 0));
        PlaceTileItems(state, tile.id, frame, offsets);
        ShowTileItems(state, tile);
    }
    state.SetPreviewOrigin(state.origin);
    host->InvalidateDialogItem(state.dialog, 0);
}

void UpdateTileInfo(ExportPreviewState& state, CPreviewTile& tile) {
    char size[32];
    std::snprintf(size, sizeof size, "%.2f K", tile.encodedSize / 1024.0);
    host->SetDialogItemValue(state.dialog, tile.id + kTileShowPreviewBox, tile.showPreview);
    host->SetDialogItemText(state.dialog, tile.id + kTileSizeText, size);
    host->SetDialogItemText(state.dialog, tile.id + kTileColorCount,
                            std::to_string(tile.palette.size()).c_str());
    state.Enable(tile.id + kTileSettingsPopUp, tile.showPreview);
    state.Enable(tile.id + kTileSettingButton, tile.showPreview);
    ShowTileItems(state, tile);
    host->InvalidateDialogItem(state.dialog, tile.id + kTileImage);
    UpdateSettingButton(state, tile);
}

int32_t ButtonOfTileMode(TileMode mode) {
    return kModeButtons[mode - kOneTile];
}

TileMode TileModeOfButton(int32_t item) {
    const auto found = std::ranges::find(kModeButtons, item);
    return TileMode(found == std::end(kModeButtons) ? 0 : kOneTile + (found - kModeButtons));
}

void SwitchTileMode(ExportPreviewState& state, TileMode mode) {
    if (mode == state.tileMode) return;
    state.tileMode = mode;
    if (!state.IsTileVisible(state.activeTile)) state.activeTile = kTopLeftTile;
    LayoutTiles(state);
    for (CPreviewTile& tile : state.tiles) UpdateTileInfo(state, tile);
    FillSettingsItems(state);
    ShowZoomAndOrigin(state);
}

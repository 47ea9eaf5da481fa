#include "TOOLPROJ/rasterio/Preview/Handlers.h"

#include "TOOLPROJ/kits/tools/Dialogs.h"
#include "TOOLPROJ/kits/tools/MenuText.h"
#include "TOOLPROJ/rasterio/Web/Engine.h"

namespace {
constexpr int32_t kToggleCursor = 4280, kOverrideCursor = 4290;

void ApplyDropperToColor(ExportPreviewState& state, int32_t index, bool marks) {
    CPreviewTile& tile = state.GetActiveTile();
    if (state.dropperMode == DropperMode::Override)
        for (CPaletteColorValue& color : tile.palette) color.isTransparent = false;
    tile.SetColorTransparentAt(index, marks);
    state.Render(tile, true);
    ShowTileAndSettings(state, tile);
    host->DrawDialogItem(state.dialog, tile.id + kTileImage);
    SetDropperCursor(state);
}

// Applies the dropper to a colour of the palette, and to each further one that the drag meets: these are
// marked or unmarked as the first one was. `indexAt` answers -1 where there is none.
template <class IndexAt>
void TrackDropper(ExportPreviewState& state, int32_t item, int32_t first, IndexAt indexAt) {
    if (first < 0 || !IsDropperOn(state)) return;
    const bool marks =
        state.dropperMode == DropperMode::Override || !state.GetActiveTile().IsColorTransparentAt(first);
    ApplyDropperToColor(state, first, marks);
    for (int32_t last = first; host->IsMouseStillDown();) {
        ShortPoint point;
        GetMousePointInWindow(state.dialog, &point, item);
        const int32_t index = indexAt(point);
        if (index >= 0 && index != std::exchange(last, index)) ApplyDropperToColor(state, index, marks);
    }
}
} // namespace

DropperMode GetEffectiveDropperMode(ExportPreviewState& state) {
    const CPreviewTile& tile = state.GetActiveTile();
    if (!tile.IsTileGif()) return DropperMode::Off; // the droppers are hidden, and clicks choose a tile
    return tile.Gif().transparencyMode ? DropperMode::ByChannel : state.dropperMode;
}

bool IsDropperOn(ExportPreviewState& state) {
    const DropperMode mode = GetEffectiveDropperMode(state);
    return mode == DropperMode::Toggle || mode == DropperMode::Override;
}

void SelectDropper(ExportPreviewState& state, DropperMode mode) {
    state.dropperMode = GetEffectiveDropperMode(state) == mode ? DropperMode::Off : mode;
    for (const auto& [item, itsMode] : {std::pair(kDropperToggleButtonID, DropperMode::Toggle),
                                        std::pair(kDropperOverrideButtonID, DropperMode::Override)}) {
        state.buttonState[item] = state.dropperMode == itsMode ? kButtonPressed : kButtonRaised;
        host->DrawDialogItem(state.dialog, item);
    }
}

void SetDropperCursor(ExportPreviewState& state) {
    if (!IsDropperOn(state)) return host->SetCursorShape(kArrowCursor);
    host->SetModuleCursor(moduleInstance,
                          state.dropperMode == DropperMode::Toggle ? kToggleCursor : kOverrideCursor);
}

void TrackColorTable(ExportPreviewState& state, int32_t firstCell) {
    TrackDropper(state, kColorTableGridItemID, firstCell - 1, [&](ShortPoint point) {
        return host->FindListCellAt(state.dialog, kColorTableGridItemID, point.h, point.v) - 1;
    });
}

void TrackDropperInImage(ExportPreviewState& state, int32_t item, ShortPoint first) {
    const CPreviewTile& tile = state.GetActiveTile();
    const ImageRef image = tile.GetTileImage();
    if (!tile.IsTileGif() || !image) return;
    const int32_t height = image->height, width = image->width;
    const auto indexAt = [&](ShortPoint point) {
        const auto [v, h] = state.PreviewPointToImage(point);
        if (v < 0 || v >= height || h < 0 || h >= width) return -1;
        return tile.palette.FindPaletteColor(
            CPaletteColorValue(tile.GetTilePixelColor(int32_t(v), int32_t(h))));
    };
    TrackDropper(state, item, indexAt(first), indexAt);
}

void UpdatePickedColor(ExportPreviewState& state, const CPaletteColorValue& color) {
    if (color.Equals(std::exchange(state.pickedColor, color))) return;
    host->InvalidateDialogItem(state.dialog, kPixelColorOwnerDrawID);
    host->InvalidateDialogItem(state.dialog, kColorTableGridItemID);
}

void OnColorCellHover(ExportPreviewState& state, int32_t cell) {
    if (IsDropperOn(state)) SetDropperCursor(state);
    const CPaletteColorList& palette = state.GetActiveTile().palette;
    UpdatePickedColor(state,
                      size_t(cell - 1) < palette.size() ? palette[size_t(cell - 1)] : CPaletteColorValue());
}

void AddChannelTransparencyItems(ExportPreviewState& state) {
    const ImageRef image = state.request.source;
    const MenuRef menu = host->GetDialogItemMenu(state.dialog, kTransparencyModePopUpMenuID);
    for (int32_t i = host->GetModeChannelCount(image->mode); i < image->channelCount; ++i) {
        char name[256];
        hostGlobals->hostServices->imageDocs->GetImageDocChannelName(image, i, name);
        AddCommandMenuItem(menu, MenuTextOfName(name).c_str(), 0, image->channels[i].id, 0);
    }
}

void OnTransparencyModeChosen(ExportPreviewState& state, int32_t channelId) {
    CPreviewTile& tile = state.GetActiveTile();
    const GifFields before = tile.Gif();
    SetGifTransparencyMode(tile.Gif(), channelId);
    const bool keepsPalette = tile.Gif().maxColors == before.maxColors;
    if (!tile.isStale && state.Render(tile, keepsPalette) != kNoError) tile.Gif() = before;
    ShowTileAndSettings(state, tile);
}

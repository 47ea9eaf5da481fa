// What the preview's dialog does, by the file that has it.
#pragma once

#include "TOOLPROJ/rasterio/Preview/State.h"

// ---- Layout.cpp: where the tiles lie, and their texts

constexpr int32_t kControlsHeight = 130; // pixels below the tiles

// Gives the dialog and its items the template's measures as pixels.
void MeasureInPixels(HWND dialog);
void LayoutTiles(ExportPreviewState& state);
void UpdateTileInfo(ExportPreviewState& state, CPreviewTile& tile);

// The button of a mode, and the mode of a button: 0 for other items.
int32_t ButtonOfTileMode(TileMode mode);
TileMode TileModeOfButton(int32_t item);
void SwitchTileMode(ExportPreviewState& state, TileMode mode);

// ---- Drawing.cpp

void DrawPreviewItem(ExportPreviewState& state, int32_t item, const DialogDrawing& drawing);
void DrawColorCell(ExportPreviewState& state, const DialogDrawing& drawing);

// ---- Viewing.cpp: zooming and panning

constexpr int32_t kArrowCursor = 1;

void AddZoomItems(MenuRef menu);
void ShowZoomAndOrigin(ExportPreviewState& state);
void OnZoomChosen(ExportPreviewState& state, int32_t command);
void ToggleMagnifier(ExportPreviewState& state);
void OnTileImageMouseDown(ExportPreviewState& state, int32_t item, ShortPoint point);
void OnTileImageMouseMove(ExportPreviewState& state, int32_t item, ShortPoint point);
void OnZoomKeyDown(ExportPreviewState& state, const DialogKey& key);
void OnZoomKeyUp(ExportPreviewState& state, const DialogKey& key);

// ---- Controls.cpp: the settings of the active tile

void DeclareSettingsItems(HWND dialog);
// Shows the controls of its format, and hides the others.
void FillSettingsItems(ExportPreviewState& state);
// The same and the tile's own texts.
void ShowTileAndSettings(ExportPreviewState& state, CPreviewTile& tile);
// Somebody looks: stale tiles are rendered, and what came of it is shown.
void ShowChanges(ExportPreviewState& state);
// For a field, check box or pop-up of either format; nothing for other items.
void OnSettingChanged(ExportPreviewState& state, int32_t item);
void OnFormatChosen(ExportPreviewState& state);
void OnShowPreview(ExportPreviewState& state, int32_t item);

// ---- Transparency.cpp: the droppers, the colour table and the channels

DropperMode GetEffectiveDropperMode(ExportPreviewState& state);
bool IsDropperOn(ExportPreviewState& state);
void SelectDropper(ExportPreviewState& state, DropperMode mode);
void SetDropperCursor(ExportPreviewState& state);
void TrackColorTable(ExportPreviewState& state, int32_t firstCell);
void TrackDropperInImage(ExportPreviewState& state, int32_t item, ShortPoint first);
void OnColorCellHover(ExportPreviewState& state, int32_t cell);
void UpdatePickedColor(ExportPreviewState& state, const CPaletteColorValue& color);
void AddChannelTransparencyItems(ExportPreviewState& state);
void OnTransparencyModeChosen(ExportPreviewState& state, int32_t channelId);

// ---- SettingNames.cpp: the named settings

void AddSettingNames(MenuRef menu);
void UpdateSettingButton(ExportPreviewState& state, const CPreviewTile& tile);
void OnNamedSettingChosen(ExportPreviewState& state, int32_t item);
void OnSettingButton(ExportPreviewState& state, int32_t item);

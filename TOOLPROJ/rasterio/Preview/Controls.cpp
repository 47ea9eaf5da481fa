#include "TOOLPROJ/rasterio/Preview/Handlers.h"

#include "TOOLPROJ/kits/tools/Dialogs.h"

#include <cmath>
#include <tuple>

namespace {
constexpr int32_t kJpegItems[] = {kQualityStaticTextID,    kQualityEditTextID,       kProgressiveCheckBoxID,
                                  kDownSamplingCheckBoxID, kOptimizedJPEGCheckBoxID, kSmoothingStaticTextID,
                                  kSmoothingEditTextID};
constexpr int32_t kGifItems[] = {kOptimizedCheckBoxID,        kInterlacedCheckBoxID, kColorTableGridItemID,
                                 kMaxColorsStaticTextID,      kMaxColorsComboBoxID,  kDitherCheckBoxID,
                                 kDitherAmountEditTextID,     kPaletteStaticTextID,  kPalettePopUpMenuID,
                                 kTransparencyModePopUpMenuID};

// The controls whose value is a field as it is.
template <class Fields> struct PlainControl {
    int32_t item;
    int32_t Fields::*field;
};
constexpr PlainControl<JpegFields> kJpegControls[] = {
    {kSmoothingEditTextID, &JpegFields::smoothing},
    {kProgressiveCheckBoxID, &JpegFields::progressive},
    {kDownSamplingCheckBoxID, &JpegFields::downsampling},
    {kOptimizedJPEGCheckBoxID, &JpegFields::optimized},
};
constexpr PlainControl<GifFields> kGifControls[] = {
    {kPalettePopUpMenuID, &GifFields::palette},
    {kDitherCheckBoxID, &GifFields::dither},
    {kOptimizedCheckBoxID, &GifFields::optimized},
    {kInterlacedCheckBoxID, &GifFields::interlaced},
};

constexpr struct NumberField {
    int16_t item;
    int32_t minimum, maximum;
} kNumberFields[] = {
    {kQualityEditTextID, 0, 100}, {kSmoothingEditTextID, 0, 6}, {kDitherAmountEditTextID, 1, 100}};

void FillJpegItems(HWND dialog, const JpegFields& jpeg) {
    host->SetDialogItemValue(dialog, kQualityEditTextID, std::round(jpeg.quality * 100));
    for (const auto [item, field] : kJpegControls) host->SetDialogItemValue(dialog, item, jpeg.*field);
}

void FillColorTable(HWND dialog, const CPreviewTile& tile) {
    host->SetDialogListCount(dialog, kColorTableGridItemID, int32_t(tile.palette.size()));
    host->DrawDialogItem(dialog, kColorTableGridItemID);
}

void FillGifItems(const ExportPreviewState& state, const CPreviewTile& tile) {
    const HWND dialog = state.dialog;
    const GifFields& gif = tile.Gif();
    for (const auto [item, field] : kGifControls) host->SetDialogItemValue(dialog, item, gif.*field);
    if (gif.dither)
        host->SetDialogItemValue(dialog, kDitherAmountEditTextID, std::round(gif.ditherAmount * 100));
    state.Enable(kDitherAmountEditTextID, gif.dither);
    host->SetDialogItemText(dialog, kMaxColorsComboBoxID, std::to_string(gif.maxColors).c_str());
    FillColorTable(dialog, tile);
    int32_t index;
    FindMenuItemByCommand(host->GetDialogItemMenu(dialog, kTransparencyModePopUpMenuID), gif.transparencyMode,
                          &index);
    host->SetDialogItemValue(dialog, kTransparencyModePopUpMenuID, std::max(index, 1));
}

// A number beyond its limits stays in the field, where Export finds it.
bool IsInRange(int32_t item, double value) {
    const NumberField* field = std::ranges::find(kNumberFields, item, &NumberField::item);
    return field == std::end(kNumberFields) || (value >= field->minimum && value <= field->maximum);
}

void TakeValue(int32_t item, double value, JpegFields& jpeg, GifFields& gif) {
    if (item == kQualityEditTextID) jpeg.quality = float(value / 100);
    if (item == kDitherAmountEditTextID) gif.ditherAmount = float(std::trunc(value) / 100);
    if (item == kMaxColorsComboBoxID) SetGifMaxColors(gif, int32_t(value));
    for (const auto [control, field] : kJpegControls)
        if (control == item) jpeg.*field = int32_t(value);
    for (const auto [control, field] : kGifControls)
        if (control == item) gif.*field = int32_t(value);
}
} // namespace

void DeclareSettingsItems(HWND dialog) {
    constexpr int32_t kFirstCountText = 5015, kLastCountText = 5020;
    for (const auto [item, minimum, maximum] : kNumberFields) {
        const DialogItemSpec spec{
            .item = item, .minimum = minimum * kFixedOne, .maximum = maximum * kFixedOne, .decimals = 0};
        host->AddNumberItem(dialog, &spec);
    }
    for (const int32_t item : {kProgressiveCheckBoxID, kDownSamplingCheckBoxID, kOptimizedJPEGCheckBoxID,
                               kOptimizedCheckBoxID, kInterlacedCheckBoxID, kDitherCheckBoxID})
        host->AddCheckBoxItem(dialog, item);
    host->AddComboBoxItem(dialog, kMaxColorsComboBoxID, moduleInstance, kFirstCountText, kLastCountText, 1,
                          256);
}

void FillSettingsItems(ExportPreviewState& state) {
    const CPreviewTile& tile = state.GetActiveTile();
    host->SetDialogItemValue(state.dialog, kFormatPopUpMenuID, tile.kind);
    for (const int32_t item : kJpegItems) state.Show(item, !tile.IsTileGif());
    for (const int32_t item : kGifItems) state.Show(item, tile.IsTileGif());
    tile.IsTileGif() ? FillGifItems(state, tile) : FillJpegItems(state.dialog, tile.Jpeg());
    for (const int32_t item : {kDropperToggleButtonID, kDropperOverrideButtonID})
        state.Show(item, tile.IsTileGif() && GetEffectiveDropperMode(state) != DropperMode::ByChannel);
}

void ShowTileAndSettings(ExportPreviewState& state, CPreviewTile& tile) {
    UpdateTileInfo(state, tile);
    FillSettingsItems(state);
}

// A number that is being typed stays in its field, unless the tile took its settings back.
void ShowChanges(ExportPreviewState& state) {
    const CPreviewTile& active = state.GetActiveTile();
    const auto settings = [&] { return std::tuple(active.kind, active.Jpeg(), active.Gif()); };
    const auto before = settings();
    if (!state.UpdateVisibleTiles()) return;
    for (CPreviewTile& tile : state.tiles) UpdateTileInfo(state, tile);
    if (settings() != before)
        FillSettingsItems(state);
    else if (active.IsTileGif())
        FillColorTable(state.dialog, active);
}

void OnSettingChanged(ExportPreviewState& state, int32_t item) {
    const double value = std::clamp(host->GetDialogItemValue(state.dialog, item), -1e6, 1e6);
    if (!IsInRange(item, value)) return;
    CPreviewTile& tile = state.GetActiveTile();
    const std::pair before(tile.Jpeg(), tile.Gif());
    TakeValue(item, value, tile.Jpeg(), tile.Gif());
    if (before == std::pair(tile.Jpeg(), tile.Gif())) return;
    tile.isStale = true;
    ShowTileAndSettings(state, tile);
}

void OnFormatChosen(ExportPreviewState& state) {
    CPreviewTile& tile = state.GetActiveTile();
    const int32_t before =
        std::exchange(tile.kind, int32_t(host->GetDialogItemValue(state.dialog, kFormatPopUpMenuID)));
    if (tile.kind == before) return;
    tile.isStale = true;
    ShowTileAndSettings(state, tile);
}

void OnShowPreview(ExportPreviewState& state, int32_t item) {
    CPreviewTile& tile = state.FindTile(item);
    tile.showPreview = host->GetDialogItemValue(state.dialog, item) != 0;
    tile.isStale = true;
    ShowTileAndSettings(state, tile);
}

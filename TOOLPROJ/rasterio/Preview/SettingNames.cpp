#include "TOOLPROJ/rasterio/Preview/Handlers.h"

#include "TOOLPROJ/kits/tools/Dialogs.h"
#include "TOOLPROJ/kits/tools/MenuText.h"

namespace {
constexpr int32_t kOKText = 5010, kCancelText = 5011, kNamePrompt = 5013, kNameTitle = 5014,
                  kDeletePrompt = 5029;

// All four list the stored settings in their order.
template <class Change> void ChangeMenus(ExportPreviewState& state, Change change) {
    for (const CPreviewTile& tile : state.tiles) {
        change(host->GetDialogItemMenu(state.dialog, tile.id + kTileSettingsPopUp));
        UpdateSettingButton(state, tile);
    }
}

void RemoveNamedSettingFromDialog(ExportPreviewState& state, int32_t index) {
    if (host->ShowAlert(LoadResString(kDeletePrompt), LoadResString(kOKText), LoadResString(kCancelText),
                        "") != 1)
        return;
    if (RemoveNamedSetting(index) == kNoError)
        ChangeMenus(state, [&](MenuRef menu) { host->RemoveMenuItem(menu, index + 1); });
}

void AddNamedSettingFromDialog(ExportPreviewState& state, const CPreviewTile& tile) {
    char name[sizeof JpegExportSettings::name] = {};
    if (!host->AskForText(LoadResString(kNamePrompt), LoadResString(kOKText), LoadResString(kCancelText),
                          name, sizeof name, LoadResString(kNameTitle)))
        return;
    std::unique_ptr<CNamedValue> setting = tile.CopyTileSettings();
    if (setting->SetValueName(CStringValue(name)) == kNoError &&
        AddNamedSetting(std::move(setting)) == kNoError)
        ChangeMenus(state,
                    [&](MenuRef menu) { AddCommandMenuItem(menu, MenuTextOfName(name).c_str(), 0, 0, 0); });
}
} // namespace

void AddSettingNames(MenuRef menu) {
    for (int32_t index = 0; const std::unique_ptr<CNamedValue> setting = GetNamedSetting(index); ++index)
        AddCommandMenuItem(menu, MenuTextOfName(setting->GetValueName().GetStringText()).c_str(), 0, 0, 0);
}

void UpdateSettingButton(ExportPreviewState& state, const CPreviewTile& tile) {
    const int32_t index = FindNamedSetting(tile.GetTileSettings());
    host->SetDialogItemValue(state.dialog, tile.id + kTileSettingsPopUp, index + 1);
    host->SetDialogItemText(state.dialog, tile.id + kTileSettingButton, index >= 0 ? "-" : "+");
}

void OnNamedSettingChosen(ExportPreviewState& state, int32_t item) {
    const std::unique_ptr<CNamedValue> setting =
        GetNamedSetting(int32_t(host->GetDialogItemValue(state.dialog, item)) - 1);
    if (!setting) return;
    CPreviewTile& tile = state.FindTile(item);
    tile.SelectTileSettings(*setting);
    tile.isStale = true;
    ShowTileAndSettings(state, tile);
}

void OnSettingButton(ExportPreviewState& state, int32_t item) {
    const CPreviewTile& tile = state.FindTile(item);
    const int32_t index = FindNamedSetting(tile.GetTileSettings());
    index >= 0 ? RemoveNamedSettingFromDialog(state, index) : AddNamedSettingFromDialog(state, tile);
}

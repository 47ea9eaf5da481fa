// The two buttons for tabs: the kind of new stops, and the list of the stops that there are.
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/kits/tools/FixedRatios.h"
#include "TOOLPROJ/typesheet/Bar/Bar.h"
#include "TOOLPROJ/typesheet/Bar/Items.h"
#include "TOOLPROJ/typesheet/NamedChange.h"
#include "TOOLPROJ/typesheet/Ruler/Strip.h"
#include "TOOLPROJ/typesheet/Ruler/TabsDialog.h"
#include "TOOLPROJ/typesheet/Ruler/Windows.h"

#include <algorithm>

namespace {
constexpr int32_t kTabList = 3054; // the dialog, and its item
constexpr WORD kKindPictures = 2330;

double InDocumentUnits(Fixed position) {
    return ComputeFixedRatio(position, hostGlobals->currentDocument->measuringUnit);
}

void DrawTabListEntry(const DialogDrawing& row, const MergedTab& tab) {
    const int left = row.bounds.left, top = row.bounds.top + 2;
    host->DrawResourceBitmap(row.dc, moduleInstance,
                             kTabPicture + tab.stop.kind + (tab.isMixed ? kMixedPictures : 0), left + 4, top,
                             kDrawMarker);
    const std::string text =
        Formatted("%.2f", InDocumentUnits(tab.stop.position)) + (tab.stop.leader[0] ? "..." : "");
    const int saved = SaveDC(row.dc);
    SelectObject(row.dc, host->GetDialogFont());
    SetBkMode(row.dc, TRANSPARENT);
    TextOutA(row.dc, left + 16, top, text.c_str(), int(text.size()));
    RestoreDC(row.dc, saved);
}

uint8_t TabListProc(HWND dialog, int32_t, uint32_t message, void* data) {
    constexpr int32_t kRowWidth = 58, kRowHeight = 16;
    const auto& tabs = *static_cast<const std::vector<MergedTab>*>(host->GetDialogUserData(dialog));
    if (message == kMsgDialogInit) {
        host->AddListItem(dialog, kTabList, nullptr, kRowWidth, kRowHeight, int32_t(tabs.size()));
        host->SetDialogItemValue(dialog, kTabList, std::max(SelectedMarker(), 0));
    }
    if (const auto* row = static_cast<const DialogDrawing*>(data); message == kMsgDialogDrawCell)
        DrawTabListEntry(*row, tabs[size_t(row->cell - 1)]);
    return message == kMsgDialogInit || message == kMsgDialogDrawCell;
}

StopNumber FindStop(const std::vector<Tabs>& tabs, const TabStop& stop) {
    for (size_t i = 0; i < tabs.size(); i++)
        if (const auto found = std::ranges::find(tabs[i].stops, stop); found != tabs[i].stops.end())
            return {i, int32_t(found - tabs[i].stops.begin()) + 1};
    return {};
}
} // namespace

void UpdateTabsToolbar(HWND bar) {
    const std::optional<ParagraphRuler> ruler = ReadParagraphRuler();
    const std::vector<MergedTab> mergedTabs =
        ruler ? MergeParagraphTabs(ruler->tabs) : std::vector<MergedTab>();
    const RulerToolBar& buttons = ToolBarsOf(bar).tabsBar;
    buttons.EnableButton(kTabListButton, !mergedTabs.empty());
    if (mergedTabs.empty()) return buttons.SetButtonText(kTabListButton, " 0.00");
    const auto selected = size_t(SelectedMarker() - 1);
    const TabStop& stop = mergedTabs[selected < mergedTabs.size() ? selected : 0].stop;
    buttons.SetButtonText(kTabListButton, Formatted("%5.2f", InDocumentUnits(stop.position)));
    buttons.SetButtonImage(kTabListButton, stop.kind);
}

void ShowTabKindMenu(HWND bar) {
    RulerToolBarSet& set = ToolBarsOf(bar);
    const BitmapPopupMenu menu(kFirstTabKind, "mmmmm", kKindPictures, {16, 16});
    const ReplacedValue shown(set.tabKindMenu, &menu);
    set.tabsBar.PressButton(kTabKindButton, true);
    menu.Show(bar, set.tabsBar.PointBelow(kTabKindButton));
    set.tabsBar.PressButton(kTabKindButton, false);
}

void ShowTabListPopup(HWND bar) {
    const std::optional<ParagraphRuler> ruler = ReadParagraphRuler();
    std::vector<MergedTab> mergedTabs = ruler ? MergeParagraphTabs(ruler->tabs) : std::vector<MergedTab>();
    if (mergedTabs.empty()) return;
    const POINT below = ToolBarsOf(bar).tabsBar.PointBelow(kTabListButton);
    const auto row = size_t(host->RunPopupPicker(moduleInstance, kTabList, 70, 90, TabListProc, below.x - 11,
                                                 below.y + 10, &mergedTabs));
    if (row < 1 || row > mergedTabs.size() || !MayChangeRulerText()) return;
    MakeNamedChange(kTextUndoTabs, [&] {
        const RulerTextEdit edit;
        RunTabsDialog(ruler->tabs, FindStop(ruler->tabs, mergedTabs[row - 1].stop));
    });
    RefreshRulers(true);
}

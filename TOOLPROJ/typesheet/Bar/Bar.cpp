#include "TOOLPROJ/typesheet/Bar/Bar.h"

#include "TOOLPROJ/typesheet/Attributes/Apply.h"
#include "TOOLPROJ/typesheet/Attributes/Gather.h"
#include "TOOLPROJ/typesheet/Bar/Items.h"
#include "TOOLPROJ/typesheet/Module.h"
#include "TOOLPROJ/typesheet/Palette/StyleLists.h"
#include "TOOLPROJ/typesheet/Ruler/Windows.h"
#include "TOOLPROJ/typesheet/Texts.h"

#include <algorithm>
#include <cctype>

namespace {
constexpr double kLargestSize = 10000, kTooMuchSpace = 1000;

std::map<uint32_t, RulerToolBarSet> toolBarSets; // by their bars
bool newBarsShowStyles = false;

void CreateRulerToolBars(HWND bar) {
    RulerToolBarSet& set = toolBarSets[bar.Number()];
    set.rowBar.LayOutButtons(bar, "oo");
    set.alignmentBar.LayOutButtons(bar, "|oooo|");
    set.styleBar.LayOutButtons(bar, "|xxxxxxxxxxxp|");
    set.colourBar.LayOutButtons(bar, "|ccc|v");
    set.tabsBar.LayOutButtons(bar, "vv|");
    set.tabsBar.SetButtonWidth(kTabListButton, 58);
    set.tabsBar.SetButtonImage(kTabKindButton, NewTabKind());
    host->GetDialogItemRect(bar, kColourBar, &set.colourBarHome);
}

void DeclareFields(HWND bar) {
    host->AddComboBoxItem(bar, kFontField, moduleInstance, 0, 0, 0, 0);
    FillFontCombo(bar);
    host->AddComboBoxItem(bar, kSizeField, moduleInstance, kTextFirstSize, kTextLastSize, 1, kLargestSize);
    const DialogItemSpec leading{kLeadingField, kItemNumber, 0, 999 * kFixedOne, kFixedOne / 2, 2};
    const DialogItemSpec kerning{kKerningField,   kItemNumber,   -100 * kFixedOne,
                                 100 * kFixedOne, kFixedOne / 2, 2};
    host->AddNumberItem(bar, &leading);
    host->AddNumberItem(bar, &kerning);
    for (const BarItem list : {kParagraphStyleList, kTypeStyleList})
        host->AddPopUpMenuItem(bar, list, moduleInstance, 0, 0);
}

void ShowRow(HWND bar, bool showsStyles) {
    constexpr int kStylesRowShift = 158;
    RulerToolBarSet& set = ToolBarsOf(bar);
    newBarsShowStyles = set.showsStyles = showsStyles;
    set.rowBar.CheckButton(showsStyles ? kStylesRowButton : kTypeRowButton, true);
    for (const BarItem item : {kFontField, kSizeField, kLeadingField, kKerningField})
        ShowItem(bar, item, !showsStyles);
    set.styleBar.ShowToolBar(!showsStyles);
    for (const BarItem item : {kParagraphStyleLabel, kParagraphStyleList, kTypeStyleLabel, kTypeStyleList})
        ShowItem(bar, item, showsStyles);
    host->MoveDialogItem(bar, kColourBar, set.colourBarHome.left - (showsStyles ? kStylesRowShift : 0),
                         set.colourBarHome.top);
    UpdateRulerBar(bar);
}

// The installed font that shares most of its first letters with what was typed, and how many.
size_t CompleteFontName(const std::string& typed, std::string& name) {
    const Block<InstalledFont> fonts = host->GetInstalledFonts();
    size_t best = 0;
    for (size_t i = 1; i < size_t(host->GetBlockSize(fonts)) / sizeof(InstalledFont) && best < typed.size();
         i++) {
        const std::string font(reinterpret_cast<const char*>(fonts[i].name + 1), fonts[i].name[0]);
        const auto isSame = [](uint8_t first, uint8_t second) {
            return std::tolower(first) == std::tolower(second);
        };
        const auto shared = size_t(std::ranges::mismatch(typed, font, isSame).in1 - typed.begin());
        if (shared <= best || !IsListedFont(font)) continue;
        best = shared;
        name = font;
    }
    return best;
}

// The proposed rest is selected, so that typing goes on over it; Backspace takes a typed letter with it.
void AutoCompleteFontField(HWND bar) {
    std::string typed = ItemText(bar, kFontField), name;
    if (GetKeyState(VK_BACK) < 0 && !typed.empty()) typed.pop_back();
    const size_t matched = CompleteFontName(typed, name);
    host->SetDialogItemText(bar, kFontField, name.c_str());
    SendDlgItemMessageA(bar, kFontField, CB_SETEDITSEL, 0, MAKELPARAM(int(matched), int(name.size())));
}

void ApplyLeadingField(HWND bar, TypeAttributes attributes) {
    const double points = host->GetDialogItemValue(bar, kLeadingField);
    if (points < 0 || points >= kTooMuchSpace) return;
    if (points != 0 && attributes.leadingMode == kLeadingPercent) LeadingFromLine(attributes);
    attributes.leadingMode = points != 0 ? kLeadingPoints : kLeadingPercent;
    attributes.leading = points != 0 ? points : 100;
    attributes.fixedLeading = points;
    attributes.SetChanged(bit::kLeading);
    ApplyTypeOptions(attributes, true);
}

void ApplyKerningField(HWND bar, TypeAttributes attributes, bool isConfirmed) {
    const double points = host->GetDialogItemValue(bar, kKerningField);
    if (points < -attributes.size / 2 || points >= kTooMuchSpace) return;
    if (!attributes.IsValid(bit::kKerning) || points != attributes.kerning) {
        attributes.kerning = points;
        attributes.SetChanged(bit::kKerning);
        ApplyTypeOptions(attributes, false);
    }
    if (isConfirmed) SetFocus(host->GetMainWindow());
}

bool TakeKey(HWND bar, int32_t item, DialogKey& key) {
    const bool confirms = key.code == kCodeReturn || key.code == kCodeEnter || key.code == kCodeTab;
    key.handled = (item == kLeadingField || item == kKerningField) && (confirms || key.code == kCodeCancel);
    if (!key.handled) return false;
    if (!confirms) {
        SetFocus(host->GetMainWindow());
        host->SendNotification(kNotifyTextStyleApplied, nullptr);
    } else if (item == kLeadingField) {
        ApplyLeadingField(bar, GetCurrentTypeAttributes());
    } else {
        ApplyKerningField(bar, GetCurrentTypeAttributes(), true);
    }
    return true;
}

// Where stepping starts from in a field that says "auto".
void GiveDefaultLeading(HWND bar, DialogItemDefault& request) {
    TypeAttributes& attributes = GetCurrentTypeAttributes();
    const double size = host->GetDialogItemValue(bar, kSizeField);
    if (!HasAutoLeading(attributes) || size < 1 || size > kLargestSize) return;
    request.value = size * kUsualLeading;
    request.answered = 1;
    if (request.store) return;
    attributes.leadingMode = kLeadingPoints;
    attributes.leading = attributes.fixedLeading = request.value;
}

// Each button takes back its own setting.
void ToggleCase(TypeAttributes& attributes, CaseKind kind) {
    attributes.caseKind = attributes.caseKind == kind ? kCaseNormal : kind;
    attributes.SetChanged(bit::kCase);
}

void ToggleShift(TypeAttributes& attributes, int direction) {
    attributes.baselineShift =
        attributes.baselineShift * direction > 0 ? 0 : direction * attributes.UsualBaselineShift();
    attributes.SetChanged(bit::kBaseline);
}

// False when nothing is to be applied.
bool ChangeByItem(HWND bar, int32_t item, TypeAttributes& attributes) {
    if (item >= kFirstAlignment && item <= kLastAlignment) {
        attributes.justification = item - kFirstAlignment + kJustifyLeft;
        attributes.SetChanged(bit::kJustification);
        return true;
    }
    if (const FaceButton* face = std::ranges::find(kFaceButtons, item, &FaceButton::command);
        face != std::end(kFaceButtons)) {
        const RulerToolBar& buttons = ToolBarsOf(bar).styleBar;
        attributes.*face->field = buttons.IsButtonChecked(item);
        attributes.SetChanged(face->bits, !buttons.IsButtonIndeterminate(item));
        return true;
    }
    switch (item) {
    case kFontField:
        attributes.fontName[ItemText(bar, item).copy(attributes.fontName, sizeof attributes.fontName - 1)] =
            0;
        attributes.SetChanged(bit::kFont);
        return attributes.fontName[0];
    case kSizeField:
        attributes.size = host->ParseNumber(ItemText(bar, item).c_str());
        attributes.SetChanged(bit::kSize);
        return attributes.size >= 1 && attributes.size <= kLargestSize;
    case kPlainButton:
        attributes.MakePlain();
        return true;
    case kAllCapsButton:
    case kSmallCapsButton:
        ToggleCase(attributes, item == kAllCapsButton ? kCaseUpper : kCaseSmallCaps);
        return true;
    case kSuperscriptButton:
    case kSubscriptButton:
        ToggleShift(attributes, item == kSuperscriptButton ? -1 : 1);
        return true;
    case kBaselineButton:
        attributes.SetChanged(bit::kBaselineReset);
        return attributes.size > 1;
    case kParagraphStyleList:
    case kTypeStyleList: {
        const StylePair styles = StyleFromEntry(GetPopUpText(bar, item));
        ChooseStyles(attributes, styles.paragraph, styles.type, false);
        return true;
    }
    }
    return false;
}

void TakeHit(HWND bar, int32_t item) {
    if (item >= kFirstTabKind && item <= kLastTabKind) {
        NewTabKind() = int16_t(item - kFirstTabKind);
        return ToolBarsOf(bar).tabsBar.SetButtonImage(kTabKindButton, NewTabKind());
    }
    switch (item) {
    case kTypeRowButton:
    case kStylesRowButton:
        ShowRow(bar, item == kStylesRowButton);
        return void(SetFocus(host->GetMainWindow()));
    case kTextColourButton:
    case kBackgroundButton:
    case kFrameColourButton:
        ChooseTextColour(bar, BarItem(item));
        return ToolBarsOf(bar).colourBar.PressButton(item, false);
    case kFrameLineButton:
        ChooseTextFrameLine(bar);
        return ToolBarsOf(bar).colourBar.PressButton(item, false);
    case kTabKindButton:
        return ShowTabKindMenu(bar);
    case kTabListButton:
        return ShowTabListPopup(bar);
    }
    if (TypeAttributes attributes = GetCurrentTypeAttributes(); ChangeByItem(bar, item, attributes)) {
        ApplyTypeOptions(attributes, true);
        UpdateRulerBar(bar); // also when it was refused
    }
}

bool RulerBarMessage(HWND bar, const PaletteDialogMessage& message) {
    const int32_t item = message.item;
    switch (message.message) {
    case kMsgDialogItemHit:
        TakeHit(bar, item);
        return true;
    case kMsgDialogItemChanged:
        if (item == kFontField) AutoCompleteFontField(bar);
        if (item == kKerningField) ApplyKerningField(bar, GetCurrentTypeAttributes(), false);
        return true;
    case kMsgDialogKeyDown:
        return TakeKey(bar, item, *static_cast<DialogKey*>(message.data));
    case kMsgDialogItemDefault:
        if (item == kLeadingField) GiveDefaultLeading(bar, *static_cast<DialogItemDefault*>(message.data));
        return true;
    }
    return false;
}

LRESULT DrawColourBar(RulerToolBar& buttons, const NMCUSTOMDRAW& stage) {
    if (stage.dwDrawStage != CDDS_ITEMPOSTPAINT) return CDRF_NOTIFYITEMDRAW | CDRF_NOTIFYPOSTPAINT;
    if (stage.dwItemSpec >= kTextColourButton && stage.dwItemSpec <= kFrameColourButton &&
        !(stage.uItemState & CDIS_DISABLED))
        buttons.DrawSwatch(stage.hdc, int32_t(stage.dwItemSpec),
                           stage.uItemState & (CDIS_SELECTED | CDIS_CHECKED));
    return CDRF_DODEFAULT;
}

// A drop-down arrow works as the rest of its button does.
bool TakeNotice(HWND bar, const NMHDR& notice) {
    if (notice.code == TBN_DROPDOWN)
        SetWindowLongPtrA(bar, DWLP_MSGRESULT, TBDDRET_TREATPRESSED);
    else if (notice.code == NM_CUSTOMDRAW && notice.idFrom == kColourBar)
        SetWindowLongPtrA(
            bar, DWLP_MSGRESULT,
            DrawColourBar(ToolBarsOf(bar).colourBar, reinterpret_cast<const NMCUSTOMDRAW&>(notice)));
    else
        return false;
    return true;
}
} // namespace

RulerToolBarSet& ToolBarsOf(HWND bar) {
    return toolBarSets[bar.Number()];
}

void ResetRulerBars() {
    toolBarSets.clear();
    newBarsShowStyles = false;
}

void InitRulerBar(HWND bar) {
    CreateRulerToolBars(bar);
    DeclareFields(bar);
    ShowRow(bar, newBarsShowStyles);
}

void ForgetRulerBar(HWND bar) {
    toolBarSets.erase(bar.Number());
}

bool TakeBarMessage(HWND bar, UINT message, LPARAM lParam) {
    if (message == kPaletteDialogMessage)
        return RulerBarMessage(bar, *reinterpret_cast<const PaletteDialogMessage*>(lParam));
    if (message == WM_NOTIFY) return TakeNotice(bar, *reinterpret_cast<const NMHDR*>(lParam));
    const BitmapPopupMenu* const menu = ToolBarsOf(bar).tabKindMenu;
    if (!menu) return false;
    if (message == WM_MEASUREITEM) menu->MeasureItem(*reinterpret_cast<MEASUREITEMSTRUCT*>(lParam));
    if (message == WM_DRAWITEM) menu->DrawItem(*reinterpret_cast<const DRAWITEMSTRUCT*>(lParam));
    return message == WM_MEASUREITEM || message == WM_DRAWITEM;
}

void RefillFontLists() {
    for (const auto& [bar, set] : toolBarSets) FillFontCombo(HWND(bar));
}

#include "TOOLPROJ/typesheet/Ruler/TabsDialog.h"

#include "Platform/Windows/Gdi/CharacterSets.h"
#include "TOOLPROJ/kits/tools/FixedRatios.h"
#include "TOOLPROJ/kits/tools/TypedLetters.h"
#include "TOOLPROJ/typesheet/Module.h"
#include "TOOLPROJ/typesheet/Texts.h"

#include <algorithm>

namespace {
constexpr int16_t kTabsDialog = 3002;

enum Item : int16_t {
    kTopLine = 2200, // then the bottom, left and right lines of the frame
    kFirstKind = 2210,
    kLastKind = kFirstKind + kTabComma,
    kPosition = 2220,
    kUnit = 2221,
    kLeader = 2222,
    kDelete = 2224,
};

std::string UnitLabel() {
    constexpr int16_t kInches = 1;
    const DocumentRecord& document = *hostGlobals->currentDocument;
    if (document.unitCode == kInches) return LoadResString(kTextInches).GetResString();
    char name[sizeof(PascalString)];
    host->LengthPrefixedToText(document.unitName, name);
    return name;
}

void Init(HWND dialog, const TabStop& stop) {
    for (int i = 0; i < 4; i++)
        (i < 2 ? host->AddHorizontalLineItem : host->AddVerticalLineItem)(dialog, kTopLine + i);
    for (int item = kFirstKind; item <= kLastKind; item++) host->AddRadioButtonItem(dialog, item);
    host->GroupRadioButtons(dialog, kFirstKind, kLastKind);
    const DialogItemSpec position{
        kPosition, kItemNumber, 0, 4096 * kFixedOne, host->ConvertDoubleToFixed(0.01), 2};
    const DialogItemSpec leader{kLeader, kItemText, 0, 256 * kFixedOne};
    host->AddNumberItem(dialog, &position);
    host->AddNumberItem(dialog, &leader);
    host->AddButtonItem(dialog, kDelete);

    const char characters[] = {char(stop.leader[0]), char(stop.leader[1]), 0};
    host->SetDialogItemText(dialog, kUnit, UnitLabel().c_str());
    host->SetDialogItemValue(dialog, kFirstKind + stop.kind, 1);
    ShowLetters(dialog, kLeader, characters, characters[1] ? SHIFTJIS_CHARSET : ANSI_CHARSET);
    host->SetDialogItemValue(dialog, kPosition,
                             ComputeFixedRatio(stop.position, hostGlobals->currentDocument->measuringUnit));
}

void TakeLeader(HWND dialog, TabStop& stop) {
    const std::string text = ItemText(dialog, kLeader);
    const bool isPair = text.size() > 1 && gdi::IsLeadByte(text[0], CharacterSetIn(dialog, kLeader));
    stop.leader[0] = uint8_t(text[0]);
    stop.leader[1] = isPair ? uint8_t(text[1]) : 0;
}

uint8_t TabsDialogProc(HWND dialog, int32_t item, uint32_t message, void*) {
    TabStop& stop = *static_cast<TabStop*>(host->GetDialogUserData(dialog));
    if (message == kMsgDialogInit) return Init(dialog, stop), 1;
    if (message != kMsgDialogItemHit) return 0;
    if (item >= kFirstKind && item <= kLastKind) stop.kind = int16_t(item - kFirstKind);
    if (item == kPosition)
        stop.position =
            ScaleFixed(host->GetDialogItemValue(dialog, item), hostGlobals->currentDocument->measuringUnit);
    if (item == kLeader) TakeLeader(dialog, stop);
    if (item == kDelete) host->EndDialog(dialog, kDelete);
    return item >= kFirstKind;
}
} // namespace

void RunTabsDialog(std::vector<Tabs> tabs, StopNumber which) {
    TabStop stop = which.In(tabs);
    const int32_t answer = RunDialog(kTabsDialog, TabsDialogProc, &stop, kTextTabsTitle);
    if (answer <= 0) return;
    if (answer == kDelete) return ChangeTabStopInParagraphs(tabs, which, {});
    if (tabs.size() > 1) return ChangeTabStopInParagraphs(tabs, which, stop);
    tabs[0].stops[size_t(which.number - 1)] = stop; // it keeps its number
    ApplyTabs(tabs);
}

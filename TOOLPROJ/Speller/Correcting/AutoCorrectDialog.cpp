// The dialog of the typing rules and the list of replacements.
#include "Platform/Windows/Gdi.h"
#include "TOOLPROJ/Speller/Correcting/Replacements.h"
#include "TOOLPROJ/Speller/Correcting/Rules.h"
#include "TOOLPROJ/Speller/Fields.h"
#include "TOOLPROJ/Speller/Settings.h"
#include "TOOLPROJ/Speller/Texts.h"

namespace {
constexpr int16_t kAutoCorrectDialog = 503;
enum Item : int16_t {
    kFirstOption = 101,
    kWordItem = 106,
    kReplacementItem,
    kListItem,
    kAddItem,
    kDeleteItem,
    kTopLine = 112,
    kBottomLine,
    kLeftLine,
    kRightLine,
};
constexpr uint8_t AutoCorrectOptions::*kOptions[] = {
    &AutoCorrectOptions::twoInitialCapitals, &AutoCorrectOptions::capitalizeSentences,
    &AutoCorrectOptions::capitalizeDayNames, &AutoCorrectOptions::correctCapsLock,
    &AutoCorrectOptions::replaceAsYouType};
constexpr int16_t kRowWidth = 232, kRowHeight = 18, kWordColumn = 70, kIndent = 4;

struct Draft {
    AutoCorrectOptions optionsDraft = ReadAutoCorrectOptions();
    int32_t selectedRow = 0;
};

void OfferButtons(HWND dialog, bool adds, bool deletes) {
    (adds ? host->EnableDialogItem : host->DisableDialogItem)(dialog, kAddItem);
    (deletes ? host->EnableDialogItem : host->DisableDialogItem)(dialog, kDeleteItem);
}

void ShowList(HWND dialog, const Draft& draft) {
    host->SetDialogListCount(dialog, kListItem, CountReplacements());
    host->SetDialogItemValue(dialog, kListItem, draft.selectedRow);
}

void OpenDialog(HWND dialog, const Draft& draft) {
    host->AddGridItem(dialog, kListItem, nullptr, kRowWidth, kRowHeight, CountReplacements());
    for (int32_t item = kFirstOption; const auto option : kOptions) {
        host->AddCheckBoxItem(dialog, item);
        host->SetDialogItemValue(dialog, item++, draft.optionsDraft.*option != 0);
    }
    for (const int16_t item : {kWordItem, kReplacementItem}) AddTextField(dialog, item);
    host->SetDialogItemTextLimit(dialog, kWordItem, 31);
    for (const int32_t item : {kAddItem, kDeleteItem}) host->AddButtonItem(dialog, item);
    for (const int32_t item : {kTopLine, kBottomLine}) host->AddHorizontalLineItem(dialog, item);
    for (const int32_t item : {kLeftLine, kRightLine}) host->AddVerticalLineItem(dialog, item);
    OfferButtons(dialog, false, false);
}

void ReplaceFieldChanged(HWND dialog, Draft& draft) {
    if (const std::string word = TextOfItem(dialog, kWordItem); !word.empty()) {
        const bool isListed = LookupReplacement(word).has_value();
        OfferButtons(dialog, !isListed, isListed);
    }
    draft.selectedRow = 0;
    ShowList(dialog, draft);
}

void SelectPair(HWND dialog, Draft& draft, int32_t row) {
    if (const auto pair = ReplacementAt(row)) {
        host->SetDialogItemText(dialog, kWordItem, pair->first.c_str());
        host->SetDialogItemText(dialog, kReplacementItem, pair->second.c_str());
    }
    draft.selectedRow = row;
    ShowList(dialog, draft);
    OfferButtons(dialog, false, true);
}

void AddPair(HWND dialog, const Draft& draft) {
    const Status status = AddReplacement(TextOfItem(dialog, kWordItem), TextOfItem(dialog, kReplacementItem));
    if (status == kReplacementExists) ReportRefusal(kTextAddWord, kTextWordExists);
    if (status != kNoError) return;
    ShowList(dialog, draft);
    host->DisableDialogItem(dialog, kAddItem);
}

void DeletePair(HWND dialog, Draft& draft) {
    const auto selected = ReplacementAt(draft.selectedRow);
    if (!DeleteReplacement(selected ? selected->first : TextOfItem(dialog, kWordItem))) return;
    const int32_t count = CountReplacements();
    if (count < draft.selectedRow) SelectPair(dialog, draft, count);
    if (count == 0) host->DisableDialogItem(dialog, kDeleteItem);
    ShowList(dialog, draft);
}

void DrawPairRow(const DialogDrawing& row, const Draft& draft) {
    const auto [top, left, bottom, right] = row.bounds;
    const ShortRect line{top, int16_t(left + kWordColumn), int16_t(bottom + 1),
                         int16_t(left + kWordColumn + 1)};
    const ShortRect grown{int16_t(top - 1), int16_t(left - 2), int16_t(bottom + 2), int16_t(right + 2)};
    // The colour of the selection covers, and so comes first.
    if (row.cell == draft.selectedRow) host->FillRectangle(row.dc, &grown, nullptr, kColorSelected);
    if (const auto pair = ReplacementAt(row.cell)) {
        const int saved = SaveDC(row.dc);
        SelectObject(row.dc, host->GetDialogFont());
        SetBkMode(row.dc, TRANSPARENT);
        TextOutA(row.dc, left + kIndent, top + 1, pair->first.data(), int(pair->first.size()));
        TextOutA(row.dc, line.left + kIndent, top + 1, pair->second.data(), int(pair->second.size()));
        RestoreDC(row.dc, saved);
    }
    host->FrameRectangle(row.dc, &line, nullptr, kColorDark);
    host->FrameRectangle(row.dc, &grown, nullptr, kColorDark);
}

bool TakeItem(HWND dialog, int32_t item, Draft& draft) {
    if (item >= kFirstOption && item < kWordItem)
        draft.optionsDraft.*kOptions[item - kFirstOption] = host->GetDialogItemValue(dialog, item) != 0;
    if (item == kAddItem) AddPair(dialog, draft);
    if (item == kDeleteItem) DeletePair(dialog, draft);
    return item >= kFirstOption;
}

uint8_t AutoCorrectDialogProc(HWND dialog, int32_t item, uint32_t message, void* data) {
    auto& draft = *static_cast<Draft*>(host->GetDialogUserData(dialog));
    if (message == kMsgDialogItemHit) return TakeItem(dialog, item, draft);
    if (message == kMsgDialogInit)
        OpenDialog(dialog, draft);
    else if (message == kMsgDialogItemChanged && item == kWordItem)
        ReplaceFieldChanged(dialog, draft);
    else if (message == kMsgDialogCellClick)
        SelectPair(dialog, draft, static_cast<DialogCell*>(data)->cell);
    else if (message == kMsgDialogDrawCell)
        DrawPairRow(*static_cast<DialogDrawing*>(data), draft);
    else
        return 0;
    return 1;
}
} // namespace

void RunAutoCorrectDialog() {
    Draft draft;
    const DialogRecord record{moduleInstance, kAutoCorrectDialog, AutoCorrectDialogProc, &draft,
                              LoadResString(kTextAutoCorrectTitle)};
    if (host->RunModalDialog(&record))
        WriteSettingsRecord(kOptionsRecord, &draft.optionsDraft, sizeof draft.optionsDraft);
}

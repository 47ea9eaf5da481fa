#include "TOOLPROJ/Speller/Dictionaries/UserWords.h"

#include "Platform/Windows/Gdi.h"
#include "TOOLPROJ/Speller/Checking/Marks.h"
#include "TOOLPROJ/Speller/Checking/Scanner.h"
#include "TOOLPROJ/Speller/Dictionaries/Files.h"
#include "TOOLPROJ/Speller/Fields.h"
#include "TOOLPROJ/Speller/Texts.h"
#include "TOOLPROJ/kits/dictionary/TextLetters.h"
#include "TOOLPROJ/kits/texts/FontParts.h"

#include <algorithm>

namespace {
constexpr int16_t kUserWordsDialog = 502;
enum Item : int16_t { kAddItem = 552, kDeleteItem, kWordItem, kListItem };
constexpr int32_t kRowWidth = 150, kRowHeight = 18;

using UserWordRows = std::vector<std::string>;

std::optional<int> Learn(const std::string& word, int32_t wordClass) {
    if (HasOtherLetters(word)) {
        hostGlobals->doubleByteSystem ? ReportRefusal(kTextAddWord, kTextTwoByteCharacter)
                                      : Inform(kTextNeedsNoAdding);
        return {};
    }
    NoteDictionaryChange();
    const int result = Dictionary()->AddUserWordAs(ToDictionary(word), wordClass);
    if (result == kWordIsCorrect) Inform(kTextAlreadyThere);
    return result;
}

void FillUserWordRows(HWND dialog, UserWordRows& rows) {
    rows.clear();
    for (const WordEntry& entry : Dictionary()->userArea.SortedEntries())
        if (entry.wordClass == kClassUser) rows.push_back(ToText(entry.Written(), ""));
    host->SetDialogListCount(dialog, kListItem, int32_t(rows.size()));
    host->InvalidateDialogItem(dialog, kListItem);
    (rows.empty() ? host->DisableDialogItem : host->EnableDialogItem)(dialog, kDeleteItem);
}

// From 1; 0 for none.
void SelectRow(HWND dialog, const UserWordRows& rows, size_t row) {
    host->SetDialogItemValue(dialog, kListItem, double(row));
    if (row) host->SetDialogListScroll(dialog, kListItem, int32_t(row));
    host->SetDialogItemText(dialog, kWordItem, row ? rows[row - 1].c_str() : "");
}

void OpenDialog(HWND dialog, UserWordRows& rows) {
    AddTextField(dialog, kWordItem);
    for (const int32_t item : {kAddItem, kDeleteItem}) host->AddButtonItem(dialog, item);
    host->PositionDialogOver(dialog, host->GetActiveHostWindow());
    host->AddListItem(dialog, kListItem, nullptr, kRowWidth, kRowHeight, 0);
    FillUserWordRows(dialog, rows);
    SelectRow(dialog, rows, rows.empty() ? 0 : 1);
}

void AddTypedWord(HWND dialog, UserWordRows& rows) {
    const std::string word = TextOfItem(dialog, kWordItem);
    const std::optional<int> result = word.empty() ? std::nullopt : AddUserWord(word);
    if (!result || result == kWordIsCorrect) return;
    if (result != kWordAdded) return ShowFailure(kTextCannotAdd);
    FillUserWordRows(dialog, rows);
    const auto found = std::ranges::find(rows, ToDictionary(word), ToDictionary);
    SelectRow(dialog, rows, found == rows.end() ? 0 : size_t(found - rows.begin()) + 1);
}

void DeleteTypedWord(HWND dialog, UserWordRows& rows) {
    const int16_t result = Dictionary()->RemoveUserWord(ToDictionary(TextOfItem(dialog, kWordItem)));
    if (result != kWordRemoved) return ShowFailure(result == kWordIsUnknown ? kTextNotThere : kTextNotUsers);
    const auto selected = size_t(host->GetDialogItemValue(dialog, kListItem));
    FillUserWordRows(dialog, rows);
    SelectRow(dialog, rows, std::min(selected, rows.size()));
}

void DrawRow(const DialogDrawing& row, const UserWordRows& rows) {
    RECT place{row.bounds.left + 4, row.bounds.top + 1, row.bounds.right - 4, row.bounds.bottom - 1};
    const int saved = SaveDC(row.dc);
    SelectObject(row.dc, host->GetDialogFont());
    SetBkMode(row.dc, TRANSPARENT);
    DrawTextA(row.dc, rows[size_t(row.cell - 1)].c_str(), -1, &place, DT_SINGLELINE);
    RestoreDC(row.dc, saved);
}

uint8_t UserWordsDialogProc(HWND dialog, int32_t item, uint32_t message, void* data) {
    auto& rows = *static_cast<UserWordRows*>(host->GetDialogUserData(dialog));
    if (message == kMsgDialogInit) {
        OpenDialog(dialog, rows);
    } else if (message == kMsgDialogItemHit && item == kAddItem) {
        AddTypedWord(dialog, rows);
    } else if (message == kMsgDialogItemHit && item == kDeleteItem) {
        DeleteTypedWord(dialog, rows);
    } else if (message == kMsgDialogCellClick) {
        host->SetDialogItemText(dialog, kWordItem,
                                rows[size_t(static_cast<DialogCell*>(data)->cell - 1)].c_str());
        return 0; // the host selects the row
    } else if (message == kMsgDialogDrawCell) {
        DrawRow(*static_cast<DialogDrawing*>(data), rows);
    } else {
        return 0;
    }
    return 1;
}
} // namespace

std::optional<int> AddUserWord(const std::string& word) {
    return Learn(word, kClassUser);
}

std::optional<int> IgnoreWord(const std::string& word) {
    return Learn(word, kClassIgnored);
}

void RunUserWordsDialog() {
    UserWordRows rows;
    const DialogRecord record{moduleInstance, kUserWordsDialog, UserWordsDialogProc, &rows,
                              LoadResString(kTextAddedWordsTitle)};
    host->RunModalDialog(&record);
}

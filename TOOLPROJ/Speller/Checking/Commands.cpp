#include "TOOLPROJ/Speller/Checking/Commands.h"

#include "Platform/Windows/Gdi/CharacterSets.h"
#include "Platform/Windows/Kernel/CodePages.h"
#include "Platform/Windows/User.h"
#include "TOOLPROJ/Speller/Checking/Walk.h"
#include "TOOLPROJ/Speller/Dictionaries/Files.h"
#include "TOOLPROJ/Speller/Dictionaries/UserWords.h"
#include "TOOLPROJ/Speller/Fields.h"
#include "TOOLPROJ/Speller/Texts.h"

#include <algorithm>

namespace {
constexpr int16_t kCheckDialog = 501;
enum Item : int32_t { kReplaceItem = 251, kSkipItem, kIgnoreItem, kAddItem, kWordItem = 258, kContextItem };
constexpr int32_t kContextBefore = 10, kContextLength = 150;

struct ContinueState {
    int32_t remainingCount;
    Block<ObjectRef> objectList; // null when there is nothing to continue
};
static_assert(sizeof(ContinueState) == 8);

ContinueState& GetContinueState() {
    return *static_cast<ContinueState*>(host->GetVariableData(host->FindModuleVariable(kToolCodeSpeller, 0)));
}

void StoreContinueState(const std::vector<ObjectRef>& objects) {
    ContinueState& state = GetContinueState();
    host->DisposeBlock(state.objectList);
    state = {};
    if (objects.empty() || host->NewBlock(&state.objectList, int64_t(objects.size() * sizeof(ObjectRef))))
        return;
    std::ranges::copy(objects, static_cast<ObjectRef*>(state.objectList));
    state.remainingCount = int32_t(objects.size());
}

// The fields have no letters of double width.
std::string WrittenWord(const SpellCheck& check) {
    return NarrowFullWidthWord(check.word.In(check.context));
}

// Tabs and the ends of lines as blanks, and no soft hyphens.
std::string InOneLine(std::string text) {
    constexpr char kSoftHyphen = '\x1f';
    std::erase(text, kSoftHyphen);
    std::ranges::replace_if(
        text, [](char c) { return uint8_t(c) < ' '; }, ' ');
    return text;
}

// Where the first whole character from a place on begins. Only the paragraph's start tells pairs of bytes.
int32_t WholeFrom(int32_t place, std::string_view text, const CharacterSets& sets) {
    const auto end = int32_t(text.size());
    place = std::clamp(place, 0, end);
    auto at = int32_t(text.substr(0, size_t(place)).rfind('\r') + 1);
    while (at < place) at += gdi::IsLeadByte(text[size_t(at)], sets.At(at)) ? 2 : 1;
    return std::min(at, end);
}

void ShowContext(HWND dialog, const SpellCheck& check) {
    const CharacterSets sets(check.CurrentObject());
    const int32_t start = check.word.start, end = start + check.word.length;
    const int32_t first = WholeFrom(start - kContextBefore, check.context, sets),
                  last = WholeFrom(std::max(first + kContextLength, end), check.context, sets);
    const std::string before = InOneLine(TextForDialog(check.context, first, start, sets)),
                      word = NameToUTF8(WrittenWord(check));
    const std::string shown = before + word + InOneLine(TextForDialog(check.context, end, last, sets));
    TakeAllLetters(dialog, kContextItem);
    host->SetDialogItemText(dialog, kContextItem, shown.c_str());
    host->FocusDialogItem(dialog, kContextItem);
    host->SelectDialogItemText(dialog, kContextItem, int32_t(before.size()),
                               int32_t(before.size() + word.size()));
}

void FillSuggestions(HWND dialog, const SpellCheck& check) {
    host->AddComboBoxItem(dialog, kWordItem, moduleInstance, 0, 0, 0, 0);
    TakeAllLetters(dialog, kWordItem);
    const intptr_t record = host->GetWindowData(host->GetDialogItemWindow(dialog, kWordItem), GWLP_USERDATA);
    reinterpret_cast<DialogItemRecord*>(record)->tip = kTextChooseSuggestion;
    for (const std::string& suggestion : SuggestionsFor(WrittenWord(check)))
        host->AddDialogItemEntry(dialog, kWordItem,
                                 (suggestion.starts_with('-') ? ' ' + suggestion : suggestion).c_str());
    host->SetDialogItemText(dialog, kWordItem, WrittenWord(check).c_str());
}

// False at the end.
bool ShowNextMisspelling(HWND dialog, SpellCheck& check) {
    if (!check.FindNextMisspelling(true)) return false;
    FillSuggestions(dialog, check);
    ShowContext(dialog, check);
    return true;
}

// In a selection the check looks at the word again, which is correct by then unless another one was added.
void OnAddWord(const std::string& word, SpellCheck& check) {
    if (AddUserWord(word) && !check.isInSelection) check.SkipWord();
}

void OnIgnoreWord(const std::string& word, SpellCheck& check) {
    const std::optional<int> result = IgnoreWord(word);
    if (result && (!check.isInSelection || result == kWordIsCorrect)) check.SkipWord();
}

void OnCancelCheck(const SpellCheck& check) {
    StoreContinueState(check.checkObjects);
    host->DrawActiveText();
    host->LeaveTextEditing();
}

bool TakeButton(HWND dialog, int32_t item, SpellCheck& check) {
    if (item == kCancelItem) OnCancelCheck(check);
    if (item < kReplaceItem || item > kAddItem) return item != kCancelItem;
    const std::string word = TextOfItem(dialog, kWordItem);
    if (item == kReplaceItem) check.ReplaceWord(word);
    if (item == kSkipItem) check.SkipWord();
    if (item == kIgnoreItem) OnIgnoreWord(word, check);
    if (item == kAddItem) OnAddWord(word, check);
    if (ShowNextMisspelling(dialog, check)) return true;
    StoreContinueState(item == kSkipItem ? check.checkObjects : std::vector<ObjectRef>());
    host->EndDialog(dialog, 1);
    return true;
}

uint8_t SpellCheckDialogProc(HWND dialog, int32_t item, uint32_t message, void*) {
    auto& check = *static_cast<SpellCheck*>(host->GetDialogUserData(dialog));
    if (message == kMsgDialogItemHit) return TakeButton(dialog, item, check);
    if (message == kMsgDialogClose) hostGlobals->currentView->spellingState = -1;
    if (message != kMsgDialogInit) return 0;
    for (const int32_t button : {kReplaceItem, kAddItem, kSkipItem, kIgnoreItem})
        host->AddButtonItem(dialog, button);
    host->AddTextItem(dialog, kContextItem);
    ShowNextMisspelling(dialog, check);
    return 1;
}

void RunSpellCheck(SpellCheck check) {
    const bool hasMisspelling = check.FindNextMisspelling(false);
    const DialogRecord record{moduleInstance, kCheckDialog, SpellCheckDialogProc, &check,
                              LoadResString(kTextCheckTitle)};
    if (!hasMisspelling || host->RunModalDialog(&record)) Inform(kTextComplete);
}

bool HasSelectedCharacters() {
    return EditedText() && EditedText()->selectionStart != EditedText()->selectionEnd;
}

// -1 unless one text alone is selected.
ObjectRef SelectedText() {
    const ObjectRef object = host->CountMembers(kSelection) == 1 ? host->GetMember(kSelection, 0) : kNoObject;
    return IsTextObject(object) || IsToolTextObject(object) ? object : kNoObject;
}
} // namespace

void CheckDocumentCommand() {
    host->DrawActiveText();
    std::vector<ObjectRef> objects = CollectDocumentTexts(true);
    objects.empty() ? Inform(kTextComplete) : RunSpellCheck(SpellCheck(std::move(objects)));
}

void CheckSelectionCommand() {
    if (HasSelectedCharacters())
        RunSpellCheck(SpellCheck::OfEditedSelection());
    else if (SelectedText() != kNoObject)
        RunSpellCheck(SpellCheck::OfSelectedText(SelectedText()));
    else if (CurrentToolHasText())
        RunSpellCheck(SpellCheck(std::vector<ObjectRef>()));
}

void ContinueCheckCommand() {
    if (!CanContinueCheck()) return void(MessageBeep(0));
    host->DrawActiveText();
    const ObjectRef* const objects = GetContinueState().objectList;
    RunSpellCheck(SpellCheck(std::vector(objects, objects + GetContinueState().remainingCount)));
}

bool CanCheckSelection() {
    if (HasSelectedCharacters()) return true;
    return host->CountMembers(kSelection) == 1 ? SelectedText() != kNoObject : CurrentToolHasText();
}

bool CanContinueCheck() {
    return bool(GetContinueState().objectList);
}

void CreateContinueState() {
    const ContinueState none{};
    host->NewModuleDataVariable(kToolCodeSpeller, 0, 0, sizeof none, &none);
}

#include "TOOLPROJ/Find/Texts/Commands.h"

#include "Core/API/CurveFlowSuite.h"
#include "Platform/Windows/Gdi/CharacterSets.h"
#include "Platform/Windows/Kernel/CodePages.h"
#include "TOOLPROJ/Find/Palette/Items.h"
#include "TOOLPROJ/Find/TextIds.h"
#include "TOOLPROJ/Find/Texts/Search.h"
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/kits/owners/Undo.h"
#include "TOOLPROJ/kits/texts/FontParts.h"
#include "TOOLPROJ/kits/texts/Texts.h"
#include "TOOLPROJ/kits/tools/AcquiredSuite.h"

#include <utility>

namespace {
constexpr int32_t kWithCurrentAttributes = 0x40, kAllLines = -1, kRedrawText = 2;

TextSearch search;

struct PathTexts : AcquiredSuite<CurveFlowSuite> {
    PathTexts() : AcquiredSuite(CurveFlowSuite::kName, CurveFlowSuite::kVersion) {}
};

// Of several texts, and not by the user, who would want only that one to be searched.
bool HasSearchOpenedText() {
    const ObjectRef found = search.CurrentCandidate();
    return search.matchShown && search.candidates.size() > 1 &&
           (IsToolTextObject(found) ? IsPathTextActive() : EditedObject() == found);
}

void RestartIfDue() {
    if (!std::exchange(GetPaletteState().restartSearch, 0)) return;
    if (HasSearchOpenedText()) search.LeaveFoundText(IsToolTextObject(search.CurrentCandidate()));
    search.ResetSearch();
}

// Selects it in the current candidate; false when that can't be edited.
bool ShowMatch(Range match) {
    const ObjectRef object = search.CurrentCandidate();
    if (host->IsObjectEditLocked(object)) return false;
    if (!search.matchShown) ShowPageOf(object);
    if (IsToolTextObject(object)) {
        const PathTexts paths;
        if (paths) paths->SelectCurveText(object, match.start, match.end - match.start);
        return bool(paths);
    }
    if (object != EditedObject()) {
        host->InsertObject(object);
        if (object != EditedObject()) return false;
        host->BeginTextEdit(EditedText());
    }
    host->SetTextSelection(match.start, match.end, EditedText());
    return true;
}

void ApplyChangeAttributes(TextRecord& text, const TextFindSettings& settings) {
    if (!settings.HasChangeAttributes()) return;
    TextStyle& style = hostGlobals->pendingTextStyle;
    style.font = settings.changeFont;
    style.SetSize(host->ConvertDoubleToFixed(settings.changeSize));
    style.face = uint8_t(settings.changeStyle);
    hostGlobals->pendingTextStyleMask = (settings.changeFont ? kCharFont : 0) |
                                        (style.Size() ? kCharSize : 0) | (style.face ? kApplyFace : 0);
    const ReplacedValue wholeFace(hostGlobals->styleKeepBits, 0);
    host->ApplyPendingStyleToText(kWithCurrentAttributes, nullptr, 0, &text);
}

// As a text on a path counts them.
int32_t CountLetters(const std::string& text, uint8_t set) {
    return int32_t(IsInAllSets(text) ? text.size() : gdi::Decode(text, set).size());
}

// Signs such as ₽ are in few fonts, so what takes the place of one gets that of the letter beside it. 0 for
// other selections, whose font stays.
int16_t FontBesideSelectedSign(TextRecord& text) {
    const auto fontAt = [&](int32_t index) {
        TextStyle style;
        host->GetTextStyleAt(&text, index + 1, &style);
        return style.font;
    };
    const int32_t start = text.selectionStart;
    if (host->GetFontCharacterSet(fontAt(start)) != gdi::FURTHER_LETTERS_CHARSET) return 0;
    const bool beginsLine = start == 0 || CharactersIn(text)[size_t(start - 1)] == '\r';
    return fontAt(beginsLine ? text.selectionEnd : start - 1);
}

// One undoable change of the edited text, which is left to be laid out. Without a replacement the selection
// gets the attributes, and without those it is deleted. What has come of it stays selected. A caret, which
// the user has set somewhere since the match was shown, changes nothing.
bool ReplaceSelection(const std::string& replacement) {
    TextRecord& text = *EditedText();
    const TextFindSettings& settings = GetTextFindSettings();
    const int32_t start = text.selectionStart;
    if (start == text.selectionEnd) return false;
    UndoableChange change(LoadResString(kTextUndoChange), LoadResString(kTextRedoChange));
    if (change.Refusal()) return false;
    host->RecordTextDeletion();
    if (!replacement.empty()) {
        const int16_t fontBeside = FontBesideSelectedSign(text);
        if (IsInAllSets(replacement))
            host->InsertText(replacement.data(), int32_t(replacement.size()), &text);
        else
            ReplaceByLetters(text, ToUTF8(gdi::Decode(replacement, settings.changeSet)));
        host->SetTextSelection(start, text.selectionEnd, &text);
        if (fontBeside) {
            TextStyle style;
            host->GetTextStyleAt(&text, start + 1, &style);
            style.font = fontBeside;
            // With its type style, which it goes on following.
            host->SetTextStyle(kCharFont | kCharTypeStyle, &style, 0, &text);
        }
    } else if (!settings.HasChangeAttributes()) {
        host->DeleteSelectedText(&text);
    }
    ApplyChangeAttributes(text, settings);
    change.End();
    return true;
}

// False when nothing is selected, or there is no room for it.
bool ReplaceSelectedPathText(std::string replacement) {
    const PathTexts paths;
    if (!paths) return false;
    const UndoGroup oneStep;
    if (!IsInAllSets(replacement))
        replacement = ToUTF8(gdi::Decode(replacement, GetTextFindSettings().changeSet));
    return paths->ReplaceCurveText({}, replacement.empty() ? nullptr : replacement.c_str(), -1,
                                   int32_t(replacement.size())) == kNoError;
}

// Its editing begins and ends for each match, as one step with the change.
void ChangePathTextMatch(Range match, const std::string& replacement) {
    UndoableChange change(LoadResString(kTextUndoChange), LoadResString(kTextRedoChange));
    if (change.Refusal() || !ShowMatch(match)) return;
    if (IsPathTextActive() && (!replacement.empty() || !GetTextFindSettings().HasChangeAttributes()) &&
        ReplaceSelectedPathText(replacement))
        search.textPos = match.start + CountLetters(replacement, GetTextFindSettings().changeSet);
    search.LeaveFoundText(true);
    change.End();
}

// Frames of chains that were changed are added to `flowed`.
void ChangeMatch(Range match, const std::string& replacement, std::vector<ObjectRef>& flowed) {
    if (IsToolTextObject(search.CurrentCandidate())) return ChangePathTextMatch(match, replacement);
    if (!ShowMatch(match)) return;
    ReplaceSelection(replacement);
    search.textPos = EditedText()->selectionEnd;
    if (host->IsFlowedText(EditedText()) && (flowed.empty() || flowed.back() != EditedObject()))
        flowed.push_back(EditedObject());
}

// Chains flow only afterwards, or text would move into frames that are done, or be changed twice.
std::vector<ObjectRef> ChangeMatches() {
    const ReplacedValue withoutFlow(hostGlobals->textEditMode, 1);
    const TextFindSettings settings = GetTextFindSettings();
    const std::string pattern = ApplyEscapes(settings.findText, settings.findSet);
    const std::string replacement =
        pattern.empty() ? "" : ApplyEscapes(settings.changeText, settings.changeSet);
    const bool changes = !pattern.empty() || settings.HasChangeAttributes();
    std::vector<ObjectRef> flowed;
    search.candidateIndex = 0;
    search.textPos = -1;
    for (; const auto match = search.SearchText(pattern); host->StepProgress())
        if (changes) ChangeMatch(*match, replacement, flowed);
    return flowed;
}
} // namespace

void FindCommand() {
    RestartIfDue();
    const TextFindSettings settings = GetTextFindSettings();
    const std::string pattern = ApplyEscapes(settings.findText, settings.findSet);
    std::optional<Range> match = search.SearchText(pattern);
    while (match && !ShowMatch(*match)) match = search.SearchText(pattern); // that one can't be edited
    const bool isShown = match.has_value();
    if (isShown) search.matchShown = true;
    if (isShown && EditedText()) host->RevealTextSelection(EditedText());
    // Without a replacement they take away what is found.
    Enable(kChangeButton, isShown);
    Enable(kChangeAllButton, isShown && (*settings.findText || settings.HasChangeCriteria()));
    if (!match && !*settings.findText && !search.candidates.empty()) Enable(kFindButton, false);
}

void ChangeCommand() {
    const std::string replacement = GetTextFindSettings().changeText;
    if (EditedText() && !host->IsObjectEditLocked(EditedObject())) {
        if (ReplaceSelection(replacement) && EditedObject() == search.CurrentCandidate())
            search.textPos = EditedText()->selectionEnd;
        host->RelayoutText(EditedText());
        host->InvalidateTextArea(EditedText(), kAllLines, kAllLines, nullptr, kRedrawText);
        if (EditedText()) host->RevealTextSelection(EditedText());
    } else if (IsPathTextActive() && (!replacement.empty() || !GetTextFindSettings().HasChangeAttributes()) &&
               ReplaceSelectedPathText(replacement)) {
        const TextFindSettings& settings = GetTextFindSettings();
        search.textPos += CountLetters(replacement, settings.changeSet) -
                          CountLetters(ApplyEscapes(settings.findText, settings.findSet), settings.findSet);
    }
    EnableChangeButtons(false);
}

void ChangeAllCommand() {
    RestartIfDue();
    search.LeaveFoundText(false);
    if (!GetTextFindSettings().HasFindCriteria()) return;
    const PageRef page = Pages().GetCurrentPage();
    host->BeginProgress(LoadResString(kTextReplacing), 0);
    for (const ObjectRef frame : ChangeMatches())
        if (IsTextObject(frame) && host->InsertObject(frame) != -1) search.LeaveFoundText(false);
    ShowPage(page);
    host->EndProgress();
    EnableChangeButtons(false);
}

bool HasLeftMatch() {
    return search.matchShown && EditedObject() != search.CurrentCandidate();
}

#include "TOOLPROJ/Speller/Checking/Marks.h"

#include "Platform/Windows/Kernel.h"
#include "TOOLPROJ/Speller/Checking/Scanner.h"
#include "TOOLPROJ/Speller/Checking/Seams.h"
#include "TOOLPROJ/Speller/Dictionaries/Files.h"
#include "TOOLPROJ/Speller/Settings.h"
#include "TOOLPROJ/kits/iterator/ObjectIterator.h"
#include "TOOLPROJ/kits/owners/Scopes.h"

#include <algorithm>
#include <span>

namespace {
constexpr int32_t kRedrawText = 2;
constexpr int16_t kMostMarkedRuns = 30000; // of the 32,767 that a text can have; its own styles need some

// The word that reaches or holds the caret. Pairs of bytes can be told only from the paragraph's start.
std::optional<Word> WordAtCaret(std::string_view text, int32_t caret, bool takesRest) {
    if (!takesRest) text = text.substr(0, size_t(caret));
    int32_t position = caret;
    while (position > 0 && text[size_t(position - 1)] != '\r' && text[size_t(position - 1)] != ' ')
        --position;
    const PairTest hasPairs = PairsIn(EditedObject());
    while (auto word = NextWord(text, position, hasPairs, true)) {
        if (word->start > caret) break;
        if (word->start + word->length >= caret) return word;
    }
    return {};
}

void MarkMisspelled(TextRecord& text, int32_t start, int32_t end) {
    TextStyle mark{};
    mark.flags = kTextMisspelled;
    {
        const ReplacedValue marking(hostGlobals->markingMisspelling, 1), quiet(hostGlobals->textEditMode, 1);
        const ReplacedValue first(text.selectionStart, start), last(text.selectionEnd, end);
        host->SetTextStyle(kApplySetFlags, &mark, 0, &text);
    }
    if (text.selectionStart == text.selectionEnd) host->SetTextStyle(kApplyClearFlags, &mark, 0, &text);
}

void RedrawWordLines(TextRecord& text, int32_t start, int32_t end) {
    host->InvalidateTextArea(&text, host->FindLineOfPosition(&text, start, 0),
                             host->FindLineOfPosition(&text, end, 0), nullptr, kRedrawText);
}

bool IsMarked(const TextStyle& style) {
    return style.flags & kTextMisspelled;
}

bool HasMarkedPathText(ObjectRef object) {
    const CurveTextData* const record = PathTextOf(object);
    return record && std::ranges::any_of(std::span(record->Styles(), size_t(record->charArrayOffset)),
                                         IsMarked, &CurveStyleElement::style);
}

void RedrawMarkedObject(ObjectRef object) {
    bool hasMarks = false;
    if (host->GetObjectKind(object) == kObjKindGroup) {
        for (int32_t i = 0; i < host->CountMembers(object); ++i)
            RedrawMarkedObject(host->GetMember(object, i));
    } else if (IsTextObject(object)) {
        const TextObjectInfo info = InfoOfText(object);
        hasMarks =
            info.runs && std::ranges::any_of(std::span(info.styles, size_t(info.runs->styleCount)), IsMarked);
    } else if (IsToolTextObject(object)) {
        hasMarks = OwnerCode(host->GetObjectInfo(object, kInfoOwner)) == kToolCodePathtext &&
                   HasMarkedPathText(object);
    }
    if (hasMarks) host->InvalidateObject(object, true);
}
} // namespace

void MarkWordAtCaret(uint8_t key) {
    TextRecord& text = *EditedText();
    const std::string_view characters = CharactersIn(text);
    const int32_t caret = text.selectionStart;
    const int32_t passed = key == kKeyRight ? caret : key == kKeyLeft ? caret - 1 : -1;
    if (key == kKeyEscape ||
        (passed >= 0 && passed < text.length && IsWordCharacter(characters[size_t(passed)])))
        return;
    const std::optional<Word> word = WordAtCaret(characters, caret, key >= kKeyLeft && key <= kKeyDown);
    if (!word || !IsMisspelled(word->letters) ||
        IsForeign(*word, characters, CharacterSets(EditedObject())) ||
        IsPartOfCorrectWord(*word, EditedObject()) ||
        InfoOfText(EditedObject()).runs->runCount > kMostMarkedRuns)
        return;
    host->PrepareTextMarking(&text);
    MarkMisspelled(text, word->start, word->start + word->length);
    RedrawWordLines(text, word->start, word->start + word->length);
}

void NoteDictionaryChange() {
    const uint32_t now = GetTickCount();
    WriteSettingsRecord(kDictionaryStampRecord, &now, sizeof now);
    if (!host->HasActiveDocument()) return;
    CPageIterator iterator(Pages().GetCurrentPage(), false, false);
    ObjectRef object;
    for (IteratorPosition position; iterator.Next(&object, &position);) RedrawMarkedObject(object);
}

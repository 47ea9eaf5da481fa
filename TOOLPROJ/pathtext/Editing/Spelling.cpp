#include "TOOLPROJ/pathtext/Editing/Spelling.h"

#include "Core/API/SpellerSuite.h"
#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/Kernel.h"
#include "TOOLPROJ/kits/texts/CharacterSets.h"
#include "TOOLPROJ/kits/tools/AcquiredSuite.h"
#include "TOOLPROJ/pathtext/Editing/Editor.h"
#include "TOOLPROJ/pathtext/Objects/PathLink.h"

namespace pathtext {

namespace {
constexpr int32_t kLongestWord = 255;

// The upper signs are quotes, dashes and the trade mark.
bool IsWordByte(uint8_t byte, uint8_t characterSet = ANSI_CHARSET) {
    constexpr uint8_t kRanges[][2] = {{0x1f, 0x1f}, {0x21, 0x25}, {0x27, 0x5f}, {0x61, 0x7e},
                                      {0x91, 0x94}, {0x96, 0x97}, {0x99, 0x99}};
    return std::ranges::any_of(kRanges,
                               [=](const auto& range) { return byte >= range[0] && byte <= range[1]; }) ||
           IsLetterIn(characterSet, char(byte));
}

uint8_t CharacterSetOf(const CurveText& text, const CurveCharacter& character) {
    return host->GetFontCharacterSet(StyleOf(*text, character).font);
}

// A character that is no part of a word comes as 0.
std::string WordBytesOf(ObjectRef object, int32_t first, int32_t end) {
    std::string bytes;
    for (const ChainRange& range : RangesOfChain(object, first, end)) {
        const CurveText text = TextOf(range.object);
        for (int32_t i = range.first; i < range.end; ++i)
            bytes += text[i].count <= 1 && IsWordByte(text[i].txt, CharacterSetOf(text, text[i]))
                         ? char(text[i].txt)
                         : '\0';
    }
    return bytes;
}

// Clearing takes in the character before, which may have been typed in a marked style.
void MarkMisspelled(ObjectRef object, const Word& word, bool isSet) {
    const int32_t first = word.start - (!isSet && word.start > 0);
    for (const ChainRange& range : RangesOfChain(object, first, word.start + int32_t(word.bytes.size()))) {
        const auto mark = [=](TextStyle& style, std::string_view) {
            style.flags = isSet ? style.flags | kTextMisspelled : style.flags & ~kTextMisspelled;
        };
        if (Restyle(TextOf(range.object), range.first, range.end, mark) != kNoChange)
            RedrawObject(range.object);
    }
}

bool IsForeign(ObjectRef object, const Word& word) {
    for (const ChainRange& range :
         RangesOfChain(object, word.start, word.start + int32_t(word.bytes.size()))) {
        const CurveText text = TextOf(range.object);
        for (int32_t i = range.first; i < range.end; ++i)
            if (IsForeignLetterIn(CharacterSetOf(text, text[i]), char(text[i].txt))) return true;
    }
    return false;
}

// Nothing without a speller.
std::optional<bool> IsMisspelled(ObjectRef object, const Word& word) {
    const AcquiredSuite<SpellerSuite> speller(SpellerSuite::kName);
    if (!speller || word.bytes.empty()) return std::nullopt;
    Block<MisspellingRun> answer = host->AllocateBlock(sizeof(int32_t), kMovableZeroed);
    if (!answer) return std::nullopt;
    speller->CheckTextRun(word.bytes.c_str(), int32_t(word.bytes.size()), &answer, 1);
    return OwnedBlock<MisspellingRun>(answer)->count != 0 && !IsForeign(object, word);
}

void Check(ObjectRef object, const Word& word) {
    if (const std::optional<bool> isMisspelled = IsMisspelled(object, word))
        MarkMisspelled(object, word, *isMisspelled);
}

bool AutoCorrect(ObjectRef object, const Word& word) {
    const AcquiredSuite<SpellerSuite> speller(SpellerSuite::kName);
    char corrected[2 * kLongestWord + 2] = "";
    return speller && word.start >= 0 && !word.bytes.empty() &&
           speller->AutoCorrectWord(std::string(word.bytes).data(), corrected) &&
           ReplaceTextRange(object, word.start, word.start + int32_t(word.bytes.size()), corrected) ==
               kNoError;
}

void RefreshSpellingMarks(ObjectRef object) {
    const CurveText text = TextOf(object);
    text->spellStamp = GetSpellStamp();
    for (int32_t i = 0; i < text.Length(); ++i)
        if ((i == 0 || text[i].styleIndex != text[i - 1].styleIndex) &&
            StyleOf(*text, text[i]).flags & kTextMisspelled)
            CheckSpellingAt(object, i);
}
} // namespace

uint32_t GetSpellStamp() {
    PrefResourceRef entry = host->GetPrefResource(kToolCodeSpeller, kDictionaryStampRecord);
    if (!entry) entry = host->NewPrefResource(kToolCodeSpeller, kDictionaryStampRecord);
    if (!entry) return UINT32_MAX;
    if (host->GetPrefResourceSize(entry) < int32_t(sizeof(uint32_t))) {
        if (host->SetPrefResourceSize(entry, sizeof(uint32_t)) != kNoError) {
            host->RemovePrefResource(entry);
            return UINT32_MAX;
        }
        *static_cast<uint32_t*>(host->GetPrefResourcePtr(entry)) = GetTickCount();
    }
    return *static_cast<const uint32_t*>(host->GetPrefResourcePtr(entry));
}

Word GatherWord(ObjectRef object, int32_t index, bool isWhole) {
    index = std::clamp(index, 0, std::max(TextOf(object).Length() - 1, 0));
    std::string bytes = WordBytesOf(object, index + 1 - kLongestWord, index + 1);
    bytes.erase(0, bytes.rfind('\0') + 1);
    const int32_t length = int32_t(bytes.size());
    if (isWhole && length > 0)
        bytes += WordBytesOf(object, index + 1, index + 1 + kLongestWord - length).c_str();
    return {index + 1 - length, bytes};
}

void CheckSpellingAt(ObjectRef object, int32_t index) {
    Check(object, GatherWord(object, index, true));
}

void CheckSpellingAtCaret(uint8_t typed) {
    const ObjectRef object = ToolState().editedObject;
    if (object == kNoObject) return; // the path was full, and editing has ended
    if (IsWordByte(typed, host->GetFontCharacterSet(TypingElement().style.font)))
        return CheckSpellingAfterDeletion();
    // The word is finished; the one behind the caret has just been cut off from it.
    if (const Word word = GatherWord(object, Edit().caretIndex - 2, false); !AutoCorrect(object, word))
        Check(object, word);
    if (Edit().caretIndex < EditedText().Length())
        MarkMisspelled(object, GatherWord(object, Edit().caretIndex, true), false);
}

void CheckSpellingAfterDeletion() {
    const ObjectRef object = ToolState().editedObject;
    if (object == kNoObject) return;
    if (const Word word = GatherWord(object, Edit().caretIndex - 1, true); !word.bytes.empty())
        MarkMisspelled(object, word, false);
}

void RecheckAfterCaretMove(int32_t formerCaret) {
    const ObjectRef object = ToolState().editedObject;
    const Word word = GatherWord(object, formerCaret, true);
    const int32_t inWord = Edit().caretIndex - word.start;
    if (Edit().selectionEnd >= 0 || inWord < 0 || inWord > int32_t(word.bytes.size())) Check(object, word);
}

bool RecheckSpelling(ObjectRef object, int32_t index) {
    return !IsMisspelled(object, GatherWord(object, index, true)).value_or(true);
}

void QueueSpellingRefresh(ObjectRef object) {
    if (ToolState().spellingQueue.empty())
        CallLater([] {
            for (const int32_t queued : std::exchange(ToolState().spellingQueue, {}))
                if (IsPathText({queued})) RefreshSpellingMarks({queued});
        });
    ToolState().spellingQueue.insert(object.value);
}

} // namespace pathtext

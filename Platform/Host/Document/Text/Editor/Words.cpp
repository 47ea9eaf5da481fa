// What a double click selects, and the arrow keys with Control step over.
#include "Platform/Host/Document/Text/Editor/Editor.h"
#include "Platform/Host/Document/Text/Paragraphs.h"
#include "Platform/Host/Ground/Fonts/Fonts.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/Kernel/CodePages.h"

#include <algorithm>
#include <vector>

namespace {
// Japanese has no blanks: a word ends where the kind of its letters changes.
enum class WordKind : uint8_t { kNone, kLetters, kHiragana, kKatakana, kKanji };

WordKind KindOf(char16_t letter) {
    constexpr struct {
        char16_t first, last;
        WordKind kind;
    } kJapanese[] = {
        {u'々', u'〇', WordKind::kKanji},    {u'ぁ', u'ゟ', WordKind::kHiragana},
        {u'ァ', u'ヿ', WordKind::kKatakana}, {u'㐀', u'鿿', WordKind::kKanji},
        {u'ｦ', u'ﾟ', WordKind::kKatakana},
    };
    if (!IsLetterOrDigit(letter)) return WordKind::kNone;
    for (const auto& [first, last, kind] : kJapanese)
        if (letter >= first && letter <= last) return kind;
    return WordKind::kLetters;
}

// By positions. The two bytes of a letter are of one kind, so no word ends between them.
std::vector<WordKind> KindsIn(const TextRecord& text) {
    std::vector<WordKind> kinds(size_t(text.length), WordKind::kNone);
    const TextRuns runs = ReadRuns(text);
    for (size_t run = 0; run < runs.size(); run++) {
        const TextStyle& style = runs[run].style;
        std::string_view rest = CharactersOf(text, runs, run);
        auto kind = kinds.begin() + runs[run].start;
        for (const char16_t letter : LettersOf(rest, style.font)) {
            if (rest.empty()) break;
            const size_t size = MeasuresOf(style.font, style.face).LengthOf(rest);
            kind = std::fill_n(kind, size, KindOf(letter));
            rest.remove_prefix(size);
        }
    }
    const std::string_view characters = CharactersOf(text);
    constexpr std::string_view kApostrophes = "'\x92";
    for (size_t i = 1; i + 1 < kinds.size(); i++)
        if (kApostrophes.find(characters[i]) != std::string_view::npos &&
            kinds[i - 1] == WordKind::kLetters && kinds[i + 1] == WordKind::kLetters)
            kinds[i] = WordKind::kLetters;
    return kinds;
}
} // namespace

int32_t WordStep(const TextRecord& text, int32_t position, int direction) {
    const std::vector<WordKind> kinds = KindsIn(text);
    const auto beginsWord = [&](int32_t at) {
        return kinds[size_t(at)] != WordKind::kNone && kinds[size_t(at)] != kinds[size_t(at - 1)];
    };
    do position += direction;
    while (position > 0 && position < text.length && !beginsWord(position));
    return std::clamp(position, 0, text.length);
}

void SelectWordAt(int32_t position, bool isBefore) {
    const std::vector<WordKind> kinds = KindsIn(*hostGlobals->currentView->text);
    const auto end = int32_t(kinds.size());
    const auto kindAt = [&](int32_t at) { return at < 0 || at >= end ? WordKind::kNone : kinds[size_t(at)]; };
    WordKind kind = kindAt(position - isBefore);
    if (kind == WordKind::kNone) kind = kindAt(position - !isBefore);
    int32_t first = position, last = position;
    if (kind != WordKind::kNone) {
        while (kindAt(first - 1) == kind) first--;
        while (kindAt(last) == kind) last++;
    }
    MoveCaret(first, false);
    MoveCaret(last, true);
}

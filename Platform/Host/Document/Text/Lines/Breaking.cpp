#include "Platform/Host/Document/Text/Lines/Breaking.h"

#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Document/Text/Layout.h"
#include "Platform/Host/Document/Text/Lines/Hyphens.h"
#include "Platform/Host/Document/Text/Lines/Japanese.h"
#include "Platform/Host/Ground/Fonts/Fonts.h"

#include <algorithm>
#include <cctype>
#include <optional>
#include <string>

namespace {

constexpr double kTolerance = 0.001;
constexpr std::string_view kRomanClosing = ".,:;!?)]}'\"\x92\x94";

bool IsOneOf(char c, std::string_view set) {
    return set.find(c) != std::string_view::npos;
}

bool IsLetter(char c) {
    return std::isalpha(uint8_t(c)) || uint8_t(c) >= 0xc0;
}

// Where one character set has signs, another may have letters.
bool IsLetterInFont(const LaidParagraph& paragraph, int32_t position) {
    const char c = paragraph.characters[size_t(position)];
    if (IsLetter(c) || uint8_t(c) < 0x80) return IsLetter(c);
    const TextStyle& style = paragraph.runs[paragraph.placed[position].run].style;
    const FontMeasures& font = MeasuresOf(style.font, style.face);
    return font.capitals[uint8_t(c)] != c || font.smalls[uint8_t(c)] != c;
}

// The bytes of a Japanese letter may look like roman ones.
bool IsRomanLetterAt(const LaidParagraph& paragraph, int32_t position) {
    const auto beginsPair = [&](int32_t at) { return paragraph.placed[at].beginsPair; };
    return IsLetterInFont(paragraph, position) && !beginsPair(position) &&
           !(position > paragraph.start && beginsPair(position - 1));
}

// The paragraph's own rules, or the usual ones where it has none.
struct HyphenRules {
    explicit HyphenRules(const ParagraphFormat& format)
        : isOn(format.flags & kParagraphHyphenate), skipsCapitals(format.flags & kParagraphSkipCaps),
          leastBefore(format.hyphenAfterStart ? format.hyphenAfterStart : int16_t(3)),
          leastBehind(format.hyphenBeforeEnd ? format.hyphenBeforeEnd : int16_t(2)),
          leastWord(format.hyphenWord ? format.hyphenWord : int16_t(6)),
          mostLines(format.hyphenLines ? format.hyphenLines : int16_t(3)) {}

    // For each letter of a word whether a hyphen may follow.
    std::vector<bool> PlacesIn(std::string_view word) const {
        const bool isSkipped = !isOn || word.empty() || int64_t(word.size()) < leastWord ||
                               (skipsCapitals && std::isupper(uint8_t(word[0])));
        return isSkipped ? std::vector<bool>(word.size()) : HyphensIn(word, leastBefore, leastBehind);
    }

    bool isOn, skipsCapitals;
    int16_t leastBefore, leastBehind, leastWord, mostLines;
};

// The width of a stretch of a line as it is wanted, and how far a justified line can close it up and spread
// it.
struct Widths {
    double wanted = 0, least = 0, most = 0;
    double leastGap = 0, mostGap = 0; // what the gap behind it changes when something follows

    Widths With(double width) const {
        return {wanted + width, least + leastGap + width, most + mostGap + width};
    }
};

class LineSearch {
public:
    LineSearch(const LaidParagraph& paragraph, int32_t start, const LineRoom& room, int32_t hyphens)
        : paragraph(paragraph), characters(paragraph.characters), rules(paragraph.format), room(room),
          start(start), opportunity{start}, hyphens(hyphens) {}

    LineEnd Find() {
        for (int32_t i = start; i < paragraph.end; i++) {
            const char c = characters[size_t(i)];
            if (c == kLineEnd) return {i + 1, false, splitsWord};
            if (c == kTab) SetTab(paragraph, i, room.indent + reached.wanted);
            reached = Behind(reached, i);
            const bool hangs = c == ' ' || c == kTab;
            if (!hangs && !Fits(reached)) {
                if (std::optional<LineEnd> end = EndBefore(i)) {
                    end->splitsWord = end->splitsWord || splitsWord;
                    return *end;
                }
                splitsWord = true; // not even one letter has room
            }
            if (!hangs) seen = reached;
            if (paragraph.placed[i].beginsPair) i++;
            if (c == kSoftHyphen && Fits(WithHyphen(reached, i)))
                Note({i + 1, true}, WithHyphen(reached, i));
            else if (MayEndBehind(i))
                Note({i + 1}, seen);
        }
        return {paragraph.end, false, splitsWord};
    }

private:
    void Note(LineEnd end, const Widths& width) {
        opportunity = end;
        seenThere = width;
        reachedThere = reached;
    }

    // What lies before a tab stays as it is.
    Widths Behind(const Widths& before, int32_t position) {
        const PlacedCharacter& place = paragraph.placed[position];
        Widths widths = before.With(place.width);
        if (paragraph.format.justification != kAlignFull) return widths;
        if (characters[size_t(position)] == kTab) return {widths.wanted, widths.wanted, widths.wanted};
        if (place.run != measuredRun) {
            measuredRun = place.run;
            const TextStyle& style = paragraph.runs[place.run].style;
            least = ChangesTo(kLeastSpacing, paragraph.format, style);
            most = ChangesTo(kMostSpacing, paragraph.format, style);
        }
        const bool isBlank = characters[size_t(position)] == ' ';
        widths.leastGap = least.letters + (isBlank ? least.blanks : 0);
        widths.mostGap = most.letters + (isBlank ? most.blanks : 0);
        return widths;
    }

    Widths WithHyphen(const Widths& before, int32_t position) const {
        const PlacedCharacter& place = paragraph.placed[position];
        return before.With(WidthOf("-", paragraph.runs[place.run].style, place.scale));
    }

    bool Fits(const Widths& widths) const { return widths.least <= room.width + kTolerance; }

    bool MayEndBehind(int32_t position) const {
        const char c = characters[size_t(position)];
        const int32_t next = position + 1;
        if (position == start || !paragraph.placed[position - 1].beginsPair)
            return c == ' ' || c == kTab || MayEndBehindDash(position);
        if (next >= paragraph.end || JapaneseTraits(characters[size_t(position - 1)], c) & kNeverEndsLine)
            return false;
        if (paragraph.placed[next].beginsPair)
            return !(JapaneseTraits(characters[size_t(next)], characters[size_t(next + 1)]) &
                     kNeverBeginsLine);
        return !IsSignAt(next, kRomanClosing);
    }

    // The byte of a dash or quote is a letter in some fonts.
    bool IsSignAt(int32_t position, std::string_view signs) const {
        return IsOneOf(characters[size_t(position)], signs) && !IsLetterInFont(paragraph, position);
    }

    // A dash in front of a word or a number stays with it, and so does one in quotes or beside another.
    bool MayEndBehindDash(int32_t position) const {
        constexpr std::string_view kDashes = "-\x96\x97", kOpening = " \t\3([{\x91\x93";
        const int32_t next = position + 1;
        return IsSignAt(position, kDashes) && position > paragraph.start &&
               !IsSignAt(position - 1, kOpening) && next < paragraph.end && !IsSignAt(next, kDashes) &&
               !IsSignAt(next, kRomanClosing);
    }

    // For a line that has no room for a character; nothing when the line would be empty.
    std::optional<LineEnd> EndBefore(int32_t position) {
        const bool isEmpty = opportunity.next == start;
        if (isEmpty || LeavesTooMuch())
            if (const int32_t next = HyphenatedEnd(position); next > start) return LineEnd{next, true};
        if (!isEmpty) return opportunity;
        if (position > start) return LineEnd{position, false, true};
        return std::nullopt;
    }

    // Whether the next word should be broken to fill the line.
    bool LeavesTooMuch() const {
        if (!rules.isOn || hyphens >= rules.mostLines) return false;
        if (paragraph.format.justification == kAlignFull) return seenThere.most < room.width;
        return seenThere.wanted < room.width * (1 - ToPoints(paragraph.format.minLineWidth) / 100);
    }

    // Behind the last hyphen that has room, of what follows the opportunity; 0 when none has.
    int32_t HyphenatedEnd(int32_t limit) {
        if (!rules.isOn) return 0; // a word may have thousands of letters, which each line would look at
        int32_t end = 0;
        Widths widths = opportunity.next == start ? Widths() : reachedThere;
        for (int32_t i = opportunity.next; i < limit;) {
            int32_t wordEnd = i;
            while (wordEnd < paragraph.end && IsRomanLetterAt(paragraph, wordEnd)) wordEnd++;
            const std::vector<bool> places =
                rules.PlacesIn(characters.substr(size_t(i), size_t(wordEnd - i)));
            const int32_t first = i, next = std::min(std::max(wordEnd, i + 1), limit);
            for (; i < next; i++) {
                widths = Behind(widths, i);
                if (size_t(i - first) < places.size() && places[size_t(i - first)] &&
                    Fits(WithHyphen(widths, i)))
                    end = i + 1;
            }
        }
        return end;
    }

    const LaidParagraph& paragraph;
    const std::string_view characters;
    const HyphenRules rules;
    const LineRoom& room;
    const int32_t start;

    Widths reached, seen; // so far, and without the blanks that hang behind the line
    LineEnd opportunity;  // the last one, with its widths
    Widths seenThere, reachedThere;
    const int32_t hyphens;
    bool splitsWord = false;

    size_t measuredRun = SIZE_MAX; // whose gaps these are
    GapChanges least{}, most{};
};

} // namespace

LineEnd BreakLine(const LaidParagraph& paragraph, int32_t start, const LineRoom& room, int32_t hyphens) {
    return LineSearch(paragraph, start, room, hyphens).Find();
}

bool HasHyphen(const LaidParagraph& paragraph, int32_t end, std::string_view rest) {
    const std::string_view characters = paragraph.characters;
    if (end <= paragraph.start || characters[size_t(end - 1)] == kSoftHyphen) return end > paragraph.start;
    int32_t start = end;
    while (start > paragraph.start && IsRomanLetterAt(paragraph, start - 1)) start--;
    const auto letters = size_t(std::ranges::find_if_not(rest, IsLetter) - rest.begin());
    if (start == end || letters == 0) return false;
    std::string word(characters.substr(size_t(start), size_t(end - start)));
    word += rest.substr(0, letters);
    return HyphenRules(paragraph.format).PlacesIn(word)[size_t(end - start - 1)];
}

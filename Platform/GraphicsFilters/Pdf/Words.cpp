#include "Platform/GraphicsFilters/Pdf/Words.h"

#include <span>

namespace filters {
namespace {
// One that no font here has. Beyond the letters of Unicode there are signs, which words do without.
bool IsForeignLetter(const fz_text_item& item, const Glyph* glyph) {
    constexpr int kFirstSign = 0x2000;
    return item.ucs > 0xFF && item.ucs < kFirstSign && glyph && glyph->letters.empty();
}

// How far each glyph stands from the one before, in ems; infinite at the start of a line.
std::vector<double> GapsOf(const fz_text_span& span, const std::vector<const Glyph*>& glyphs) {
    constexpr double kOtherLine = 1;
    const double em = std::hypot(double(span.trm.a), double(span.trm.b));
    std::vector<double> gaps(glyphs.size(), INFINITY);
    size_t before = 0;
    for (size_t i = 1; i < glyphs.size(); ++i) {
        const fz_text_item &last = span.items[before], &next = span.items[i];
        gaps[i] = 0;
        if (next.gid < 0) continue; // a further letter of a ligature
        const double gap = std::hypot(next.x - last.x, next.y - last.y) / em -
                           (glyphs[before] ? glyphs[before]->advance : 0);
        gaps[i] = gap < kOtherLine ? gap : INFINITY;
        before = i;
    }
    return gaps;
}

// Whether a line has its letters apart from each other, as some headings. Figures may stand in columns.
bool IsSpacedOut(std::span<const fz_text_item> items, std::span<const double> gaps, double usual) {
    constexpr double kEven = 0.03; // ems
    constexpr size_t kFew = 3;     // letters, which may stand in columns, too
    size_t letters = 0, even = 0;
    for (const fz_text_item& item : items) letters += fz_toupper(item.ucs) != fz_tolower(item.ucs);
    for (const double gap : gaps) even += std::abs(gap - usual) < kEven;
    return letters > kFew && 2 * letters > items.size() && 4 * even > 3 * gaps.size();
}

// From which gap on there is a blank: for each glyph that of its line. Justified lines may have narrow ones,
// which stand out from what lies between the other letters. Where blanks are as wide as usual, such a gap is
// none: dots stand so far apart.
std::vector<double> LeastBlanks(std::span<const fz_text_item> items, const std::vector<double>& gaps) {
    constexpr double kMost = 0.17, kStandsOut = 0.1, kUsualBlank = 0.22;
    std::vector<double> blanks;
    for (size_t start = 0; start < gaps.size(); start = blanks.size()) {
        const auto end = std::find(gaps.begin() + ptrdiff_t(start) + 1, gaps.end(), INFINITY);
        std::vector<double> between(gaps.begin() + ptrdiff_t(start) + 1, end);
        double least = kMost;
        if (!between.empty()) {
            const auto middle = between.begin() + std::ssize(between) / 2;
            std::ranges::nth_element(between, middle);
            const double usual = *middle;
            const double standsOut = std::max(usual, 0.0) + kStandsOut;
            if (IsSpacedOut(items.subspan(start, between.size() + 1), between, usual))
                least = standsOut;
            else if (*std::ranges::max_element(between) < kUsualBlank)
                least = std::min(standsOut, kMost);
        }
        blanks.resize(start + between.size() + 1, least);
    }
    return blanks;
}

// Which glyphs stand in a word with a letter that no text can hold: it is shapes as a whole.
std::vector<bool> InForeignWords(std::span<const fz_text_item> items, const std::vector<const Glyph*>& glyphs,
                                 const std::vector<double>& gaps, const std::vector<double>& leastBlanks) {
    std::vector<bool> isForeign(items.size()), found(items.size());
    std::transform(items.begin(), items.end(), glyphs.begin(), isForeign.begin(), IsForeignLetter);
    if (std::ranges::find(isForeign, true) == isForeign.end()) return found;
    size_t start = 0, before = 0; // of the word, and the last glyph
    for (size_t i = 1; i <= items.size(); ++i) {
        if (i < items.size()) {
            if (items[i].gid < 0) continue;
            const bool isBlank = items[before].ucs == ' ' || items[i].ucs == ' ';
            before = i;
            if (!isBlank && gaps[i] < leastBlanks[i]) continue;
        }
        const auto begin = ptrdiff_t(start), end = ptrdiff_t(i);
        if (std::find(isForeign.begin() + begin, isForeign.begin() + end, true) != isForeign.begin() + end)
            std::fill(found.begin() + begin, found.begin() + end, true);
        start = i;
    }
    return found;
}
} // namespace

Words WordsOf(fz_context* context, const fz_text_span& span, const fz_matrix& matrix,
              const StreamColour& colour, bool isBold, Glyphs& glyphs) {
    const fz_matrix em = fz_concat(span.trm, matrix);
    Line::Style style{{}, colour, {em.a, em.b}, {em.c, em.d}};
    const bool isText = span.wmode == 0 && style.along.Across(style.up) < 0 && // not mirrored
                        !fz_font_t3_procs(context, span.font);
    const std::span items(span.items, size_t(span.len));
    std::vector<const Glyph*> known(items.size());
    if (isText) glyphs.LookAt(span.font, items);
    for (size_t i = 0; isText && i < items.size(); ++i)
        if (items[i].gid >= 0)
            known[i] = &glyphs.Of(span.font, items[i], i + 1 < items.size() && items[i + 1].gid < 0);
    const std::vector<double> gaps = GapsOf(span, known), leastBlanks = LeastBlanks(items, gaps);
    const std::vector<bool> isForeign = isText && glyphs.HasSigns(span.font)
                                            ? std::vector<bool>(items.size(), true)
                                            : InForeignWords(items, known, gaps, leastBlanks);
    const Glyph none;
    Words words;
    bool followsText = false, followsShape = false;
    size_t blanksBefore = 0; // the first letters
    for (size_t i = 0; i < items.size(); ++i) {
        const fz_text_item& item = items[i];
        if (item.gid < 0) { // a further letter of a ligature
            if (followsText) words.lines.back().AddToLast(PlainCharacters(char32_t(item.ucs)));
            continue;
        }
        const Glyph& glyph = known[i] && !isForeign[i] ? *known[i] : none;
        followsText = !glyph.letters.empty() && glyph.letters != u" ";
        if (glyph.letters.empty()) {
            words.shapes.push_back(item);
            if (known[i]) words.shapes.back().gid = known[i]->number;
            followsShape = true;
        }
        const Point place = Mapped(item.x, item.y, matrix);
        if (glyph.letters == u" " && words.lines.empty())
            ++blanksBefore;
        else if (glyph.letters == u" ")
            words.lines.back().AddBlank(place, glyph.advance);
        if (!followsText) continue;
        style.face = glyph.face;
        style.face.isBold |= isBold;
        style.scale = glyph.scale;
        if (glyph.isReplaced && !std::ranges::count(words.families, glyph.face.family))
            words.families.push_back(glyph.face.family);
        if (!words.lines.empty() && !followsShape &&
            words.lines.back().Add(place, glyph.letters, glyph.advance, style))
            continue;
        Line& line = words.lines.emplace_back(place, style, leastBlanks[i]);
        line.followsShape = std::exchange(followsShape, false);
        line.blanksBefore = std::exchange(blanksBefore, 0);
        line.Add(place, glyph.letters, glyph.advance, style);
    }
    return words;
}

} // namespace filters

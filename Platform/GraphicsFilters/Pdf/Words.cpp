#include "Platform/GraphicsFilters/Pdf/Words.h"

#include <span>

namespace filters {
namespace {
// One that no font here has. Beyond the letters of Unicode there are signs, which words do without.
bool IsForeignLetter(const fz_text_item& item, const Glyph* glyph) {
    constexpr int kFirstSign = 0x2000;
    return item.ucs > 0xFF && item.ucs < kFirstSign && glyph && glyph->letters.empty();
}

// Which glyphs stand in a word with a letter that no text can hold: it is shapes as a whole.
std::vector<bool> InForeignWords(std::span<const fz_text_item> items, const std::vector<const Glyph*>& glyphs,
                                 double em) {
    std::vector<bool> isForeign(items.size()), found(items.size());
    std::transform(items.begin(), items.end(), glyphs.begin(), isForeign.begin(), IsForeignLetter);
    if (std::ranges::find(isForeign, true) == isForeign.end()) return found;
    size_t start = 0, before = 0; // of the word, and the last glyph
    for (size_t i = 1; i <= items.size(); ++i) {
        if (i < items.size()) {
            if (items[i].gid < 0) continue;
            const fz_text_item &last = items[before], &next = items[i];
            const double way = std::hypot(next.x - last.x, next.y - last.y);
            const double gap = way / em - (glyphs[before] ? glyphs[before]->advance : 0);
            before = i;
            if (last.ucs != ' ' && next.ucs != ' ' && gap < Line::kLeastBlank) continue;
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
    if (isText) glyphs.CountCapitals(span.font, items);
    for (size_t i = 0; isText && i < items.size(); ++i)
        if (items[i].gid >= 0)
            known[i] = &glyphs.Of(span.font, items[i], i + 1 < items.size() && items[i + 1].gid < 0);
    if (isText && glyphs.HasSigns(span.font)) std::ranges::fill(known, nullptr);
    const std::vector<bool> isForeign =
        InForeignWords(items, known, std::hypot(double(span.trm.a), double(span.trm.b)));
    const Glyph none;
    Words words;
    // Justified lines may have narrow blanks, which stand out from what lies between the other letters.
    std::vector<double> leastBlanks(items.size(), Line::kLeastBlank);
    const double emLength = std::hypot(double(span.trm.a), double(span.trm.b));
    std::vector<double> gaps;
    size_t start = 0;
    for (size_t i = 1; i <= items.size(); ++i) {
        constexpr double kOtherLine = 1;
        if (i < items.size()) {
            if (!known[i - 1] || items[i].gid < 0) continue;
            const double gap = std::hypot(items[i].x - items[i - 1].x, items[i].y - items[i - 1].y) / emLength - known[i - 1]->advance;
            if (gap < kOtherLine) {
                gaps.push_back(gap);
                continue;
            }
        }
        if (!gaps.empty()) {
            std::ranges::nth_element(gaps, gaps.begin() + ptrdiff_t(gaps.size() / 2));
            std::fill(leastBlanks.begin() + ptrdiff_t(start), leastBlanks.begin() + ptrdiff_t(i), std::clamp(gaps[gaps.size() / 2] + 0.1, 0.1, Line::kLeastBlank));
        }
        gaps.clear();
        start = i;
    }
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
            words.shapes.push_back(&item);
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
        Line& line = words.lines.emplace_back(place, style);
        line.leastBlank = leastBlanks[i];
        line.followsShape = std::exchange(followsShape, false);
        line.blanksBefore = std::exchange(blanksBefore, 0);
        line.Add(place, glyph.letters, glyph.advance, style);
    }
    return words;
}

} // namespace filters

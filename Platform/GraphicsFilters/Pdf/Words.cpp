#include "Platform/GraphicsFilters/Pdf/Words.h"

#include <span>

namespace filters {

Words WordsOf(fz_context* context, const fz_text_span& span, const fz_matrix& matrix,
              const StreamColour& colour, Glyphs& glyphs) {
    const fz_matrix em = fz_concat(span.trm, matrix);
    Line::Style style{{}, colour, {em.a, em.b}, {em.c, em.d}};
    const bool isText = span.wmode == 0 && style.along.Across(style.up) < 0 && // not mirrored
                        !fz_font_t3_procs(context, span.font);
    const std::span items(span.items, size_t(span.len));
    Words words;
    bool followsText = false, followsShape = false;
    for (size_t i = 0; i < items.size(); ++i) {
        const fz_text_item& item = items[i];
        if (item.gid < 0) { // a further letter of a ligature
            if (followsText) words.lines.back().AddToLast(PlainCharacters(char32_t(item.ucs)));
            continue;
        }
        const bool othersFollow = i + 1 < items.size() && items[i + 1].gid < 0;
        const Glyph& glyph = isText ? glyphs.Of(span.font, item, othersFollow) : Glyph();
        followsText = !glyph.letters.empty() && glyph.letters != u" ";
        if (glyph.letters.empty()) {
            words.shapes.push_back(&item);
            followsShape = true;
        }
        if (glyph.letters == u" " && !words.lines.empty()) words.lines.back().AddBlank();
        if (!followsText) continue;
        style.face = glyph.face;
        const Point place = Mapped(item.x, item.y, matrix);
        if (!words.lines.empty() && !followsShape &&
            words.lines.back().Add(place, glyph.letters, glyph.advance, style))
            continue;
        words.lines.emplace_back(place, style).followsShape = std::exchange(followsShape, false);
        words.lines.back().Add(place, glyph.letters, glyph.advance, style);
    }
    return words;
}

} // namespace filters

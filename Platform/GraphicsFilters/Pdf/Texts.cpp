#include "Platform/GraphicsFilters/Pdf/Texts.h"

#include "Platform/GraphicsFilters/Pdf/Outlines.h"
#include "Platform/GraphicsFilters/Pdf/Styles.h"
#include "Platform/GraphicsFilters/Pdf/Words.h"

#include <cstring>

namespace filters {
namespace {
constexpr float kUnitsInEm = 1000; // of the letters that are kept
constexpr float kThin = 0.06F;     // ems, of a pen that makes letters bold

bool IsSame(const fz_matrix& a, const fz_matrix& b) {
    return std::tie(a.a, a.b, a.c, a.d, a.e, a.f) == std::tie(b.a, b.b, b.c, b.d, b.e, b.f);
}

bool IsSame(const StreamColour& a, const StreamColour& b) {
    return std::memcmp(&a, &b, sizeof a) == 0;
}

fz_matrix GlyphMatrix(const fz_text_span& span, const fz_text_item& glyph, const fz_matrix& matrix) {
    fz_matrix own = span.trm;
    own.e = glyph.x;
    own.f = glyph.y;
    return fz_concat(own, matrix);
}
} // namespace

Path Texts::Outline(const fz_text* text, const fz_matrix& matrix) const {
    Path all;
    for (const fz_text_span* span = text->head; span; span = span->next)
        for (const fz_text_item& glyph : std::span(span->items, size_t(span->len)))
            if (glyph.gid >= 0)
                std::ranges::move(
                    OutlineOf(session, context, span->font, glyph.gid, GlyphMatrix(*span, glyph, matrix))
                        .contours,
                    std::back_inserter(all.contours));
    return all;
}

void Texts::Fill(const fz_text* text, const fz_matrix& matrix, const StreamColour& colour, float alpha) {
    waiting = Filled{Hold(context, fz_drop_text, [&] { return fz_keep_text(context, text); }), matrix, colour,
                     alpha};
}

void Texts::Stroke(const fz_text* text, const fz_matrix& matrix, const Pen& pen, float alpha) {
    if (!std::exchange(isBoldened, false))
        canvas.Add(Canvas::Shape{Outline(text, matrix), {.pen = pen}}, alpha);
}

bool Texts::Outlines(const fz_text* text, const fz_stroke_state* stroke, const fz_matrix& matrix,
                     fz_colorspace* space, const float* components, float alpha, const fz_color_params&) {
    if (!waiting || waiting->text.get() != text) return false;
    const std::optional<StreamColour> colour = ShownColour(context, canvas, space, components, alpha);
    const fz_text_span* const span = text->head;
    if (!colour || !IsSame(*colour, waiting->colour) || alpha != waiting->alpha || !span ||
        !IsSame(matrix, waiting->matrix) || fz_font_t3_procs(context, span->font) ||
        stroke->linewidth > kThin * fz_matrix_expansion(span->trm))
        return true;
    waiting->outline = PenOf(session, *stroke, matrix, *colour);
    return false;
}

void Texts::NoteShapes() {
    if (glyphs.Use() == PageUse::kDrawing) session.NoteLoss("some characters are shapes");
}

void Texts::DrawWaiting(bool isOutlined) {
    const std::optional<Filled> filled = std::exchange(waiting, std::nullopt);
    if (!filled) return;
    const auto& [text, matrix, colour, alpha, outline] = *filled;
    isBoldened = outline.has_value();
    for (const fz_text_span* span = text->head; span; span = span->next)
        isOutlined &= !fz_font_t3_procs(context, span->font);
    if (isOutlined) {
        NoteShapes();
        return canvas.Add(Canvas::Shape{Outline(text.get(), matrix), {Paint{colour}, {}, true}}, alpha);
    }
    for (const fz_text_span* span = text->head; span; span = span->next) {
        const Words words = WordsOf(context, *span, matrix, colour, isBoldened, glyphs);
        if (glyphs.Use() != PageUse::kNone)
            for (const std::string& family : words.families)
                session.NoteReplacedFont(NameOf(context, span->font), family);
        for (const Line& line : words.lines) canvas.Add(line, alpha);
        const bool areJoined = glyphs.Use() == PageUse::kPicture && !fz_font_t3_procs(context, span->font);
        constexpr size_t kMostJoined = 100; // since they are compared with each other
        std::span<const fz_text_item> shapes = words.shapes;
        for (; areJoined && !shapes.empty(); shapes = shapes.subspan(std::min(shapes.size(), kMostJoined)))
            DrawJoined(*span, shapes.first(std::min(shapes.size(), kMostJoined)), *filled);
        for (const fz_text_item& glyph : shapes) DrawGlyph(*span, glyph, *filled);
    }
}

const Path& Texts::LetterOf(fz_font* font, int glyph, float pen) {
    const std::tuple key(font, glyph, pen);
    const auto known = letters.find(key);
    if (known != letters.end()) return known->second.outline;
    constexpr fz_matrix kUnits{kUnitsInEm, 0, 0, kUnitsInEm, 0, 0};
    const Path outline = pen > 0 ? BoldOutlineOf(session, context, font, glyph, kUnits, pen)
                                 : OutlineOf(session, context, font, glyph, kUnits);
    return letters
        .emplace(key, Letter{Hold(context, fz_drop_font, [&] { return fz_keep_font(context, font); }),
                             EvenOddPath(session, outline)})
        .first->second.outline;
}

// In a picture nobody looks for single letters, and each object takes its time and memory. Letters that lie
// over each other would leave holes in one shape. What makes them bold is no pen, since that would be as wide
// as a pixel at least.
void Texts::DrawJoined(const fz_text_span& span, std::span<const fz_text_item> glyphs, const Filled& filled) {
    struct Joined {
        Path path;
        std::vector<Box> letters;
    };
    std::vector<Joined> shapes;
    for (const fz_text_item& glyph : glyphs) {
        const fz_matrix own = GlyphMatrix(span, glyph, filled.matrix);
        const float pen =
            filled.outline ? std::min(kThin, float(filled.outline->width) / fz_matrix_expansion(own)) : 0;
        Path letter = LetterOf(span.font, glyph.gid, pen);
        for (Contour& contour : letter.contours)
            for (Point& point : contour.points)
                point = Mapped(point.x / kUnitsInEm, point.y / kUnitsInEm, own);
        const Box bounds = letter.Bounds();
        if (bounds.IsEmpty()) continue;
        const auto isApart = [&](const Box& other) { return other.Within(bounds).IsEmpty(); };
        auto shape = std::ranges::find_if(
            shapes, [&](const Joined& each) { return std::ranges::all_of(each.letters, isApart); });
        if (shape == shapes.end()) shape = shapes.emplace(shape);
        std::ranges::move(letter.contours, std::back_inserter(shape->path.contours));
        shape->letters.push_back(bounds);
    }
    if (!shapes.empty()) canvas.EndLine();                      // the next letters don't follow those before
    const bool isGroup = shapes.size() > 1 && filled.alpha < 1; // or it would be darker where they overlap
    if (isGroup) canvas.Add(Canvas::Group{{filled.alpha}});
    for (Joined& shape : shapes)
        canvas.Add(Canvas::Shape{std::move(shape.path), {.fill = Paint{filled.colour}}},
                   isGroup ? 1 : filled.alpha);
    if (isGroup) canvas.Add(Canvas::End());
}

void Texts::DrawGlyph(const fz_text_span& span, const fz_text_item& glyph, const Filled& filled) {
    const auto& [text, matrix, colour, alpha, outline] = filled;
    if (glyph.ucs != ' ') {
        NoteShapes();
        canvas.EndLine(); // the next letters don't follow those before
    }
    const fz_matrix own = GlyphMatrix(span, glyph, matrix);
    if (!fz_font_t3_procs(context, span.font))
        return canvas.Add(Canvas::Shape{OutlineOf(session, context, span.font, glyph.gid, own),
                                        {Paint{colour}, outline, true}},
                          alpha);
    constexpr int kGlyphCount = 256;
    const std::optional<StreamColour> around = canvas.ink;
    if (glyph.gid >= kGlyphCount) return;
    if (!(span.font->t3flags[glyph.gid] & FZ_DEVFLAG_COLOR)) canvas.ink = colour;
    if (alpha < 1) canvas.Add(Canvas::Group{{alpha}});
    drawSmall(span.font, glyph.gid, own);
    if (alpha < 1) canvas.Add(Canvas::End());
    canvas.ink = around;
}

} // namespace filters

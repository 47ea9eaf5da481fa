// The texts of a page. A filled one waits for the next call, since that may be its outline.
#pragma once

#include "Platform/GraphicsFilters/Pdf/Canvas.h"
#include "Platform/GraphicsFilters/Pdf/Glyphs.h"

#include <map>
#include <span>
#include <tuple>

namespace filters {

class Texts {
public:
    // The glyphs of some fonts are small drawings, which `drawSmall` draws.
    using DrawSmall = std::function<void(fz_font*, int glyph, const fz_matrix&)>;
    Texts(fz_context* context, Canvas& canvas, Glyphs& glyphs, DrawSmall drawSmall)
        : context(context), session(canvas.writer.session), canvas(canvas), glyphs(glyphs),
          drawSmall(std::move(drawSmall)) {}

    void Fill(const fz_text* text, const fz_matrix& matrix, const StreamColour& colour, float alpha);
    void Stroke(const fz_text* text, const fz_matrix& matrix, const Pen& pen, float alpha);
    Path Outline(const fz_text* text, const fz_matrix& matrix) const;

    // What waits is drawn before the call with these arguments.
    void DrawBefore(const auto&... next) { DrawWaiting(Outlines(next...)); }
    void DrawLast() { DrawWaiting(false); }

private:
    struct Filled {
        Held<const fz_text> text;
        fz_matrix matrix;
        StreamColour colour;
        float alpha;
        std::optional<Pen> outline = {}; // that makes it bold
    };

    // Whether a call is for the outline of the text that waits: then both are shapes, since another font
    // wouldn't fit. But a thin one in the colour of the letters is how programs make them bold in a font that
    // lacks it.
    bool Outlines(const fz_text* text, const auto&...) const {
        return waiting && waiting->text.get() == text;
    }
    bool Outlines(const auto&...) const { return false; }
    bool Outlines(const fz_text* text, const fz_stroke_state* stroke, const fz_matrix& matrix,
                  fz_colorspace* space, const float* components, float alpha, const fz_color_params&);

    void NoteShapes(); // which can't be edited as words
    void DrawWaiting(bool isOutlined);
    void DrawGlyph(const fz_text_span& span, const fz_text_item& glyph, const Filled& filled);
    void DrawJoined(const fz_text_span& span, std::span<const fz_text_item> glyphs, const Filled& filled);

    // With its font, which MuPDF may give up before the page ends.
    struct Letter {
        Held<fz_font> font;
        Path outline;
    };
    const Path& LetterOf(fz_font* font, int glyph, float pen);

    fz_context* const context;
    Session& session;
    Canvas& canvas;
    Glyphs& glyphs;
    const DrawSmall drawSmall;
    std::optional<Filled> waiting;
    bool isBoldened = false; // the text that was drawn last, and its outline is still to come
    std::map<std::tuple<fz_font*, int, float>, Letter> letters; // of a picture, by glyph and pen
};

} // namespace filters

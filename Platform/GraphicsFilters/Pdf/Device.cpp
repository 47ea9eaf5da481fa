// The device that MuPDF draws a page on.
#include "Platform/GraphicsFilters/Pdf/Device.h"

#include "Platform/GraphicsFilters/Pdf/Canvas.h"
#include "Platform/GraphicsFilters/Pdf/Contents.h"
#include "Platform/GraphicsFilters/Pdf/Ground.h"
#include "Platform/GraphicsFilters/Pdf/Images.h"
#include "Platform/GraphicsFilters/Pdf/Knockouts.h"
#include "Platform/GraphicsFilters/Pdf/Outlines.h"
#include "Platform/GraphicsFilters/Pdf/Parts.h"
#include "Platform/GraphicsFilters/Pdf/Shadings.h"
#include "Platform/GraphicsFilters/Pdf/Words.h"

#include <functional>
#include <span>
#include <tuple>

namespace filters {
namespace {
bool IsSame(const fz_matrix& a, const fz_matrix& b) {
    return std::tie(a.a, a.b, a.c, a.d, a.e, a.f) == std::tie(b.a, b.b, b.c, b.d, b.e, b.f);
}

bool IsSame(const StreamColour& a, const StreamColour& b) {
    return std::memcmp(&a, &b, sizeof a) == 0;
}

constexpr const char* kDamaged = "damaged parts are left out";

// What the host has for MuPDF's blend modes; for others it is none.
constexpr Blend kBlends[] = {
    Blend::kNormal,     // normal
    Blend::kMultiply,   // multiply
    Blend::kScreen,     // screen
    Blend::kOverlay,    // overlay
    Blend::kDarken,     // darken
    Blend::kLighten,    // lighten
    Blend::kNormal,     // colour dodge
    Blend::kNormal,     // colour burn
    Blend::kHardLight,  // hard light
    Blend::kSoftLight,  // soft light
    Blend::kDifference, // difference
};

constexpr auto kNothing = [](auto&&...) {}; // to be done at the end of what is recorded

class Page {
public:
    Page(fz_context* context, Writer& writer, Glyphs& glyphs, double progressFrom, double progressTo)
        : context(context), session(writer.session), canvas(writer), glyphs(glyphs), parts(context, canvas),
          progressFrom(progressFrom), progressTo(progressTo) {}

    void Run(fz_page* page);

private:
    struct Device : fz_device {
        Page* page;
    };

    // The device's procedure for an act of the page. While a part is open, the call is recorded there: by
    // MuPDF's own procedure, and with the change of depth that it makes. Nothing may be thrown through MuPDF,
    // so a failure waits for the end. MuPDF gets an error of its own, or it would go on with all that is
    // left.
    template <auto kAct, auto kProcedure, int kDepth, class... Arguments>
    static void Call(fz_context* own, fz_device* device, Arguments... arguments) {
        Page& page = *static_cast<Device*>(device)->page;
        page.Try([&] {
            page.ReportProgress();
            page.DrawFilledText(page.IsOfFilledText(arguments...));
            page.pagesCalls += !page.isReplaying;
            if (kDepth == 0 && (IsOnNoPlate(own, arguments) || ...)) return;
            if (page.parts.Open())
                page.parts.Take<kProcedure, kDepth>(arguments...);
            else
                std::invoke(kAct, page, arguments...);
            page.isPainted |= kDepth == 0;
        });
        if (kDepth >= 0 && page.failure) fz_throw(own, FZ_ERROR_ABORT, "stopped");
    }

    // The same for marks, which nothing records.
    template <auto kMember, class... Arguments>
    static void Mark(fz_context*, fz_device* device, Arguments... arguments) {
        Page& page = *static_cast<Device*>(device)->page;
        page.Try([&] {
            page.DrawFilledText(false);
            (page.*kMember)(arguments...);
        });
    }

    template <class Act> void Try(Act act) {
        if (failure) return;
        try {
            act();
        } catch (const PdfError&) {
            session.NoteLoss(kDamaged);
        } catch (...) {
            failure = std::current_exception();
            cookie.abort = 1;
        }
    }

    // MuPDF doesn't know how much is left, so the page's share is used up ever more slowly.
    void ReportProgress() {
        constexpr size_t kInterval = 256;
        constexpr double kCallsToHalf = 20000, kWorkForCall = 1000;
        session.Spend(kWorkForCall);
        if (calls++ % kInterval == 0)
            session.Progress(progressFrom +
                             (progressTo - progressFrom) * double(calls) / (double(calls) + kCallsToHalf));
    }

    // None for what can't be seen.
    std::optional<StreamColour> Colour(fz_colorspace* space, const float* components, float alpha) const {
        if (alpha <= 0) return {};
        return canvas.ink ? *canvas.ink : ColourOf(context, space, components);
    }

    Pen PenOf(const fz_stroke_state& stroke, const fz_matrix& matrix, const StreamColour& colour) {
        constexpr double kVisible = 0.5;
        const double unevenness = std::min(std::hypot(matrix.a - matrix.d, matrix.b + matrix.c),
                                           std::hypot(matrix.a + matrix.d, matrix.b - matrix.c));
        if (stroke.linewidth * unevenness > kVisible)
            session.NoteLoss("lines have the same width in every direction");
        const double scale = fz_matrix_expansion(matrix);
        Pen pen{colour, stroke.linewidth * scale, int16_t(stroke.start_cap), int16_t(stroke.linejoin),
                stroke.miterlimit};
        for (const float length : std::span(stroke.dash_list, size_t(stroke.dash_len)))
            pen.dashes.push_back(length * scale);
        pen.dashPhase = stroke.dash_phase * scale;
        return pen;
    }

    void FillPath(const fz_path* path, int isEvenOdd, fz_matrix matrix, fz_colorspace* space,
                  const float* components, float alpha, fz_color_params) {
        if (const auto colour = Colour(space, components, alpha))
            canvas.Add(Canvas::Shape{PathOf(context, path, matrix), {Paint{*colour}, {}, !isEvenOdd}}, alpha);
    }

    void StrokePath(const fz_path* path, const fz_stroke_state* stroke, fz_matrix matrix,
                    fz_colorspace* space, const float* components, float alpha, fz_color_params) {
        if (const auto colour = Colour(space, components, alpha))
            canvas.Add(Canvas::Shape{PathOf(context, path, matrix), {.pen = PenOf(*stroke, matrix, *colour)}},
                       alpha);
    }

    // What is cut by more contours than an object has becomes a picture.
    template <class Call> void Clip(Path path, Call call) {
        if (path.contours.size() > kMostContours) {
            const Box seen = canvas.VisibleArea();
            std::erase_if(path.contours,
                          [&](const Contour& contour) { return contour.Bounds().Within(seen).IsEmpty(); });
        }
        if (path.contours.size() <= kMostContours) return canvas.Add(Canvas::Clip{std::move(path)});
        parts.Begin(fz_pop_clip, call,
                    [this, before = pagesCalls - 1](const Part& part) { DrawPart(part, before); });
    }

    void ClipPath(const fz_path* given, int isEvenOdd, fz_matrix matrix, fz_rect bounds) {
        const Path path = PathOf(context, given, matrix);
        Clip(isEvenOdd ? path : EvenOddPath(session, path),
             [&](fz_device* to) { fz_clip_path(context, to, given, isEvenOdd, matrix, bounds); });
    }

    void ClipStrokePath(const fz_path* path, const fz_stroke_state* stroke, fz_matrix matrix,
                        fz_rect bounds) {
        parts.Begin(
            fz_pop_clip,
            [&](fz_device* to) { fz_clip_stroke_path(context, to, path, stroke, matrix, bounds); },
            [this, before = pagesCalls - 1](const Part& part) { DrawPart(part, before); });
    }
    void ClipStrokeText(const fz_text* text, const fz_stroke_state* stroke, fz_matrix matrix,
                        fz_rect bounds) {
        parts.Begin(
            fz_pop_clip,
            [&](fz_device* to) { fz_clip_stroke_text(context, to, text, stroke, matrix, bounds); },
            [this, before = pagesCalls - 1](const Part& part) { DrawPart(part, before); });
    }

    static fz_matrix GlyphMatrix(const fz_text_span& span, const fz_text_item& glyph,
                                 const fz_matrix& matrix) {
        fz_matrix own = span.trm;
        own.e = glyph.x;
        own.f = glyph.y;
        return fz_concat(own, matrix);
    }

    Path GlyphOutline(const fz_text_span& span, const fz_text_item& glyph, const fz_matrix& matrix) const {
        return OutlineOf(session, context, span.font, glyph.gid, GlyphMatrix(span, glyph, matrix));
    }

    Path TextOutline(const fz_text* text, const fz_matrix& matrix) const {
        Path all;
        for (const fz_text_span* span = text->head; span; span = span->next)
            for (const fz_text_item& glyph : std::span(span->items, size_t(span->len)))
                if (glyph.gid >= 0)
                    std::ranges::move(GlyphOutline(*span, glyph, matrix).contours,
                                      std::back_inserter(all.contours));
        return all;
    }

    // The glyphs of some fonts are small drawings.
    void DrawGlyph(const fz_text_span& span, const fz_text_item& glyph, const fz_matrix& matrix,
                   const StreamColour& colour, float alpha, const std::optional<Pen>& outline) {
        if (glyph.ucs != ' ') {
            session.NoteLoss("some characters are shapes");
            canvas.EndLine(); // the next letters don't follow those before
        }
        if (!fz_font_t3_procs(context, span.font))
            return canvas.Add(
                Canvas::Shape{GlyphOutline(span, glyph, matrix), {Paint{colour}, outline, true}}, alpha);
        constexpr int kGlyphCount = 256;
        const std::optional<StreamColour> around = canvas.ink;
        if (glyph.gid >= kGlyphCount) return;
        if (!(span.font->t3flags[glyph.gid] & FZ_DEVFLAG_COLOR)) canvas.ink = colour;
        if (alpha < 1) canvas.Add(Canvas::Group{{alpha}});
        Replay([&] {
            fz_run_t3_glyph(context, span.font, glyph.gid, GlyphMatrix(span, glyph, matrix), device);
        });
        if (alpha < 1) canvas.Add(Canvas::End());
        canvas.ink = around;
    }

    void FillText(const fz_text* text, fz_matrix matrix, fz_colorspace* space, const float* components,
                  float alpha, fz_color_params) {
        if (const auto colour = Colour(space, components, alpha))
            filledText = FilledText{Hold(context, fz_drop_text, [&] { return fz_keep_text(context, text); }),
                                    matrix, *colour, alpha};
    }

    // Text waits for the next call. When that is its outline, both are shapes: another font wouldn't fit.
    bool IsOfFilledText(const fz_text* text, const auto&...) const {
        return filledText && filledText->text.get() == text;
    }
    bool IsOfFilledText(const auto&...) const { return false; }

    // But a thin outline in the colour of the letters is how programs make them bold in a font that lacks it.
    bool IsOfFilledText(const fz_text* text, const fz_stroke_state* stroke, const fz_matrix& matrix,
                        fz_colorspace* space, const float* components, float alpha, const auto&...) {
        constexpr float kThin = 0.06F; // ems
        if (!filledText || filledText->text.get() != text) return false;
        const std::optional<StreamColour> colour = Colour(space, components, alpha);
        const fz_text_span* const span = text->head;
        if (!colour || !IsSame(*colour, filledText->colour) || alpha != filledText->alpha || !span ||
            !IsSame(matrix, filledText->matrix) || fz_font_t3_procs(context, span->font) ||
            stroke->linewidth > kThin * fz_matrix_expansion(span->trm))
            return true;
        filledText->outline = PenOf(*stroke, matrix, *colour);
        return false;
    }
    void DrawFilledText(bool isOutlined) {
        const std::optional<FilledText> filled = std::exchange(filledText, std::nullopt);
        if (!filled) return;
        const auto& [text, matrix, colour, alpha, outline] = *filled;
        isBoldened = outline.has_value();
        for (const fz_text_span* span = text->head; span; span = span->next)
            isOutlined &= !fz_font_t3_procs(context, span->font);
        if (isOutlined) {
            session.NoteLoss("some characters are shapes");
            return canvas.Add(Canvas::Shape{TextOutline(text.get(), matrix), {Paint{colour}, {}, true}},
                              alpha);
        }
        for (const fz_text_span* span = text->head; span; span = span->next) {
            const Words words = WordsOf(context, *span, matrix, colour, isBoldened, glyphs);
            for (const std::string& family : words.families)
                session.NoteReplacedFont(NameOf(context, span->font), family);
            for (const Line& line : words.lines) canvas.Add(line, alpha);
            for (const fz_text_item& glyph : words.shapes)
                DrawGlyph(*span, glyph, matrix, colour, alpha, outline);
        }
    }

    void StrokeText(const fz_text* text, const fz_stroke_state* stroke, fz_matrix matrix,
                    fz_colorspace* space, const float* components, float alpha, fz_color_params) {
        if (std::exchange(isBoldened, false)) return;
        if (const auto colour = Colour(space, components, alpha))
            canvas.Add(Canvas::Shape{TextOutline(text, matrix), {.pen = PenOf(*stroke, matrix, *colour)}},
                       alpha);
    }

    // A clip is pushed even when its shape can't be had, since it will be popped.
    void ClipText(const fz_text* text, fz_matrix matrix, fz_rect bounds) try {
        Clip(TextOutline(text, matrix),
             [&](fz_device* to) { fz_clip_text(context, to, text, matrix, bounds); });
    } catch (const PdfError&) {
        canvas.Add(Canvas::Group());
        throw;
    }

    void FillShade(fz_shade* shade, fz_matrix matrix, float alpha, fz_color_params colours) {
        if (alpha <= 0 || DrawShading(context, *shade, matrix, alpha, canvas)) return;
        SpendForMesh(session, context, shade, matrix, canvas.VisibleArea());
        parts.AddPicture([&](fz_device* to) { fz_fill_shade(context, to, shade, matrix, alpha, colours); });
    }

    Pixels Decoded(fz_image* image) const {
        session.Spend(double(image->w) * image->h);
        return PixelsOf(context, image);
    }

    // Some have a hundred million pixels for a small sign. These are no finer than pictures of parts need be.
    Pixels DecodedMask(fz_image* image, const fz_matrix& matrix) const {
        constexpr double kLarge = 1 << 26, kWorkForPassedPixel = 0.25;
        const double pixels = double(image->w) * image->h;
        if (pixels < kLarge) return Decoded(image);
        session.Spend(kWorkForPassedPixel * pixels);
        const fz_matrix shown = fz_concat(matrix, fz_scale(float(kDotsInPoint), float(kDotsInPoint)));
        const Pixels mask = PixelsOf(context, image, &shown);
        session.Spend(double(mask->w) * mask->h);
        return mask;
    }

    void FillImage(fz_image* image, fz_matrix matrix, float alpha, fz_color_params) {
        if (alpha <= 0) return;
        canvas.Add(RasterOf(Decoded(image), softMask, matrix, image->interpolate), alpha);
    }

    void FillImageMask(fz_image* image, fz_matrix matrix, fz_colorspace* space, const float* components,
                       float alpha, fz_color_params) {
        const auto colour = Colour(space, components, alpha);
        if (!colour) return;
        const Pixels mask = DecodedMask(image, matrix);
        if (std::optional<Path> outline = OutlineOf(*mask, matrix))
            canvas.Add(Canvas::Shape{std::move(*outline), {.fill = Paint{*colour}}}, alpha);
        else
            canvas.Add(StencilOf(mask, *colour, matrix), alpha);
    }

    // A soft one is mostly that of one picture.
    void ClipImageMask(fz_image* image, fz_matrix matrix, fz_rect bounds) try {
        const Pixels mask = DecodedMask(image, matrix);
        if (std::optional<Path> outline = OutlineOf(*mask, matrix))
            return canvas.Add(Canvas::Clip{std::move(*outline)});
        parts.Begin(
            fz_pop_clip, [&](fz_device* to) { fz_clip_image_mask(context, to, image, matrix, bounds); },
            [this, mask, matrix, before = pagesCalls - 1](const Part& part) {
                if (part.calls != 1 || !part.picture || !IsSame(*part.picture, matrix))
                    return DrawPart(part, before);
                softMask = mask;
                Play(part.content);
                softMask = nullptr;
            });
    } catch (const PdfError&) {
        if (!parts.Open()) canvas.Add(Canvas::Group());
        throw;
    }

    void PopClip() { canvas.Add(Canvas::End()); }

    // What is drawn until the mask ends is the mask, and then, until the clip ends, what it covers. One that
    // is the same all over is an opacity.
    void BeginMask(fz_rect area, int isLuminosity, fz_colorspace* space, const float* background,
                   fz_color_params colours) {
        parts.Begin(
            fz_pop_clip,
            [&](fz_device* to) {
                fz_begin_mask(context, to, area, isLuminosity, space, background, colours);
            },
            [this, before = pagesCalls - 1](const Part& part) {
                const std::optional<double> opacity = parts.EvenOpacity(part);
                if (!opacity) return DrawPart(part, before);
                if (*opacity > 0) AddGroup(part, {*opacity});
            });
        parts.Open()->isInMask = true;
    }

    void BeginGroup(fz_rect area, fz_colorspace* space, int isIsolated, int isKnockout, int blend,
                    float alpha) {
        if (alpha <= 0)
            return parts.Begin(
                fz_end_group, [](fz_device*) {}, [](const Part&) {}); // it can't be seen
        const size_t mode = size_t(blend & FZ_BLEND_MODEMASK);
        const Transparency transparency{alpha, mode < std::size(kBlends) ? kBlends[mode] : Blend::kNormal};
        const bool isKnown = mode == 0 || transparency.blend != Blend::kNormal;
        const bool hidesItself = isKnockout && IsVisibleKnockout(pagesCalls - 1);
        if (!isKnown || hidesItself || MindsGround(transparency.blend))
            return parts.Begin(
                fz_end_group,
                [&](fz_device* to) {
                    fz_begin_group(context, to, area, space, isIsolated, isKnockout, blend, alpha);
                },
                [=, this, before = pagesCalls - 1](const Part& part) {
                    if (!isKnown || (hidesItself && mode != 0))
                        DrawBlended(part, before);
                    else if (hidesItself)
                        DrawPart(part, before);
                    else
                        AddBlended(part, transparency, before);
                });
        openGroups.push_back(pagesCalls - 1);
        surroundings.push_back(surroundings.back());
        Surroundings& own = surroundings.back();
        own.isWritten = !transparency.IsNone();
        const bool isApart = isIsolated && (isPainted || own.isWritten); // else the page is as empty
        if (own.isWritten || isApart) {
            own.firstCall = pagesCalls;
            own.paintedArea = {};
        }
        if (mode != 0 || isApart) own.firstSeen = pagesCalls;
        if (own.isWritten) canvas.Add(Canvas::Group{transparency});
    }
    void EndGroup() {
        if (openGroups.empty()) return;
        if (surroundings.back().isWritten) canvas.Add(Canvas::End());
        surroundings.pop_back();
        openGroups.pop_back();
    }

    bool IsVisibleKnockout(size_t callsBefore) {
        if (isReplaying) return false;
        if (!knockouts) knockouts = VisibleKnockouts(session, context, source, toPage);
        return knockouts->contains(callsBefore);
    }

    // In a PDF file nothing lies below the first shapes of the page or of an isolated group, and so no mode
    // changes them. The host has white paper there, on which most modes leave white, or what lies below the
    // group. In its transparent groups modes are right only on what is opaque.
    bool MindsGround(Blend blend) const {
        const bool isOnPage = surroundings.back().firstCall == 0;
        return blend != Blend::kNormal && !isReplaying &&
               !(isOnPage && (blend == Blend::kMultiply || blend == Blend::kDarken));
    }
    void AddBlended(const Part& part, Transparency transparency, size_t callsBefore) {
        const std::optional<double> ground = OpacityBelow(part, callsBefore);
        const bool isAlone = ground == 0 && surroundings.back().firstSeen == surroundings.back().firstCall;
        if (!isAlone && ground != 1) return DrawBlended(part, callsBefore);
        if (isAlone && part.blends) return parts.Draw(part); // what is in it would blend with the page
        if (isAlone) transparency.blend = Blend::kNormal;
        AddGroup(part, transparency);
    }
    void AddGroup(const Part& part, const Transparency& transparency) {
        if (!transparency.IsNone()) canvas.Add(Canvas::Group{transparency});
        Play(part.content);
        if (!transparency.IsNone()) canvas.Add(Canvas::End());
    }

    // Of what the calls before have drawn there, on the page or in the group around; none when it isn't the
    // same all over.
    std::optional<double> OpacityBelow(const Part& part, size_t callsBefore) {
        const Box covered =
            BoundsOf(context, canvas.VisibleArea(), [&](fz_device* onto) { part.content.Play(onto); });
        Surroundings& around = surroundings.back();
        if (around.paintedArea.Holds(covered)) return 1;
        constexpr size_t kMostCalls = 100'000; // beyond, the host's way must do
        if (!MayRepeat(callsBefore, kMostCalls)) {
            session.NoteLoss("some blend modes show on white");
            return 1;
        }
        const Recording ground(context);
        RecordGround(
            session, context, source, toPage, {around.firstCall, callsBefore, openGroups}, [](fz_device*) {},
            ground);
        for (const Box& area : {canvas.VisibleArea(), covered}) {
            const std::optional<double> opacity =
                EvenOpacityOf(session, context, area, [&](fz_device* onto) { ground.Play(onto); });
            if (opacity == 1) around.paintedArea = area;
            if (opacity) return opacity;
        }
        return {};
    }
    bool MayRepeat(size_t callCount, size_t most) {
        if (repeatedCalls + callCount > most) return false;
        repeatedCalls += callCount;
        return true;
    }

    // As a picture; when something in it blends with what lies below, with that.
    void DrawPart(const Part& part, size_t callsBefore) {
        if (part.blends)
            DrawBlended(part, callsBefore);
        else
            parts.Draw(part);
    }

    // By a mode that the host lacks, or only in part, on what the calls before have drawn.
    void DrawBlended(const Part& part, size_t callsBefore) {
        constexpr size_t kMostCalls = 5'000'000; // that are made again, on the whole page
        const auto draw = [&](fz_device* onto) { part.Play(context, onto); };
        if (isReplaying || !MayRepeat(callsBefore, kMostCalls)) {
            session.NoteLoss("some blend modes are left out");
            return parts.AddPicture(draw);
        }
        const Recording whole(context);
        const size_t first = surroundings.back().firstSeen;
        RecordGround(session, context, source, toPage, {first, callsBefore, openGroups}, draw, whole);
        parts.AddPicture(draw, [&](fz_device* onto) {
            if (first == 0)
                DrawOnPaper(context, onto, whole);
            else
                whole.Play(onto);
        });
    }

    // The area to cover and the cell are in the pattern's own space.
    void BeginTile(fz_rect area, fz_rect cell, float across, float down, fz_matrix matrix, int id) {
        const double width = std::abs(across), height = std::abs(down);
        const Tiling tiling{
            Point{matrix.a, matrix.b} * width,       Point{matrix.c, matrix.d} * height,
            std::ceil((area.x0 - cell.x1) / width),  std::floor((area.x1 - cell.x0) / width),
            std::ceil((area.y0 - cell.y1) / height), std::floor((area.y1 - cell.y0) / height)};
        parts.Begin(
            fz_end_tile,
            [&](fz_device* to) { fz_begin_tile_id(context, to, area, cell, across, down, matrix, id); },
            [this, tiling, cellOnPage = Mapped(cell, matrix), before = pagesCalls - 1,
             work = WorkOfTiles(area, cell, across, down, matrix)](const Part& part) {
                if (DrawTiles(part, tiling, cellOnPage)) return;
                session.Spend(work);
                DrawPart(part, before);
            });
    }
    // False when there are too many.
    bool DrawTiles(const Part& part, const Tiling& tiling, const Path& cell) {
        constexpr double kMostShapes = 20000, kFarthestCell = 1e9;
        const double shapes = tiling.Count() * part.calls;
        if (!(shapes + repeatedShapes <= kMostShapes) ||
            !(std::abs(tiling.firstRow) + std::abs(tiling.firstColumn) < kFarthestCell))
            return false;
        repeatedShapes += shapes;
        canvas.BeginTile(tiling);
        canvas.Add(Canvas::Clip{cell});
        Play(part.content);
        canvas.Add(Canvas::End());
        canvas.EndTile();
        return true;
    }

    void Play(const Recording& content) {
        Replay([&] { content.Play(device); });
    }
    // Calls that MuPDF doesn't make for the page itself. What was begun for them can be ended even when they
    // fail.
    template <class Calls> void Replay(Calls make) {
        const bool wasReplaying = std::exchange(isReplaying, true);
        try {
            Guarded(context, make);
            DrawFilledText(false);
        } catch (const PdfError&) {
            session.NoteLoss(kDamaged);
        }
        isReplaying = wasReplaying;
    }

    void BeginMark(const char* layer, bool isVisible) {
        const bool isHiddenInPart = parts.Open() && !isVisible;
        if (isHiddenInPart) ++parts.Open()->hiddenMarks;
        marks.push_back({layer != nullptr, isHiddenInPart});
        if (layer) canvas.BeginLayer(layer, isVisible);
    }
    void EndMark() {
        if (marks.empty()) return;
        const OpenMark mark = marks.back();
        marks.pop_back();
        if (mark.isLayer) canvas.EndLayer();
        if (mark.isHiddenInPart && parts.Open()) --parts.Open()->hiddenMarks;
    }

    fz_context* const context;
    Session& session;
    Canvas canvas;
    Glyphs& glyphs;
    Parts parts;
    const double progressFrom, progressTo;
    Device* device = nullptr;
    fz_cookie cookie{};
    std::exception_ptr failure;
    pdf_page* source = nullptr;
    fz_matrix toPage{};
    size_t calls = 0, pagesCalls = 0; // those that MuPDF makes for the page itself
    bool isReplaying = false;
    bool isPainted = false;    // by anything so far
    size_t repeatedCalls = 0;  // for blend modes
    double repeatedShapes = 0; // of patterns
    struct OpenMark {
        bool isLayer, isHiddenInPart;
    };
    std::vector<OpenMark> marks;
    // Of what is drawn now: the page, or the innermost group that is open.
    struct Surroundings {
        bool isWritten = false;
        size_t firstCall = 0; // of what lies in the host's group, or isolated one, and may be below
        size_t firstSeen = 0; // of what blend modes see
        Box paintedArea{};    // in which something lies below all that follows
    };
    std::vector<Surroundings> surroundings{{}};
    std::vector<size_t> openGroups; // by how many calls the page makes before each
    std::optional<std::set<size_t>> knockouts;
    struct FilledText {
        Held<const fz_text> text;
        fz_matrix matrix;
        StreamColour colour;
        float alpha;
        std::optional<Pen> outline = {}; // that makes it bold
    };
    std::optional<FilledText> filledText; // that isn't drawn yet
    bool isBoldened = false;              // the text that was drawn last, and its outline is still to come
    Pixels softMask;                      // of the picture that is drawn
};

void Page::Run(fz_page* page) {
    const Held<fz_device> held =
        Hold(context, fz_drop_device, [&] { return fz_new_device_of_size(context, sizeof(Device)); });
    device = static_cast<Device*>(held.get());
    device->page = this;
    device->fill_path = Call<&Page::FillPath, fz_fill_path, 0>;
    device->stroke_path = Call<&Page::StrokePath, fz_stroke_path, 0>;
    device->clip_path = Call<&Page::ClipPath, fz_clip_path, 1>;
    device->clip_stroke_path = Call<&Page::ClipStrokePath, fz_clip_stroke_path, 1>;
    device->fill_text = Call<&Page::FillText, fz_fill_text, 0>;
    device->stroke_text = Call<&Page::StrokeText, fz_stroke_text, 0>;
    device->clip_text = Call<&Page::ClipText, fz_clip_text, 1>;
    device->clip_stroke_text = Call<&Page::ClipStrokeText, fz_clip_stroke_text, 1>;
    device->fill_shade = Call<&Page::FillShade, fz_fill_shade, 0>;
    device->fill_image = Call<&Page::FillImage, DrawImage, 0>;
    device->fill_image_mask = Call<&Page::FillImageMask, fz_fill_image_mask, 0>;
    device->clip_image_mask = Call<&Page::ClipImageMask, fz_clip_image_mask, 1>;
    device->pop_clip = Call<&Page::PopClip, fz_pop_clip, -1>;
    device->begin_mask = Call<&Page::BeginMask, fz_begin_mask, 1>;
    device->end_mask = Call<kNothing, fz_end_mask_tr, 0>;
    device->begin_group = [](fz_context* own, fz_device* on, fz_rect area, fz_colorspace* space,
                             int isIsolated, int isKnockout, int blend, float opacity) {
        Call<&Page::BeginGroup, fz_begin_group, 1>(own, on, area, space, isIsolated, isKnockout, blend,
                                                   OpacityOfGroup(on, opacity));
    };
    device->end_group = Call<&Page::EndGroup, fz_end_group, -1>;
    device->begin_tile = [](fz_context* own, fz_device* on, fz_rect area, fz_rect cell, float across,
                            float down, fz_matrix matrix, int id) {
        Call<&Page::BeginTile, fz_begin_tile_id, 1>(own, on, area, cell, across, down, matrix, id);
        return 0; // it isn't known from before
    };
    device->end_tile = Call<kNothing, fz_end_tile, -1>;
    try {
        fz_rect bounds;
        Guarded(context, [&] { bounds = fz_bound_page(context, page); });
        source = pdf_page_from_fz_page(context, page);
        toPage = fz_translate(-bounds.x0, -bounds.y0);
        RunPage(session, context, source, device, toPage, {Mark<&Page::BeginMark>, Mark<&Page::EndMark>},
                &cookie);
        Try([&] { DrawFilledText(false); });
        Guarded(context, [&] { fz_close_device(context, device); });
    } catch (const PdfError&) {
        ++cookie.errors;
    }
    if (failure) std::rethrow_exception(failure);
    if (cookie.errors || parts.Open()) session.NoteLoss(kDamaged);
    canvas.Flush();
}
} // namespace

void DrawPage(fz_context* context, fz_page* page, Writer& writer, Glyphs& glyphs, double progressFrom,
              double progressTo) {
    Page(context, writer, glyphs, progressFrom, progressTo).Run(page);
}

} // namespace filters

// The device that MuPDF draws a page on.
#include "Platform/GraphicsFilters/Pdf/Device.h"

#include "Platform/GraphicsFilters/Pdf/Canvas.h"
#include "Platform/GraphicsFilters/Pdf/Contents.h"
#include "Platform/GraphicsFilters/Pdf/Ground.h"
#include "Platform/GraphicsFilters/Pdf/Images.h"
#include "Platform/GraphicsFilters/Pdf/Recording.h"
#include "Platform/GraphicsFilters/Pdf/Shadings.h"
#include "Platform/GraphicsFilters/Pdf/Words.h"

#include <cstring>
#include <span>
#include <tuple>

namespace filters {
namespace {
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

template <auto kFirst, auto kSecond>
constexpr bool Is = std::is_same_v<std::integral_constant<decltype(kFirst), kFirst>,
                                   std::integral_constant<decltype(kSecond), kSecond>>;

class Page {
public:
    Page(fz_context* context, Writer& writer, double progressFrom, double progressTo)
        : context(context), session(writer.session), canvas(writer), progressFrom(progressFrom),
          progressTo(progressTo) {}

    void Run(fz_page* page);

private:
    struct Device : fz_device {
        Page* page;
    };

    // A part that no shape can say, or not before it is known: it begins with a call and ends with that one's
    // counterpart.
    struct Part {
        explicit Part(fz_context* context) : opening(context), content(context) {}

        Recording opening, content;
        void (*close)(fz_context*, fz_device*) = nullptr;
        void (Page::*finish)(const Part&) = nullptr;
        int depth = 1;         // of what has been begun and not ended
        bool isInMask = false; // the opening goes on until the mask ends
        int calls = 0;
        std::optional<fz_matrix> picture; // of the last one
        int hiddenMarks = 0;              // open ones
        size_t callsBefore = 0;           // MuPDF's own
    };

    // The device's procedure for a member. While a part is open, MuPDF's own procedure hands the call on to
    // it; it changes the depth by so much. Nothing may be thrown through MuPDF, so a failure waits for the
    // end.
    template <auto kMember, auto kHandOn, int kDepth, class... Arguments>
    static void Call(fz_context* context, fz_device* device, Arguments... arguments) {
        Page& page = *static_cast<Device*>(device)->page;
        if (page.failure) return;
        try {
            page.ReportProgress();
            page.pagesCalls += !page.isReplaying;
            if (!page.part) return (page.*kMember)(arguments...);
            Part& part = *page.part;
            part.depth += kDepth;
            if (part.depth == 0) return page.FinishPart();
            constexpr bool isDrawing = kDepth == 0 && !Is<kMember, &Page::EndMask>;
            if (isDrawing && part.hiddenMarks > 0) return;
            ++part.calls;
            if constexpr (Is<kMember, &Page::FillImage>) part.picture = std::get<1>(std::tuple(arguments...));
            const Recording& to = part.isInMask ? part.opening : part.content;
            Guarded(context, [&] { kHandOn(context, to.Device(), arguments...); });
            if (Is<kMember, &Page::EndMask> && part.depth == 1) part.isInMask = false;
        } catch (const PdfError&) {
            page.session.NoteLoss(kDamaged);
        } catch (...) {
            page.failure = std::current_exception();
            page.cookie.abort = 1;
        }
    }

    // The same for marks, which nothing records.
    template <auto kMember, class... Arguments>
    static void Mark(fz_context*, fz_device* device, Arguments... arguments) {
        Page& page = *static_cast<Device*>(device)->page;
        if (page.failure) return;
        try {
            (page.*kMember)(arguments...);
        } catch (...) {
            page.failure = std::current_exception();
            page.cookie.abort = 1;
        }
    }

    // MuPDF doesn't know how much is left, so the page's share is used up ever more slowly.
    void ReportProgress() {
        constexpr size_t kInterval = 256;
        constexpr double kCallsToHalf = 20000;
        if (calls++ % kInterval == 0)
            session.Progress(progressFrom +
                             (progressTo - progressFrom) * double(calls) / (double(calls) + kCallsToHalf));
    }

    // None for what can't be seen.
    std::optional<StreamColour> Colour(fz_colorspace* space, const float* components, float alpha) const {
        if (alpha <= 0) return {};
        return glyphColour ? *glyphColour : ColourOf(context, space, components);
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

    void ClipPath(const fz_path* given, int isEvenOdd, fz_matrix matrix, fz_rect) {
        const Path path = PathOf(context, given, matrix);
        canvas.Add(Canvas::Clip{isEvenOdd ? path : EvenOddPath(path)});
    }

    void ClipStrokePath(const fz_path* path, const fz_stroke_state* stroke, fz_matrix matrix,
                        fz_rect bounds) {
        BeginPart(fz_pop_clip, &Page::DrawPicture,
                  [&](fz_device* to) { fz_clip_stroke_path(context, to, path, stroke, matrix, bounds); });
    }
    void ClipStrokeText(const fz_text* text, const fz_stroke_state* stroke, fz_matrix matrix,
                        fz_rect bounds) {
        BeginPart(fz_pop_clip, &Page::DrawPicture,
                  [&](fz_device* to) { fz_clip_stroke_text(context, to, text, stroke, matrix, bounds); });
    }

    static fz_matrix GlyphMatrix(const fz_text_span& span, const fz_text_item& glyph,
                                 const fz_matrix& matrix) {
        fz_matrix own = span.trm;
        own.e = glyph.x;
        own.f = glyph.y;
        return fz_concat(own, matrix);
    }

    Path GlyphOutline(const fz_text_span& span, const fz_text_item& glyph, const fz_matrix& matrix) const {
        const auto outline = Hold(context, fz_drop_path, [&] {
            return fz_outline_glyph(context, span.font, glyph.gid, GlyphMatrix(span, glyph, matrix));
        });
        return outline ? PathOf(context, outline.get(), fz_identity) : Path();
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
                   const StreamColour& colour, float alpha) {
        if (glyph.ucs != ' ') session.NoteLoss("some characters are shapes");
        if (!fz_font_t3_procs(context, span.font))
            return canvas.Add(Canvas::Shape{GlyphOutline(span, glyph, matrix), {Paint{colour}, {}, true}},
                              alpha);
        constexpr int kGlyphCount = 256;
        const std::optional<StreamColour> around = glyphColour;
        if (glyph.gid >= kGlyphCount) return;
        if (!(span.font->t3flags[glyph.gid] & FZ_DEVFLAG_COLOR)) glyphColour = colour;
        if (alpha < 1) canvas.Add(Canvas::Group{{alpha}});
        Replay([&] {
            fz_run_t3_glyph(context, span.font, glyph.gid, GlyphMatrix(span, glyph, matrix), device);
        });
        if (alpha < 1) canvas.Add(Canvas::End());
        glyphColour = around;
    }

    void FillText(const fz_text* text, fz_matrix matrix, fz_colorspace* space, const float* components,
                  float alpha, fz_color_params) {
        const auto colour = Colour(space, components, alpha);
        if (!colour) return;
        for (const fz_text_span* span = text->head; span; span = span->next) {
            Words words = WordsOf(context, *span, matrix, *colour, canvas.writer);
            for (Text& line : words.lines) canvas.Add(std::move(line), alpha);
            for (const fz_text_item* glyph : words.shapes) DrawGlyph(*span, *glyph, matrix, *colour, alpha);
        }
    }

    void StrokeText(const fz_text* text, const fz_stroke_state* stroke, fz_matrix matrix,
                    fz_colorspace* space, const float* components, float alpha, fz_color_params) {
        if (const auto colour = Colour(space, components, alpha))
            canvas.Add(Canvas::Shape{TextOutline(text, matrix), {.pen = PenOf(*stroke, matrix, *colour)}},
                       alpha);
    }

    // A clip is pushed even when its shape can't be had, since it will be popped.
    void ClipText(const fz_text* text, fz_matrix matrix, fz_rect) try {
        canvas.Add(Canvas::Clip{TextOutline(text, matrix)});
    } catch (const PdfError&) {
        canvas.Add(Canvas::Group());
        throw;
    }

    void FillShade(fz_shade* shade, fz_matrix matrix, float alpha, fz_color_params colours) {
        if (alpha <= 0 || DrawShading(context, *shade, matrix, alpha, canvas)) return;
        AddPicture([&](fz_device* to) { fz_fill_shade(context, to, shade, matrix, alpha, colours); });
    }

    void FillImage(fz_image* image, fz_matrix matrix, float alpha, fz_color_params) {
        if (alpha > 0) canvas.Add(RasterOf(PixelsOf(context, image), softMask, matrix), alpha);
    }

    void FillImageMask(fz_image* image, fz_matrix matrix, fz_colorspace* space, const float* components,
                       float alpha, fz_color_params) {
        const auto colour = Colour(space, components, alpha);
        if (!colour) return;
        const Pixels mask = PixelsOf(context, image);
        if (std::optional<Path> outline = OutlineOf(*mask, matrix))
            canvas.Add(Canvas::Shape{std::move(*outline), {.fill = Paint{*colour}}}, alpha);
        else
            canvas.Add(StencilOf(mask, *colour, matrix), alpha);
    }

    void ClipImageMask(fz_image* image, fz_matrix matrix, fz_rect bounds) try {
        const Pixels mask = PixelsOf(context, image);
        if (std::optional<Path> outline = OutlineOf(*mask, matrix))
            return canvas.Add(Canvas::Clip{std::move(*outline)});
        BeginPart(fz_pop_clip, &Page::FinishSoftClip,
                  [&](fz_device* to) { fz_clip_image_mask(context, to, image, matrix, bounds); });
        partsMask = {mask, matrix};
    } catch (const PdfError&) {
        if (!part) canvas.Add(Canvas::Group());
        throw;
    }
    // Mostly it is that of one picture.
    void FinishSoftClip(const Part& own) {
        const auto [mask, matrix] = std::exchange(partsMask, {});
        if (own.calls != 1 || !own.picture || std::memcmp(&*own.picture, &matrix, sizeof matrix) != 0)
            return DrawPicture(own);
        softMask = mask;
        Play(own.content);
        softMask = nullptr;
    }

    void PopClip() { canvas.Add(Canvas::End()); }

    // What is drawn until the mask ends is the mask, and then, until the clip ends, what it covers.
    void BeginMask(fz_rect area, int isLuminosity, fz_colorspace* space, const float* background,
                   fz_color_params colours) {
        BeginPart(fz_pop_clip, &Page::FinishMask, [&](fz_device* to) {
            fz_begin_mask(context, to, area, isLuminosity, space, background, colours);
        });
        part->isInMask = true;
    }
    void EndMask() {}
    // A mask that is the same all over is an opacity.
    void FinishMask(const Part& own) {
        const Box covered =
            BoundsOf(context, canvas.VisibleArea(), [&](fz_device* on) { own.content.Play(on); });
        const std::optional<double> opacity = EvenOpacityOf(context, covered, [&](fz_device* on) {
            const fz_rect all{float(covered.left) - 1, float(covered.top) - 1, float(covered.right) + 1,
                              float(covered.bottom) + 1};
            own.opening.Play(on);
            fz_path* const path = fz_new_path(context);
            fz_rectto(context, path, all.x0, all.y0, all.x1, all.y1);
            const float black = 0;
            fz_fill_path(context, on, path, 0, fz_identity, fz_device_gray(context), &black, 1,
                         fz_default_color_params);
            fz_drop_path(context, path);
            fz_pop_clip(context, on);
        });
        if (!opacity) return DrawPicture(own);
        if (*opacity <= 0) return;
        canvas.Add(Canvas::Group{{*opacity}});
        Play(own.content);
        canvas.Add(Canvas::End());
    }

    void BeginGroup(fz_rect area, fz_colorspace* space, int isIsolated, int isKnockout, int blend,
                    float alpha) {
        const size_t mode = size_t(blend & FZ_BLEND_MODEMASK);
        if (mode >= std::size(kBlends) || (mode > 0 && kBlends[mode] == Blend::kNormal))
            return BeginPart(fz_end_group, &Page::DrawBlended, [&](fz_device* to) {
                fz_begin_group(context, to, area, space, isIsolated, isKnockout, blend, alpha);
            });
        const Transparency transparency{alpha, kBlends[mode]};
        groupsAreWritten.push_back(!transparency.IsNone());
        if (groupsAreWritten.back()) canvas.Add(Canvas::Group{transparency});
    }
    void EndGroup() {
        if (groupsAreWritten.empty()) return;
        if (groupsAreWritten.back()) canvas.Add(Canvas::End());
        groupsAreWritten.pop_back();
    }

    // The area to cover and the cell are in the pattern's own space.
    void BeginTile(fz_rect area, fz_rect cell, float across, float down, fz_matrix matrix, int id) {
        BeginPart(fz_end_tile, &Page::FinishTile, [&](fz_device* to) {
            fz_begin_tile_id(context, to, area, cell, across, down, matrix, id);
        });
        across = std::abs(across);
        down = std::abs(down);
        tiling = {Point{matrix.a, matrix.b} * across,      Point{matrix.c, matrix.d} * down,
                  std::ceil((area.x0 - cell.x1) / across), std::floor((area.x1 - cell.x0) / across),
                  std::ceil((area.y0 - cell.y1) / down),   std::floor((area.y1 - cell.y0) / down)};
        tilesCell = Mapped(cell, matrix);
    }
    void EndTile() {}
    void FinishTile(const Part& own) {
        constexpr double kMostRepeated = 20000, kFarthestCell = 1e9;
        const Canvas::Tiling repeated = tiling;
        const bool isFine = !(repeated.Count() * own.calls + repeatedCalls <= kMostRepeated) ||
                            !(std::abs(repeated.firstRow) + std::abs(repeated.firstColumn) < kFarthestCell);
        if (isFine) return DrawPicture(own);
        repeatedCalls += repeated.Count() * own.calls;
        canvas.BeginTile(repeated);
        canvas.Add(Canvas::Clip{tilesCell});
        Play(own.content);
        canvas.Add(Canvas::End());
        canvas.EndTile();
    }

    template <class Open>
    void BeginPart(void (*close)(fz_context*, fz_device*), void (Page::*finish)(const Part&), Open open) {
        part = std::make_unique<Part>(context);
        part->close = close;
        part->finish = finish;
        part->callsBefore = pagesCalls - 1;
        Guarded(context, [&] { open(part->opening.Device()); });
    }
    void FinishPart() {
        const std::unique_ptr<Part> own = std::move(part);
        own->opening.Finish();
        own->content.Finish();
        (this->*own->finish)(*own);
    }
    void DrawPicture(const Part& own) {
        AddPicture([&](fz_device* on) {
            own.opening.Play(on);
            own.content.Play(on);
            own.close(context, on);
        });
    }
    // By a mode that the host lacks.
    void DrawBlended(const Part& own) {
        constexpr size_t kMostCalls = 5'000'000; // that are made again, on the whole page
        if (isReplaying || (repeatedPagesCalls += own.callsBefore) > kMostCalls) {
            session.NoteLoss("some blend modes are left out");
            return AddPicture([&](fz_device* on) { own.content.Play(on); });
        }
        const Recording whole(context);
        const auto addPart = [&](fz_device* on) {
            own.opening.Play(on);
            own.content.Play(on);
            own.close(context, on);
        };
        RecordOnGround(context, source, toPage, own.callsBefore, addPart, whole);
        AddPicture([&](fz_device* on) { own.content.Play(on); }, [&](fz_device* on) { whole.Play(on); });
    }
    template <class Draw> void AddPicture(Draw draw, const std::function<void(fz_device*)>& onGround = {}) {
        if (std::optional<Raster> picture = PictureOf(context, canvas.VisibleArea(), draw, onGround))
            canvas.Add(std::move(*picture));
    }
    void Play(const Recording& content) {
        Replay([&] { content.Play(device); });
    }
    // Calls that MuPDF doesn't make for the page itself.
    template <class Calls> void Replay(Calls make) {
        const struct Replaying {
            explicit Replaying(bool& on) : on(on), before(std::exchange(on, true)) {}
            ~Replaying() { on = before; }
            bool& on;
            const bool before;
        } replaying(isReplaying);
        Guarded(context, make);
    }

    void BeginMark(const char* layer, bool isVisible) {
        const bool isHiddenInPart = part && !isVisible;
        if (isHiddenInPart) ++part->hiddenMarks;
        marks.push_back({layer != nullptr, isHiddenInPart});
        if (layer) canvas.BeginLayer(layer, isVisible);
    }
    void EndMark() {
        if (marks.empty()) return;
        const OpenMark mark = marks.back();
        marks.pop_back();
        if (mark.isLayer) canvas.EndLayer();
        if (mark.isHiddenInPart && part) --part->hiddenMarks;
    }

    fz_context* const context;
    Session& session;
    Canvas canvas;
    const double progressFrom, progressTo;
    Device* device = nullptr;
    fz_cookie cookie{};
    std::exception_ptr failure;
    pdf_page* source = nullptr;
    fz_matrix toPage{};
    size_t calls = 0, pagesCalls = 0, repeatedPagesCalls = 0;
    bool isReplaying = false;
    std::unique_ptr<Part> part;             // that is open
    std::pair<Pixels, fz_matrix> partsMask; // of a clip that is a part
    Canvas::Tiling tiling{};                // of a tile that is a part, and its cell
    Path tilesCell;
    double repeatedCalls = 0; // by all tiles
    struct OpenMark {
        bool isLayer, isHiddenInPart;
    };
    std::vector<OpenMark> marks;
    std::vector<bool> groupsAreWritten; // those that are open
    std::optional<StreamColour> glyphColour;
    Pixels softMask; // of the picture that is drawn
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
    device->fill_image = Call<&Page::FillImage, fz_fill_image, 0>;
    device->fill_image_mask = Call<&Page::FillImageMask, fz_fill_image_mask, 0>;
    device->clip_image_mask = Call<&Page::ClipImageMask, fz_clip_image_mask, 1>;
    device->pop_clip = Call<&Page::PopClip, fz_pop_clip, -1>;
    device->begin_mask = Call<&Page::BeginMask, fz_begin_mask, 1>;
    device->end_mask = Call<&Page::EndMask, fz_end_mask, 0>;
    device->begin_group = Call<&Page::BeginGroup, fz_begin_group, 1>;
    device->end_group = Call<&Page::EndGroup, fz_end_group, -1>;
    device->begin_tile = [](fz_context* own, fz_device* on, fz_rect area, fz_rect cell, float across,
                            float down, fz_matrix matrix, int id) {
        Call<&Page::BeginTile, fz_begin_tile_id, 1>(own, on, area, cell, across, down, matrix, id);
        return 0; // it isn't known from before
    };
    device->end_tile = Call<&Page::EndTile, fz_end_tile, -1>;
    try {
        fz_rect bounds;
        Guarded(context, [&] { bounds = fz_bound_page(context, page); });
        source = pdf_page_from_fz_page(context, page);
        toPage = fz_translate(-bounds.x0, -bounds.y0);
        RunPage(context, source, device, toPage, {Mark<&Page::BeginMark>, Mark<&Page::EndMark>}, &cookie);
        Guarded(context, [&] { fz_close_device(context, device); });
    } catch (const PdfError&) {
        ++cookie.errors;
    }
    if (failure) std::rethrow_exception(failure);
    if (cookie.errors) session.NoteLoss(kDamaged);
    canvas.Flush();
}
} // namespace

void DrawPage(fz_context* context, fz_page* page, Writer& writer, double progressFrom, double progressTo) {
    Page(context, writer, progressFrom, progressTo).Run(page);
}

} // namespace filters

// The device that MuPDF draws a page on.
#include "Platform/GraphicsFilters/Pdf/Device.h"

#include "Platform/GraphicsFilters/Pdf/Canvas.h"
#include "Platform/GraphicsFilters/Pdf/Images.h"
#include "Platform/GraphicsFilters/Pdf/Shadings.h"
#include "Platform/GraphicsFilters/Pdf/Words.h"

#include <span>

namespace filters {
namespace {
constexpr const char* kDamaged = "damaged parts are left out";
constexpr const char* kSoftMasks = "soft masks are left out";
constexpr const char* kTransparency = "what is transparent is drawn as on white paper";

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

    // The device's procedure for a member. Nothing may be thrown through MuPDF, so a failure waits for the
    // end.
    template <auto kMember, class... Arguments>
    static void Call(fz_context*, fz_device* device, Arguments... arguments) {
        Page& page = *static_cast<Device*>(device)->page;
        if (page.failure) return;
        try {
            page.ReportProgress();
            if constexpr (std::is_invocable_v<decltype(kMember), Page, Arguments...>) {
                if (page.openMasks == 0) (page.*kMember)(arguments...);
            } else { // it needs none of them, and minds masks itself
                (page.*kMember)();
            }
        } catch (const PdfError&) {
            page.session.NoteLoss(kDamaged);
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

    float Opacity(float own) {
        const float opacity = own * opacities.back();
        if (opacity > 0 && opacity < 1) session.NoteLoss(kTransparency);
        return opacity;
    }

    // None for what can't be seen.
    std::optional<StreamColour> Colour(fz_colorspace* space, const float* components, float alpha) {
        const float opacity = Opacity(alpha);
        if (opacity <= 0) return {};
        return glyphColour ? *glyphColour : ColourOf(context, space, components, opacity);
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
            canvas.Add(Canvas::Shape{PathOf(context, path, matrix), {Paint{*colour}, {}, !isEvenOdd}});
    }

    void StrokePath(const fz_path* path, const fz_stroke_state* stroke, fz_matrix matrix,
                    fz_colorspace* space, const float* components, float alpha, fz_color_params) {
        if (const auto colour = Colour(space, components, alpha))
            canvas.Add(
                Canvas::Shape{PathOf(context, path, matrix), {.pen = PenOf(*stroke, matrix, *colour)}});
    }

    void ClipPath(const fz_path* given, int isEvenOdd, fz_matrix matrix, fz_rect) {
        const Path path = PathOf(context, given, matrix);
        canvas.Add(Canvas::Clip{isEvenOdd ? path : EvenOddPath(path)});
    }

    void ClipToStroke() {
        if (openMasks > 0) return;
        session.NoteLoss("clips in the shape of a stroke are left out");
        canvas.Add(Canvas::Group());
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
                   const StreamColour& colour) {
        if (glyph.ucs != ' ') session.NoteLoss("some characters are shapes");
        if (!fz_font_t3_procs(context, span.font))
            return canvas.Add(Canvas::Shape{GlyphOutline(span, glyph, matrix), {Paint{colour}, {}, true}});
        constexpr int kGlyphCount = 256;
        const std::optional<StreamColour> around = glyphColour;
        if (glyph.gid >= kGlyphCount) return;
        if (!(span.font->t3flags[glyph.gid] & FZ_DEVFLAG_COLOR)) glyphColour = colour;
        Guarded(context, [&] {
            fz_run_t3_glyph(context, span.font, glyph.gid, GlyphMatrix(span, glyph, matrix), device);
        });
        glyphColour = around;
    }

    void FillText(const fz_text* text, fz_matrix matrix, fz_colorspace* space, const float* components,
                  float alpha, fz_color_params) {
        const auto colour = Colour(space, components, alpha);
        if (!colour) return;
        for (const fz_text_span* span = text->head; span; span = span->next) {
            Words words = WordsOf(context, *span, matrix, *colour, canvas.writer);
            for (Text& line : words.lines) canvas.Add(std::move(line));
            for (const fz_text_item* glyph : words.shapes) DrawGlyph(*span, *glyph, matrix, *colour);
        }
    }

    void StrokeText(const fz_text* text, const fz_stroke_state* stroke, fz_matrix matrix,
                    fz_colorspace* space, const float* components, float alpha, fz_color_params) {
        if (const auto colour = Colour(space, components, alpha))
            canvas.Add(Canvas::Shape{TextOutline(text, matrix), {.pen = PenOf(*stroke, matrix, *colour)}});
    }

    // A clip is pushed even when its shape can't be had, since it will be popped.
    template <class Make> void ClipTo(Make make) try {
        canvas.Add(Canvas::Clip{make()});
    } catch (const PdfError&) {
        canvas.Add(Canvas::Group());
        throw;
    }

    void ClipText(const fz_text* text, fz_matrix matrix, fz_rect) {
        ClipTo([&] { return TextOutline(text, matrix); });
    }

    void FillShade(fz_shade* shade, fz_matrix matrix, float alpha, fz_color_params) {
        if (const float opacity = Opacity(alpha); opacity > 0)
            DrawShading(context, *shade, matrix, opacity, canvas);
    }

    void FillImage(fz_image* image, fz_matrix matrix, float alpha, fz_color_params) {
        const Pixels pixels = PixelsOf(context, image);
        if (pixels->alpha) session.NoteLoss(kTransparency);
        if (const float opacity = Opacity(alpha); opacity > 0)
            canvas.Add(RasterOf(pixels, image->mask ? softMask : nullptr, opacity, matrix));
    }

    void FillImageMask(fz_image* image, fz_matrix matrix, fz_colorspace* space, const float* components,
                       float alpha, fz_color_params) {
        const auto colour = Colour(space, components, alpha);
        if (!colour) return;
        const Pixels mask = PixelsOf(context, image);
        if (std::optional<Path> outline = OutlineOf(*mask, matrix))
            return canvas.Add(Canvas::Shape{std::move(*outline), {.fill = Paint{*colour}}});
        session.NoteLoss(kTransparency);
        canvas.Add(StencilOf(mask, *colour, matrix));
    }

    void ClipImageMask(fz_image* image, fz_matrix matrix, fz_rect) {
        ClipTo([&] {
            const Pixels mask = PixelsOf(context, image);
            const std::optional<Path> outline = OutlineOf(*mask, matrix);
            softMask = outline ? nullptr : mask;
            if (softMask) session.NoteLoss(kTransparency);
            return outline.value_or(Mapped(fz_unit_rect, matrix));
        });
    }

    void PopClip() {
        if (openMasks == 0) canvas.Add(Canvas::End());
    }

    // What draws a mask is passed over; then the mask counts as a clip.
    void BeginMask() {
        session.NoteLoss(kSoftMasks);
        ++openMasks;
    }
    void EndMask() {
        if (openMasks > 0 && --openMasks == 0) canvas.Add(Canvas::Group());
    }

    void BeginGroup(fz_rect, fz_colorspace*, int, int, int blendMode, float alpha) {
        if (blendMode != FZ_BLEND_NORMAL) session.NoteLoss("blend modes are left out");
        opacities.push_back(opacities.back() * alpha);
    }
    void EndGroup() {
        if (openMasks == 0 && opacities.size() > 1) opacities.pop_back();
    }

    // The area to cover and the cell are in the pattern's own space.
    void BeginTile(fz_rect area, fz_rect cell, float across, float down, fz_matrix matrix) {
        across = std::abs(across);
        down = std::abs(down);
        canvas.BeginTile({Point{matrix.a, matrix.b} * across, Point{matrix.c, matrix.d} * down,
                          std::ceil((area.x0 - cell.x1) / across), std::floor((area.x1 - cell.x0) / across),
                          std::ceil((area.y0 - cell.y1) / down), std::floor((area.y1 - cell.y0) / down)});
        canvas.Add(Canvas::Clip{Mapped(cell, matrix)});
    }
    void EndTile() {
        if (openMasks > 0) return;
        canvas.Add(Canvas::End());
        canvas.EndTile();
    }

    fz_context* const context;
    Session& session;
    Canvas canvas;
    const double progressFrom, progressTo;
    Device* device = nullptr;
    fz_cookie cookie{};
    std::exception_ptr failure;
    size_t calls = 0;
    int openMasks = 0;
    std::vector<float> opacities{1}; // of the open groups
    std::optional<StreamColour> glyphColour;
    Pixels softMask; // of the picture that follows
};

void Page::Run(fz_page* page) {
    const Held<fz_device> held =
        Hold(context, fz_drop_device, [&] { return fz_new_device_of_size(context, sizeof(Device)); });
    device = static_cast<Device*>(held.get());
    device->page = this;
    device->fill_path = Call<&Page::FillPath>;
    device->stroke_path = Call<&Page::StrokePath>;
    device->clip_path = Call<&Page::ClipPath>;
    device->clip_stroke_path = Call<&Page::ClipToStroke>;
    device->fill_text = Call<&Page::FillText>;
    device->stroke_text = Call<&Page::StrokeText>;
    device->clip_text = Call<&Page::ClipText>;
    device->clip_stroke_text = Call<&Page::ClipToStroke>;
    device->fill_shade = Call<&Page::FillShade>;
    device->fill_image = Call<&Page::FillImage>;
    device->fill_image_mask = Call<&Page::FillImageMask>;
    device->clip_image_mask = Call<&Page::ClipImageMask>;
    device->pop_clip = Call<&Page::PopClip>;
    device->begin_mask = Call<&Page::BeginMask>;
    device->end_mask = Call<&Page::EndMask>;
    device->begin_group = Call<&Page::BeginGroup>;
    device->end_group = Call<&Page::EndGroup>;
    device->begin_tile = [](fz_context* own, fz_device* on, fz_rect area, fz_rect cell, float across,
                            float down, fz_matrix matrix, int) {
        Call<&Page::BeginTile>(own, on, area, cell, across, down, matrix);
        return 0; // it isn't known from before
    };
    device->end_tile = Call<&Page::EndTile>;
    try {
        Guarded(context, [&] {
            const fz_rect bounds = fz_bound_page(context, page);
            fz_run_page(context, page, device, fz_translate(-bounds.x0, -bounds.y0), &cookie);
            fz_close_device(context, device);
        });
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

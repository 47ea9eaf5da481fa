// The device that MuPDF draws a page on.
#include "Platform/GraphicsFilters/Pdf/Device.h"

#include "Platform/GraphicsFilters/Pdf/Blending.h"
#include "Platform/GraphicsFilters/Pdf/Canvas.h"
#include "Platform/GraphicsFilters/Pdf/Contents.h"
#include "Platform/GraphicsFilters/Pdf/Images.h"
#include "Platform/GraphicsFilters/Pdf/Parts.h"
#include "Platform/GraphicsFilters/Pdf/Shadings.h"
#include "Platform/GraphicsFilters/Pdf/Styles.h"
#include "Platform/GraphicsFilters/Pdf/Texts.h"

#include <functional>
#include <span>
#include <tuple>

namespace filters {
namespace {
bool IsSame(const fz_matrix& a, const fz_matrix& b) {
    return std::tie(a.a, a.b, a.c, a.d, a.e, a.f) == std::tie(b.a, b.b, b.c, b.d, b.e, b.f);
}

constexpr const char* kDamaged = "damaged parts are left out";

// What the host has for MuPDF's blend modes.
constexpr std::optional<Blend> kBlends[] = {
    Blend::kNormal,     // normal
    Blend::kMultiply,   // multiply
    Blend::kScreen,     // screen
    Blend::kOverlay,    // overlay
    Blend::kDarken,     // darken
    Blend::kLighten,    // lighten
    {},                 // colour dodge
    {},                 // colour burn
    Blend::kHardLight,  // hard light
    Blend::kSoftLight,  // soft light
    Blend::kDifference, // difference
};

std::optional<Blend> BlendOf(int mode) {
    const size_t place = size_t(mode & FZ_BLEND_MODEMASK);
    return place < std::size(kBlends) ? kBlends[place] : std::nullopt;
}

constexpr auto kNothing = [](auto&&...) {}; // to be done at the end of what is recorded

class Page {
public:
    Page(fz_context* context, Writer& writer, Glyphs& glyphs, double progressFrom, double progressTo)
        : context(context), session(writer.session), canvas(writer), parts(context, canvas),
          blending(context, canvas, parts, run),
          texts(context, canvas, glyphs,
                [this](fz_font* font, int glyph, const fz_matrix& matrix) {
                    Replay([&] { fz_run_t3_glyph(this->context, font, glyph, matrix, device); });
                }),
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
            page.texts.DrawBefore(arguments...);
            page.run.calls += !page.run.isReplaying;
            if (kDepth == 0 && (IsOnNoPlate(own, arguments) || ...)) return;
            if (page.parts.Open())
                page.parts.Take<kProcedure, kDepth>(arguments...);
            else
                std::invoke(kAct, page, arguments...);
            if (kDepth == 0) page.blending.NotePaint();
        });
        if (kDepth >= 0 && page.failure) fz_throw(own, FZ_ERROR_ABORT, "stopped");
    }

    // The same for marks, which nothing records.
    template <auto kMember, class... Arguments>
    static void Mark(fz_context*, fz_device* device, Arguments... arguments) {
        Page& page = *static_cast<Device*>(device)->page;
        page.Try([&] {
            page.texts.DrawLast();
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

    std::optional<StreamColour> Colour(fz_colorspace* space, const float* components, float alpha) const {
        return ShownColour(context, canvas, space, components, alpha);
    }

    void FillPath(const fz_path* path, int isEvenOdd, fz_matrix matrix, fz_colorspace* space,
                  const float* components, float alpha, fz_color_params) {
        if (const auto colour = Colour(space, components, alpha))
            canvas.Add(Canvas::Shape{PathOf(context, path, matrix), {Paint{*colour}, {}, !isEvenOdd}}, alpha);
    }

    void StrokePath(const fz_path* path, const fz_stroke_state* stroke, fz_matrix matrix,
                    fz_colorspace* space, const float* components, float alpha, fz_color_params) {
        if (const auto colour = Colour(space, components, alpha))
            canvas.Add(Canvas::Shape{PathOf(context, path, matrix),
                                     {.pen = PenOf(session, *stroke, matrix, *colour)}},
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
                    [this, before = run.CallsBefore()](const Part& part) { blending.Draw(part, before); });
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
            [this, before = run.CallsBefore()](const Part& part) { blending.Draw(part, before); });
    }
    void ClipStrokeText(const fz_text* text, const fz_stroke_state* stroke, fz_matrix matrix,
                        fz_rect bounds) {
        parts.Begin(
            fz_pop_clip,
            [&](fz_device* to) { fz_clip_stroke_text(context, to, text, stroke, matrix, bounds); },
            [this, before = run.CallsBefore()](const Part& part) { blending.Draw(part, before); });
    }

    void FillText(const fz_text* text, fz_matrix matrix, fz_colorspace* space, const float* components,
                  float alpha, fz_color_params) {
        if (const auto colour = Colour(space, components, alpha)) texts.Fill(text, matrix, *colour, alpha);
    }

    void StrokeText(const fz_text* text, const fz_stroke_state* stroke, fz_matrix matrix,
                    fz_colorspace* space, const float* components, float alpha, fz_color_params) {
        if (const auto colour = Colour(space, components, alpha))
            texts.Stroke(text, matrix, PenOf(session, *stroke, matrix, *colour), alpha);
    }

    // A clip is pushed even when its shape can't be had, since it will be popped.
    void ClipText(const fz_text* text, fz_matrix matrix, fz_rect bounds) try {
        Clip(texts.Outline(text, matrix),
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
            [this, mask, matrix, before = run.CallsBefore()](const Part& part) {
                if (part.calls != 1 || !part.picture || !IsSame(*part.picture, matrix))
                    return blending.Draw(part, before);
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
            [this, before = run.CallsBefore()](const Part& part) {
                const std::optional<double> opacity = parts.EvenOpacity(part);
                if (!opacity) return blending.Draw(part, before);
                if (*opacity > 0) AddGroup(part, {*opacity});
            });
        parts.Open()->isInMask = true;
    }

    void BeginGroup(fz_rect area, fz_colorspace* space, int isIsolated, int isKnockout, int blend,
                    float alpha) {
        if (alpha <= 0)
            return parts.Begin(
                fz_end_group, [](fz_device*) {}, [](const Part&) {}); // it can't be seen
        const std::optional<Blend> mode = BlendOf(blend);
        const bool hidesItself = isKnockout && blending.IsVisibleKnockout();
        if (mode && !hidesItself && !blending.MindsGround(*mode))
            return blending.BeginGroup({alpha, *mode}, isIsolated);
        parts.Begin(
            fz_end_group,
            [&](fz_device* to) {
                fz_begin_group(context, to, area, space, isIsolated, isKnockout, blend, alpha);
            },
            [=, this, before = run.CallsBefore()](const Part& part) {
                std::optional<Transparency> inHost;
                if (mode && !hidesItself) inHost = blending.InHost(part, {alpha, *mode}, before);
                if (inHost)
                    AddGroup(part, *inHost);
                else
                    blending.Draw(part, before, part.blends || mode != Blend::kNormal);
            });
    }
    void EndGroup() { blending.EndGroup(); }

    void AddGroup(const Part& part, const Transparency& transparency) {
        if (!transparency.IsNone()) canvas.Add(Canvas::Group{transparency});
        Play(part.content);
        if (!transparency.IsNone()) canvas.Add(Canvas::End());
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
            [this, tiling, cellOnPage = Mapped(cell, matrix), before = run.CallsBefore(),
             work = WorkOfTiles(area, cell, across, down, matrix)](const Part& part) {
                if (DrawTiles(part, tiling, cellOnPage)) return;
                session.Spend(work);
                blending.Draw(part, before);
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
        const bool wasReplaying = std::exchange(run.isReplaying, true);
        try {
            Guarded(context, make);
            texts.DrawLast();
        } catch (const PdfError&) {
            session.NoteLoss(kDamaged);
        }
        run.isReplaying = wasReplaying;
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
    Parts parts;
    RunningPage run;
    Blending blending;
    Texts texts;
    const double progressFrom, progressTo;
    Device* device = nullptr;
    fz_cookie cookie{};
    std::exception_ptr failure;
    size_t calls = 0;          // with those that are made again
    double repeatedShapes = 0; // of patterns
    struct OpenMark {
        bool isLayer, isHiddenInPart;
    };
    std::vector<OpenMark> marks;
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
        run.page = pdf_page_from_fz_page(context, page);
        run.matrix = fz_translate(-bounds.x0, -bounds.y0);
        RunPage(session, context, run.page, device, run.matrix,
                {Mark<&Page::BeginMark>, Mark<&Page::EndMark>}, &cookie);
        Try([&] { texts.DrawLast(); });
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

// Parts of a page that no shape can say, or not before they are known: the calls that draw one are recorded
// from the one that begins it to the one that ends it.
#pragma once

#include "Platform/GraphicsFilters/Pdf/Canvas.h"
#include "Platform/GraphicsFilters/Pdf/Work.h"

#include <tuple>
#include <vector>

namespace filters {

struct Part {
    explicit Part(fz_context* context) : opening(context), content(context) {}

    // As a whole, with the clip or group that it is.
    void Play(fz_context* context, fz_device* onto) const {
        opening.Play(onto);
        content.Play(onto);
        close(context, onto);
    }

    Recording opening, content;
    void (*close)(fz_context*, fz_device*) = nullptr;
    std::function<void(const Part&)> finish;
    int depth = 1;                    // of what has been begun and not ended
    bool isInMask = false;            // what is drawn until the mask ends belongs to the opening
    int calls = 0;                    // in the content
    bool blends = false;              // with what lies below the part
    bool blendsApart = false;         // within an isolated group in it, whose modes see nothing else
    int isolation = 0;                // the depth of the outermost group in it that blends with nothing below
    int hiddenMarks = 0;              // open ones
    std::vector<double> work;         // of each call, as if all of the page was drawn
    std::optional<fz_matrix> picture; // where the last one lies
};

class Parts {
public:
    Parts(fz_context* context, Canvas& canvas) : context(context), canvas(canvas) {}

    // `open` makes the call that begins it, and `finish` does something with the whole.
    template <class Open>
    void Begin(void (*close)(fz_context*, fz_device*), Open open, std::function<void(const Part&)> finish) {
        part = std::make_unique<Part>(context);
        part->close = close;
        part->finish = std::move(finish);
        Guarded(context, [&] { open(part->opening.Device()); });
    }
    Part* Open() const { return part.get(); }

    // Records a call by MuPDF's own procedure for it. It changes the depth by so much, and may end the part.
    template <auto kProcedure, int kDepth, class... Arguments> void Take(Arguments... arguments) {
        constexpr bool isEndOfMask =
            std::is_same_v<decltype(kProcedure), decltype(&fz_end_mask_tr)> && kDepth == 0;
        part->depth += kDepth;
        if (part->depth == 0) return Finish();
        if (kDepth == 0 && !isEndOfMask && part->hiddenMarks > 0) return;
        if (part->depth < part->isolation) part->isolation = 0;
        if constexpr (std::is_same_v<decltype(kProcedure), decltype(&fz_begin_group)>)
            [&](const fz_rect&, fz_colorspace*, int isIsolated, int, int blend, float) {
                if (blend != FZ_BLEND_NORMAL && !part->isInMask)
                    (part->isolation ? part->blendsApart : part->blends) = true;
                if (isIsolated && !part->isolation) part->isolation = part->depth;
            }(arguments...);
        ++part->calls;
        if constexpr (std::is_same_v<decltype(kProcedure), decltype(&fz_fill_image)>)
            part->picture = std::get<1>(std::tuple(arguments...));
        if constexpr (std::is_same_v<decltype(kProcedure), decltype(&fz_fill_shade)>)
            [&](fz_shade* shade, const fz_matrix& matrix, auto...) {
                SpendForMesh(canvas.writer.session, context, shade, matrix, canvas.writer.VisibleArea());
            }(arguments...);
        const Recording& to = part->isInMask ? part->opening : part->content;
        const Box page = canvas.writer.VisibleArea();
        double work = 0;
        Guarded(context, [&] {
            const fz_rect visible{float(page.left), float(page.top), float(page.right), float(page.bottom)};
            work =
                WorkOf(context, fz_intersect_rect(fz_device_current_scissor(context, to.Device()), visible),
                       arguments...);
            kProcedure(context, to.Device(), arguments...);
        });
        if constexpr (std::is_same_v<decltype(kProcedure), decltype(&fz_begin_tile_id)>)
            canvas.writer.session.Spend(work); // all tiles are drawn, wherever they lie
        else
            part->work.push_back(work);
        if (isEndOfMask && part->depth == 1) part->isInMask = false;
    }

    // As a picture, with its transparency.
    void Draw(const Part& own) const {
        AddPicture([&](fz_device* onto) { own.Play(context, onto); });
    }
    void AddPicture(const std::function<void(fz_device*)>& draw,
                    const std::function<void(fz_device*)>& onGround = {}) const {
        if (std::optional<Raster> picture =
                PictureOf(canvas.writer.session, context, canvas.VisibleArea(), draw, onGround))
            canvas.Add(std::move(*picture));
    }

    // How much a part's mask lets through of its content, when that is the same all over.
    std::optional<double> EvenOpacity(const Part& masked) const;

private:
    void Finish();
    void SpendWork(const Part& own) const;

    fz_context* const context;
    Canvas& canvas;
    std::unique_ptr<Part> part;
};

} // namespace filters

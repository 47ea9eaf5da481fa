#include "Platform/GraphicsFilters/Pdf/Parts.h"

namespace filters {

// A mask is often as large as the page, and drawn only where it covers something.
void Parts::SpendWork(const Part& own) const {
    const Box drawn =
        BoundsOf(context, canvas.VisibleArea(), [&](fz_device* onto) { own.content.Play(onto); });
    const double most =
        PixelsIn({float(drawn.left), float(drawn.top), float(drawn.right), float(drawn.bottom)});
    double sum = 0;
    for (const double work : own.work) sum += std::min(work, most);
    canvas.writer.session.Spend(sum);
}

void Parts::Finish() {
    const std::unique_ptr<Part> own = std::move(part);
    own->opening.Finish();
    own->content.Finish();
    SpendWork(*own);
    own->finish(*own);
}

std::optional<double> Parts::EvenOpacity(const Part& masked) const {
    const Box covered =
        BoundsOf(context, canvas.VisibleArea(), [&](fz_device* onto) { masked.content.Play(onto); });
    return EvenOpacityOf(canvas.writer.session, context, covered, [&](fz_device* onto) {
        masked.opening.Play(onto);
        FillRectangle(context, onto, covered.Widened(1), 0);
        masked.close(context, onto);
    });
}

} // namespace filters

#include "Platform/GraphicsFilters/Pdf/Parts.h"

namespace filters {

void Parts::Finish() {
    const std::unique_ptr<Part> own = std::move(part);
    own->opening.Finish();
    own->content.Finish();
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

#include "Platform/Windows/Gdi/Recorder.h"
#include <algorithm>
#include <bit>

namespace gdi {

void Recorder::MappingChanged(bool advanced, const Matrix* m) {
    isAdvanced = advanced;
    if (!m) return;
    const auto bits = [](double value) { return std::bit_cast<int>(float(value)); };
    Call(EMR_SETWORLDTRANSFORM,
         {bits(m->xx), bits(m->xy), bits(m->yx), bits(m->yy), bits(m->dx), bits(m->dy)});
}

void Recorder::Cover(const RECT& box) {
    if (IsEmpty(box)) return;
    if (IsEmpty(bounds)) {
        bounds = box;
        return;
    }
    bounds = {std::min(bounds.left, box.left), std::min(bounds.top, box.top),
              std::max(bounds.right, box.right), std::max(bounds.bottom, box.bottom)};
}

} // namespace gdi

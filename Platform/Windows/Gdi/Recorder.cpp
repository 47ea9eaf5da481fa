#include "Platform/Windows/Gdi/Recorder.h"
#include <algorithm>

namespace gdi {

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

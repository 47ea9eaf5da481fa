// The point that Radial Blur and Zoom Blur go around.
#pragma once

#include "TOOLPROJ/pixelfx/Frame/Filter.h"

// The middle of an image, or of the filtered area, moved by the offsets but not out of it.
ShortPoint FindCenter(const FilterRecord& record, int32_t imageRows, int32_t imageColumns, bool inImage,
                      int32_t verticalOffset, int32_t horizontalOffset);

// The two buttons that choose between image and selection. Where the document leaves no choice, one of them
// is disabled. A DialogHandler calls this first.
struct CenterButtons {
    int32_t image, selection;
};
bool HandleCenterButtons(FilterDialog& dialog, int32_t item, uint32_t message, CenterButtons buttons,
                         uint8_t& centerInImage);

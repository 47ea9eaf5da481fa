// The lines that a text record keeps, from which a layout goes on after a change.
#pragma once

#include "Platform/Host/Document/Text/Layout.h"

// What a layout needs to know of the lines before its first.
struct LinesSoFar {
    double bottom = 0;
    double width = 0; // of the widest
    double lastHeight = 12;
};
LinesSoFar LinesBefore(const TextRecord& text, int32_t line);

// The first line that a change at a position can have touched. The layout has the text's runs and formats.
int32_t FirstLineToLayOut(const TextRecord& text, const TextLayout& layout, int32_t position);

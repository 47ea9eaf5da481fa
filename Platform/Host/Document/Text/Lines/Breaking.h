// Where a line ends.
#pragma once

#include "Platform/Host/Document/Text/Lines/Characters.h"
#include "Platform/Host/Document/Text/Lines/Room.h"

struct LineEnd {
    int32_t next;            // where the next line starts; the paragraph's end when all the rest fits
    bool splitsWord = false; // that no line has room for
};

// Sets the tabs of the line too.
LineEnd BreakLine(const LaidParagraph& paragraph, int32_t start, const LineRoom& room);

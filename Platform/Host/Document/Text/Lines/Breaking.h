// Where a line ends.
#pragma once

#include "Platform/Host/Document/Text/Lines/Characters.h"
#include "Platform/Host/Document/Text/Lines/Room.h"

struct LineEnd {
    int32_t next;              // where the next line starts; the paragraph's end when all the rest fits
    bool isHyphenated = false; // it is shown with a hyphen
    bool splitsWord = false;   // that no line has room for
};

// Sets the tabs of the line too. `hyphens` is the number of hyphenated lines right before it.
LineEnd BreakLine(const LaidParagraph& paragraph, int32_t start, const LineRoom& room, int32_t hyphens);

// Whether a line that ends within a word has a hyphen there; `rest` is what follows in another frame.
bool HasHyphen(const LaidParagraph& paragraph, int32_t end, std::string_view rest);

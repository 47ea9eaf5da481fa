// The lines of a text as it was laid out last, and how many of them still hold.
#pragma once

#include "Platform/Host/Document/Text/Layout.h"

struct FormerLines {
    std::vector<TextLine> lines;

    // Characters and styles are the same before `start`, and from `end` on, where they have moved by `shift`.
    // These are positions of the text as it is now.
    int32_t start = 0, end = INT32_MAX;
    int32_t shift = 0, runShift = 0;
    bool areAll = false; // nothing has changed
};

// The first line that the change can have touched, and where to go on in it: at its start, or in a text that
// grows with its lines before the word that has changed. The layout has the text's runs and formats.
struct FirstToBreak {
    size_t line;
    int32_t position;
};
FirstToBreak FindFirstToBreak(const TextRecord& text, const TextLayout& layout, const FormerLines& former);

// Leaves of a line what stands before a position, behind a blank.
void CutLine(TextLine& line, std::string_view characters, int32_t position);

// The lines of a text as it was laid out last, and what of it is still as it was.
#pragma once

#include "Platform/Host/Document/Text/Layout.h"

#include <string>

struct FontMeasures;

// What a text's lines follow from, besides its runs and paragraphs, which the layout has.
struct LaidText {
    std::string characters;
    std::string settings; // of the whole text
    struct Font {
        int16_t number;
        uint8_t face;
        const FontMeasures* measures; // others when the list of fonts has changed
    };
    std::vector<Font> fonts;
    std::shared_ptr<TextLayout> layout;
};
LaidText DescribeText(const TextRecord& text, std::shared_ptr<TextLayout> layout);

struct FormerLines {
    std::vector<TextLine> lines;

    // Characters and styles are the same before `start`, and from `end` on, where they have moved by `shift`.
    // These are positions of the text as it is now.
    int32_t start = 0, end = INT32_MAX;
    int32_t shift = 0, runShift = 0;
    bool areAll = false; // nothing has changed
};

// Without the lines.
FormerLines CompareTexts(const LaidText& former, const LaidText& now);

// The first line that the change can have touched, and where to go on in it: at its start, or in a text that
// grows with its lines before the word that has changed. The layout has the text's runs and formats.
struct FirstToBreak {
    size_t line;
    int32_t position;
};
FirstToBreak FindFirstToBreak(const TextRecord& text, const TextLayout& layout, const FormerLines& former);

// Leaves of a line what stands before a position, behind a blank.
void CutLine(TextLine& line, std::string_view characters, int32_t position);

// A run of a text as the host draws it, with what the host says of the run and of its line.
#pragma once

#include "Core/API/TextRecords.h"
#include "Core/API/ZVTOOL.h"

#include <string>
#include <string_view>

constexpr char kEndsParagraph = '\r', kEndsLine = 3;

struct DrawnRun {
    const std::string_view characters; // at least one
    const TextRunLayout& layout;
    const TextLineLayout& line;
    const std::string& link; // empty for none
    const std::string& fontFamily;

    // A line end, a tab or another character that isn't shown; 0 for letters.
    char Control() const { return line.flags & kRunIsControl ? characters.back() : char(0); }
    bool EndsLine() const { return line.flags & kRunEndsLine; }
    bool EndsText() const { return EndsLine() && line.line == layout.lastLine; }
    Fixed Width() const {
        return host->MeasureTextRun(characters.data(), int32_t(characters.size()), &layout);
    }

    // Null when the text's table doesn't hold it.
    const ParagraphFormat* Paragraph() const {
        const ParagraphTable* table = line.paragraphs;
        const bool isHeld = table && layout.paragraph >= 1 && layout.paragraph <= table->formatCount;
        return isHeld ? &table->formats[layout.paragraph - 1] : nullptr;
    }
};

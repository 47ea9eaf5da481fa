// How the text of an edit control is divided into lines.
#pragma once

#include "Platform/Windows/User/Look.h"

#include <string>
#include <vector>

namespace user {

struct EditLine {
    size_t start, length; // without the characters that end the line

    size_t End() const { return start + length; }
};

// With a width the lines are also broken at spaces, so that each fits into it; there is always one line.
std::vector<EditLine> BreakIntoLines(const std::string& text, const TextMeasure& measure, int width);

size_t LineAt(const std::vector<EditLine>& lines, size_t position);

// The start or the end of the word at a position.
size_t WordStart(const std::string& text, size_t position);
size_t WordEnd(const std::string& text, size_t position);

} // namespace user

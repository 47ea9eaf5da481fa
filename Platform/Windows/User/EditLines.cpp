#include "Platform/Windows/User/EditLines.h"

#include <algorithm>

namespace user {
static void BreakAtSpaces(const std::string& text, const TextMeasure& measure, int width, EditLine line,
                          std::vector<EditLine>& lines) {
    while (true) {
        int fits = 0;
        SIZE size;
        GetTextExtentExPointA(measure, &text[line.start], int(line.length), width, &fits, nullptr, &size);
        if (size_t(fits) >= line.length) break;
        const size_t space = text.find_last_of(' ', line.start + size_t(fits));
        const bool hasSpace = space != text.npos && space > line.start;
        const size_t end = hasSpace ? space + 1 : line.start + size_t(std::max(fits, 1));
        lines.push_back({line.start, end - line.start});
        line = {end, line.End() - end};
    }
    lines.push_back(line);
}

std::vector<EditLine> BreakIntoLines(const std::string& text, const TextMeasure& measure, int width) {
    std::vector<EditLine> lines;
    for (size_t start = 0; start <= text.size();) {
        const size_t end = std::min(text.find('\n', start), text.size());
        const bool hasReturn = end > start && end < text.size() && text[end - 1] == '\r';
        const EditLine line{start, end - start - hasReturn};
        if (width > 0)
            BreakAtSpaces(text, measure, width, line, lines);
        else
            lines.push_back(line);
        start = end + 1;
    }
    return lines;
}

size_t LineAt(const std::vector<EditLine>& lines, size_t position) {
    const auto after =
        std::upper_bound(lines.begin(), lines.end(), position,
                         [](size_t wanted, const EditLine& line) { return wanted < line.start; });
    return after == lines.begin() ? 0 : size_t(after - lines.begin()) - 1;
}

static bool IsSpace(char character) {
    return character == ' ' || character == '\r' || character == '\n' || character == '\t';
}

size_t WordStart(const std::string& text, size_t position) {
    while (position > 0 && IsSpace(text[position - 1])) position--;
    while (position > 0 && !IsSpace(text[position - 1])) position--;
    return position;
}

size_t WordEnd(const std::string& text, size_t position) {
    while (position < text.size() && !IsSpace(text[position])) position++;
    while (position < text.size() && IsSpace(text[position])) position++;
    return position;
}
} // namespace user

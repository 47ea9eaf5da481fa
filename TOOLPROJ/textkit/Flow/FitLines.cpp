// Where a frame's text is cut.
#include "TOOLPROJ/textkit/Flow/Flow.h"

#include <algorithm>

namespace textkit {

namespace {

// The paragraph of a position, in lines.
struct Paragraph {
    ParagraphFormat format;
    int32_t firstLine, endLine;
};

Paragraph ParagraphAt(TextRecord& text, int32_t position) {
    const int32_t start = host->FindParagraphStart(&text, position);
    const int32_t end = host->FindParagraphEnd(&text, position, text.length);
    const int16_t number = host->GetParagraphFormatIndex(&text, start, nullptr);
    return {number > 0 ? text.paragraphs->formats[number - 1] : ParagraphFormat{},
            host->FindLineOfPosition(&text, start, 0), host->FindLineOfPosition(&text, end, 0) + 1};
}

// These rules don't empty a frame: the next one would have the same reason to hand the paragraph on.
int32_t KeepParagraphRules(TextRecord& text, int32_t lines) {
    Paragraph last = ParagraphAt(text, text.lineStarts[lines] - 1);
    const auto moveOn = [&] {
        if (last.firstLine == 0) return false;
        lines = last.firstLine;
        last = ParagraphAt(text, text.lineStarts[lines] - 1);
        return true;
    };
    bool hasMoved = last.format.flags & kParagraphKeepTogether && last.endLine > lines && moveOn();
    if (last.format.flags & kParagraphKeepWithNext && moveOn()) hasMoved = true;
    if (hasMoved || last.endLine <= lines) return lines;

    const int32_t forWidows = std::min(lines, last.endLine - last.format.widowLines);
    const bool leavesTooFew = forWidows - last.firstLine < std::max<int32_t>(last.format.orphanLines, 1);
    if (leavesTooFew && moveOn()) return lines;
    return forWidows > 0 ? forWidows : lines;
}

} // namespace

int32_t LinesThatFit(const TextRecord& text, int16_t extent) {
    int64_t bottom = 0;
    int32_t count = 0;
    for (; count < text.lineCount; count++) {
        bottom += text.lines[count].height;
        if ((bottom + kFixedOne / 2) / kFixedOne > extent) break;
    }
    return count;
}

int32_t FitLines(TextRecord& text, int16_t extent) {
    const int32_t lines = LinesThatFit(text, extent);
    const int32_t length = text.lineStarts[lines];
    return lines == 0 || length == text.length ? length : text.lineStarts[KeepParagraphRules(text, lines)];
}

bool CutsFirstParagraph(TextRecord& text, int32_t length) {
    return length < text.length && ParagraphAt(text, 0).format.flags & kParagraphKeepTogether &&
           host->FindParagraphEnd(&text, 0, text.length) > length;
}

} // namespace textkit

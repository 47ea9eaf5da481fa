#include "Platform/Host/Document/Text/Lines/Breaking.h"

LineEnd BreakLine(const LaidParagraph& paragraph, int32_t start, const LineRoom& room) {
    constexpr double kTolerance = 0.001;
    double x = 0;
    int32_t opportunity = start;
    bool splitsWord = false;
    for (int32_t i = start; i < paragraph.end; i++) {
        const char c = paragraph.characters[size_t(i)];
        if (c == kLineEnd) return {i + 1, splitsWord};
        if (c == kTab) {
            SetTab(paragraph, i, room.indent + x);
            opportunity = i + 1;
        }
        x += paragraph.placed[size_t(i)].width;
        const bool hangs = c == ' ' || c == kTab;
        if (!hangs && x > room.width + kTolerance) {
            if (opportunity > start) return {opportunity, splitsWord};
            splitsWord = true;
            if (i > start) return {i, splitsWord};
        }
        if (c == ' ' || c == '-') opportunity = i + 1;
    }
    return {paragraph.end, splitsWord};
}

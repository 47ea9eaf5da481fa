#include "Platform/Host/Document/Text/Layout.h"

#include "Core/API/TextFlow.h"
#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Document/Text/Lines/Characters.h"
#include "Platform/Host/Document/Text/Lines/Hyphens.h"
#include "Platform/Host/Document/Text/Lines/Room.h"
#include "Platform/Host/Document/Text/Text.h"

#include <cmath>

namespace {

// The frame of a text is as high as its lines. Shapes and chains of frames keep theirs.
FixedRect FittedLineFrame(TextRecord& text, const TextLayout& layout, bool wasEmpty) {
    FixedRect frame = LineFrameOf(text);
    if (!IsFlowedText(&text) && !(text.flags & kTextInsideShape))
        frame.bottom = Add(frame.top, ToFixed(layout.height));
    if (WrapKind(text) >= kTextSlanted) { // as wide as its parallelogram
        const double shift =
            std::abs(ToPoints(text.extension->endRow)) * (ToPoints(frame.bottom) - ToPoints(frame.top));
        frame.right = Add(frame.left, ToFixed(ToPoints(text.extension->firstRow) - 1 + shift));
    } else if (text.fitsWidth && !(text.flags & kTextHasExtension)) {
        if (wasEmpty) frame.right = frame.left; // the first letters stand at, before or around the left edge
        const Fixed grown = Subtract(ToFixed(layout.width), Subtract(frame.right, frame.left));
        const int16_t first =
            FormatNumber(layout.paragraphs, FormatInForce(text, layout.runs, 0)).justification;
        const Fixed toLeft = first == kAlignRight ? grown : first == kAlignCenter ? grown / 2 : 0;
        frame.left = Add(frame.left, -toLeft);
        frame.right = Add(frame.right, grown - toLeft);
    }
    return frame;
}

} // namespace

void StoreLines(TextRecord& text, const TextLayout& layout) {
    const bool wasEmpty = text.lineCount > 0 && text.lineStarts[text.lineCount] == 0;
    const size_t count = layout.lines.size();
    if (!Resize(text.lineStarts, int64_t((count + 1) * sizeof(int32_t))) ||
        !Resize(text.lineEnds, int64_t((count + 1) * sizeof(int32_t))) ||
        !Resize(text.lines, int64_t((count + 1) * sizeof(TextLineRecord))))
        return;
    text.lineCount = int32_t(count);
    double bottom = 0;
    for (size_t i = 0; i < count; i++) {
        const TextLine& line = layout.lines[i];
        text.lineStarts[i] = line.start;
        text.lineEnds[i] = line.end;
        while (text.lineEnds[i] > line.start && uint8_t(text.characters[text.lineEnds[i] - 1]) <= ' ')
            text.lineEnds[i]--;
        // With the space above it, so that the heights add up to where a line ends.
        text.lines[i] = {ToFixed(line.top + line.height - bottom), ToFixed(line.baseline - bottom), {}};
        bottom = line.top + line.height;
    }
    text.lineStarts[count] = text.lineEnds[count] = text.length;
    text.lines[count] = {};
    SetLineFrame(text, FittedLineFrame(text, layout, wasEmpty));
}

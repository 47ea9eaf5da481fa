// The room that a line has between the edges of its frame, what is in its way, and its indents.
#pragma once

#include "Platform/Host/Document/Text/Paragraphs.h"

// Points from the frame's left edge.
struct LineRoom {
    double indent = 0, width = 0;
    bool isNarrowed = false; // by what is in the line's way
};

class RoomFinder {
public:
    explicit RoomFinder(const TextRecord& text);

    LineRoom Find(const ParagraphFormat& format, bool isFirst, double top, double height) const;

    // Along the lines; infinite for a text that grows with them.
    double frameWidth;

private:
    struct Gap {
        double left, width;
    };
    Gap GapAt(double top, double height, double margin) const;
    Gap GapInBands(double top, double height, double margin) const;
    double SlantOffset(double top) const;

    const TextRecord& text;
};

// The form of what a text is wrapped round or lies in: kTextWrapShape, kTextSlanted ..., or 0.
int WrapKind(const TextRecord& text);

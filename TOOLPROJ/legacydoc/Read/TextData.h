// The data of a text object, taken apart and checked, and put together again as the host keeps it.
#pragma once

#include "Core/API/TextRecords.h"
#include "TOOLPROJ/legacydoc/Format/ObjectData.h"
#include "TOOLPROJ/legacydoc/Format/Paragraphs.h"

#include <optional>

// A shape that the lines follow, and the frame's place in a chain.
struct FrameBlock {
    struct Head { // as a TextExtension begins
        uint16_t kind;
        int16_t width;
        OwnerCode owner;
        int16_t bandHeight, slantEdge;
        Fixed firstRow, endRow;
        int16_t bandCount, slopeSign;
    } head{};
    static_assert(sizeof(Head) == sizeof(TextExtension));
    int32_t bounds[4] = {};
    std::vector<ZVFixedPoint> points;
    bool isLinked = false;
    int16_t previous = 0, next = 0; // records; 0 for none
    TextFlowLinks links{};          // without the objects
};

struct LegacyText {
    LegacyTextHeader header;
    Bytes characters;
    std::vector<TextRun> runs;
    std::vector<LegacyStyle> styles;

    // The current layout alone has these.
    LegacyRuler ruler;
    std::vector<int32_t> lineStarts;
    std::vector<int16_t> lineFlags;
    std::vector<int32_t> lineWidths;
    std::vector<TabStop> tabStops, otherEntries;
    std::optional<LegacyParagraphs> paragraphs;
    int64_t height = 0; // of all lines, 16.16
    std::optional<FrameBlock> extension, frame;

    bool IsOlder() const { return header.tag != kStoredTextTag; }
};

// None when a block doesn't fit the data.
std::optional<LegacyText> ParseLegacyText(FieldReader data);

// With the host's characters and styles in place of the text's own. The host works the lines out anew.
FieldWriter BuildHostText(const LegacyText& text, const std::string& characters,
                          const std::vector<TextStyle>& styles, bool fitsWidth);

// How the paragraphs of a text are set. Version 3.5 has no known place for that, so it travels at the end of
// a block that the older program carries from file to file without a look. Its last bytes mark it and tell
// its length; without them the block is the older program's alone.
#pragma once

#include "Core/API/TextRecords.h"
#include "TOOLPROJ/legacydoc/Format/Fields.h"

#include <optional>

constexpr int32_t kLegacyEntrySize = 6; // of what the block is made of

struct LegacyParagraphs {
    std::vector<ParagraphFormat> formats; // without their named styles
    std::vector<std::vector<TabStop>> tabSets;
    std::vector<Fixed> tabIntervals; // of each tab set
    int16_t first = 0;               // number of the first paragraph's format
    std::vector<int16_t> ofStyles;   // and of the paragraph behind a return in each text style

    // The table as the host keeps it.
    FieldWriter BuildTable() const;
};

LegacyParagraphs ParagraphsOf(const TextObjectInfo& text);

// The block: what the older program has there, and the paragraphs behind it.
FieldWriter JoinParagraphs(Bytes others, const LegacyParagraphs& paragraphs);
// Takes them from its end; what is left are the others' bytes.
std::optional<LegacyParagraphs> TakeParagraphs(Bytes& block);

// How the paragraphs of a text are set. Version 3.5 has no known place for that, so it stands behind all that
// the older program reads of a text. Its last bytes mark it and tell its length.
#pragma once

#include "Core/API/TextRecords.h"
#include "TOOLPROJ/legacydoc/Format/Fields.h"

#include <optional>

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

FieldWriter StoreParagraphs(const LegacyParagraphs& paragraphs);
// Takes them from the end of the bytes, if they are there.
std::optional<LegacyParagraphs> TakeParagraphs(Bytes& bytes);

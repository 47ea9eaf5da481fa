// The characters of a paragraph as they are placed: how each one looks, and how wide it is.
#pragma once

#include "Platform/Host/Document/Text/Paragraphs.h"

constexpr char kParagraph = '\r', kLineEnd = '\3', kTab = '\t';

struct PlacedCharacter {
    char shown;
    uint32_t run;
    double width; // with all spacing
    double scale, drop;
    uint16_t leader = 0;     // as in TextPiece
    bool beginsPair = false; // of two bytes, of which the second has no width
    bool isUpright = false;  // in a vertical line
};

// Those that are laid out, by their positions in the text.
class PlacedCharacters {
public:
    explicit PlacedCharacters(int32_t start = 0) : start(start) {}
    void ExtendTo(int32_t end) { characters.resize(size_t(end - start)); }
    PlacedCharacter& operator[](int32_t position) { return characters[size_t(position - start)]; }
    const PlacedCharacter& operator[](int32_t position) const { return characters[size_t(position - start)]; }

private:
    int32_t start;
    std::vector<PlacedCharacter> characters;
};

// The paragraph that is broken into lines. All positions are those of the text.
struct LaidParagraph {
    std::string_view characters; // of the whole text
    int32_t start, end;          // without the return
    const TextRuns& runs;
    const ParagraphFormat& format;
    const TabSet* tabs; // null for none
    bool isVertical;
    PlacedCharacters& placed;
};

void MeasureCharacters(const LaidParagraph& paragraph);

// The first letters, as high as some lines, which stand beside them.
struct DropCapital {
    double width = 0; // 0 when there is none
    double drop = 0;  // of its base line below that of the first line
};
DropCapital SetDropCapital(const LaidParagraph& paragraph);

// Makes a tab as wide as the way to its stop. The place is that of the tab in the frame.
void SetTab(const LaidParagraph& paragraph, int32_t position, double place);

// How much wider a justified line may make the gap behind each character, and each blank besides: what a
// limit of the paragraph's spacing differs from the wanted one.
struct GapChanges {
    double letters, blanks;
};
enum SpacingLimit { kLeastSpacing = 0, kMostSpacing = 2 };
GapChanges ChangesTo(SpacingLimit limit, const ParagraphFormat& format, const TextStyle& style);

// The height of a line in a style.
double LineHeight(const ParagraphFormat& format, const TextStyle& style, double scale = 1);

bool IsControl(char c);

// Breaking a text into lines, with the measures of its fonts.
#pragma once

#include "Platform/Host/Document/Text/Paragraphs.h"

#include <memory>

// A stretch of a line in one style, as it is drawn. Places are points from the frame's top left corner; from
// the top right one downwards and to the left in a vertical text (LayoutToObject in Places.h).
struct TextPiece {
    int32_t start, length; // in the text; the hyphen of a broken word is no part of that
    size_t run;
    std::string shown;   // the characters, in the case that the style asks for; empty for a control character
    double left, width;  // from where the line begins; with the spacing
    double scale;        // of the style's size: small capitals and drop capitals
    double drop;         // how far below the line's base line it stands
    uint16_t leader = 0; // fills the gap of a tab; of two bytes the first one is the higher
    bool isUpright = false; // its letters stand below each other, in a vertical text
};

// Bytes. Who draws a piece counts them in 16 bits, and the contours of its letters, too.
constexpr int32_t kLongestPiece = 2000;

struct TextLine {
    int32_t start, end;  // with the blanks and the carriage return that end it
    int32_t paragraph;   // number of its format
    double indent, room; // where its room begins, and how wide that is: infinite in a text that grows with it
    double top = 0, height = 0, baseline = 0;
    double depth = 0;           // of the line below its base line
    double left = 0, width = 0; // of what is seen
    double blankExtra = 0;      // added to each blank of a justified line
    double letterExtra = 0;     // and after each character
    std::vector<TextPiece> pieces{};
    std::vector<double> edges{0}; // where each character begins, and the last one ends, from `left`
    double reach = 0;             // its indent and its width before it is aligned
    bool isHyphenated = false;    // its last piece is the hyphen of a word that goes on
    bool isSpread = false;        // its letters have moved apart to fill its room
    double capitalWidth = 0;      // of the drop capital that it begins with
    double capitalDrop = 0;       // of that one's base line below its own
    bool isBesideCapital = false; // of a line above, which may be in another paragraph
};

struct TextLayout {
    TextRuns runs;
    Paragraphs paragraphs;
    std::vector<TextLine> lines;
    double width = 0, height = 0;
};

// The latest texts keep their layouts. Whoever asks for one gets that as long as the text is the same, and
// else one in which only the lines are new that the change has touched. Nobody has to tell of changes: the
// text is compared with what was laid out, whatever a module did to it.
std::shared_ptr<const TextLayout> LayOut(const TextRecord& text);
TextLayout LayOutAnew(const TextRecord& text);

// Keeps the lines in the record, and fits its frame to them.
void StoreLines(TextRecord& text, const TextLayout& layout);

// The width of characters in a style, without the spacing of a paragraph.
double WidthOf(std::string_view characters, const TextStyle& style, double scale = 1);
double ScaleH(const TextStyle& style);
double ScaleV(const TextStyle& style);

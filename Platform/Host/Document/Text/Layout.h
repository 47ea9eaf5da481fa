// Breaking a text into lines, with the measures of its fonts.
#pragma once

#include "Platform/Host/Document/Text/Paragraphs.h"

// A stretch of a line in one style, as it is drawn. Places are points from the frame's top left corner; from
// the top right one downwards and to the left in a vertical text (LayoutToObject in Places.h).
struct TextPiece {
    int32_t start, length; // in the text; the hyphen of a broken word is no part of that
    size_t run;
    std::string shown;  // the characters, in the case that the style asks for; empty for a control character
    double left, width; // with the spacing
    double scale;       // of the style's size: small capitals and drop capitals
    double drop;        // how far below the line's base line it stands
    char leader = 0;    // fills the gap of a tab
    bool isUpright = false; // its letters stand below each other, in a vertical text
};

struct TextLine {
    int32_t start, end; // with the blanks and the carriage return that end it
    int32_t paragraph;  // number of its format
    double top, height, baseline;
    double left, width; // of what is seen
    double blankExtra;  // added to each blank of a justified line
    double letterExtra; // and after each character
    std::vector<TextPiece> pieces;
    std::vector<double> edges; // where each character begins, and the last one ends
    double reach = 0;          // its indent and its width before it is aligned
    bool isHyphenated = false; // its last piece is the hyphen of a word that goes on
};

struct TextLayout {
    TextRuns runs;
    Paragraphs paragraphs;
    std::vector<TextLine> lines;
    double width, height;
    int32_t firstLine = 0; // the number of lines[0]; those before it stand in the record
};

TextLayout LayOut(const TextRecord& text);

// Only the lines that a change at a position can have touched, for StoreLines.
TextLayout LayOutFrom(const TextRecord& text, int32_t position);

// Keeps the lines in the record, and fits its frame to them.
void StoreLines(TextRecord& text, const TextLayout& layout);

// The width of characters in a style, without the spacing of a paragraph.
double WidthOf(std::string_view characters, const TextStyle& style, double scale = 1);
double ScaleH(const TextStyle& style);
double ScaleV(const TextStyle& style);

// The look of texts as CSS. An element gets only what differs from the element around it.
#pragma once

#include "TOOLPROJ/HTML/Filter/DrawnRun.h"
#include "TOOLPROJ/HTML/Markup/Element.h"

// The values as they are written; an empty one isn't set. By default those that a page starts from.
struct TextStyleRecord {
    std::string font, size, weight = "normal", style = "normal", letterSpacing = "normal",
                            wordSpacing = "normal", stretch = "normal", decoration = "none",
                            color = "#000000", shadow = "none", verticalAlign = "baseline",
                            background = "none", border = "none";
    std::string lineHeight = "normal", textAlign = "left", textIndent = "0px", whiteSpace = "normal";
    std::string marginLeft = "0px", marginRight = "0px", marginTop = "0px", marginBottom = "0px";
    std::string link;

    bool operator==(const TextStyleRecord&) const = default;
};
inline const TextStyleRecord kDefaultTextStyle;

int32_t InPixels(Fixed length);
std::string PixelsText(int32_t pixels);
std::string LengthText(Fixed length); // in pixels too, with their hundredths
const char* AlignmentText(int16_t alignment);

Fixed ShownSize(const TextStyle& style); // its letters' height may be scaled

// What a paragraph's own leading adds to the height of its lines, in pixels. The host has all of it above the
// letters, a browser one half above and the other below.
int32_t AddedLeading(const DrawnRun& run);

// Each changes its own values in a style. That of a run leaves out the link; that of a paragraph goes by the
// space that the one before has below it.
void ComputeRunStyle(const DrawnRun& run, TextStyleRecord& style);
void ComputeParagraphStyle(const DrawnRun& run, Fixed spaceAbove, TextStyleRecord& style);
void ComputeObjectStyle(const TextLineLayout& line, TextStyleRecord& style);

// The most frequent one of a text, and how many it has.
std::pair<int16_t, int> DominantAlignment(const TextLineLayout& line);

// What an element with a style needs inside one with the base style.
HtmlAttributes StyleDifference(const TextStyleRecord& base, const TextStyleRecord& style);
HtmlAttributes ParagraphStyleDifference(const TextStyleRecord& base, const TextStyleRecord& style,
                                        bool lineLayout);

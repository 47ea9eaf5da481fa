// The names of tags, attributes and CSS properties. A keyword is written as its text, "div", which the
// compiler looks up.
#pragma once

#include <string_view>

constexpr std::string_view HtmlKeywordTable[] = {
    "", // a run of text
    // Tags.
    "html", "head", "title", "meta", "body", "frameset", "noframes", "p", "div", "span", "br", "i", "b", "a",
    "img", "map", "area", "table", "tr", "td",
    // Attributes.
    "id", "name", "class", "style", "http-equiv", "content", "width", "height", "src", "alt", "usemap",
    "href", "target", "shape", "coords", "border", "bgcolor", "text", "cellpadding", "cellspacing", "colspan",
    "rowspan", "align", "valign", "leftmargin", "topmargin", "marginwidth", "marginheight", "onmouseover",
    "onmouseout", "onmousedown", "onmouseup",
    // Properties.
    "pointer-events", "position", "left", "top", "background", "color", "font-family", "font-style",
    "font-size", "font-weight", "font-stretch", "line-height", "letter-spacing", "text-align",
    "text-decoration", "text-indent", "text-shadow", "vertical-align", "margin-left", "margin-right",
    "margin-top", "margin-bottom", "padding-left", "padding-right", "padding-top", "padding-bottom",
    "white-space", "table-layout", "word-spacing", "text-align-last", "tab-size", "font-kerning"};

struct Keyword {
    consteval Keyword(const char* text) {
        while (HtmlKeywordTable[number] != text) ++number;
    }
    friend bool operator==(Keyword, Keyword) = default;

    int number = 0;
};

constexpr Keyword kTextRun = "";

constexpr std::string_view KeywordText(Keyword keyword) {
    return HtmlKeywordTable[keyword.number];
}

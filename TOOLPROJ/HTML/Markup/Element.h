// A page is built as a tree of elements and then written in one pass. What is asked of the root happens in
// the innermost element that is open.
#pragma once

#include "TOOLPROJ/HTML/Markup/Writer.h"

#include <cstdint>
#include <memory>

enum ElementState { kElementRoot, kElementOpen, kElementClosed, kElementEmpty };

class CHtmlElement {
public:
    explicit CHtmlElement(Keyword tag, ElementState state = kElementRoot, bool lineBreak = kOnNewLine)
        : tag(tag), state(state), openLineBreak(lineBreak) {}

    // Answers the new element, which stays where it is. An empty one doesn't become the innermost.
    CHtmlElement& OpenElement(Keyword tag, ElementState state, bool lineBreak);
    void AddText(std::string text);
    void AddLineEnd() { OpenElement(kTextRun, kElementEmpty, kOnNewLine); } // in the file, not on the page
    CHtmlElement& FindInnermost();

    // The innermost open element of a tag, with all that is open in it; nothing when there is none.
    void CloseUpTo(Keyword tag, bool lineBreak);
    void CloseElement(bool lineBreak);

    // For this element itself.
    void AddAttribute(Keyword name, std::string value) { attributes.push_back({name, std::move(value)}); }
    void AddAttributeInt(Keyword name, int32_t value) { AddAttribute(name, std::to_string(value)); }
    void AddStyle(Keyword property, std::string_view value);
    void AddStyles(const HtmlAttributes& properties);
    void AddStyleInt(Keyword property, int32_t pixels) { AddStyle(property, std::to_string(pixels) + "px"); }
    void PlaceAbsolutely(int32_t left, int32_t top, int32_t width, int32_t height);

    // Without its content only the opening tag is written.
    void WriteElement(HtmlWriter& writer, bool withContent = true) const;

private:
    CHtmlElement* OpenChild() const;

    Keyword tag;
    ElementState state;
    bool openLineBreak, closeLineBreak = kOnNewLine;
    HtmlAttributes attributes;
    std::string styles, text;
    std::vector<std::unique_ptr<CHtmlElement>> children;
};

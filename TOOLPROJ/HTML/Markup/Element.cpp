#include "TOOLPROJ/HTML/Markup/Element.h"

CHtmlElement* CHtmlElement::OpenChild() const {
    return !children.empty() && children.back()->state == kElementOpen ? children.back().get() : nullptr;
}

CHtmlElement& CHtmlElement::FindInnermost() {
    return OpenChild() ? OpenChild()->FindInnermost() : *this;
}

CHtmlElement& CHtmlElement::OpenElement(Keyword newTag, ElementState newState, bool lineBreak) {
    return *FindInnermost().children.emplace_back(
        std::make_unique<CHtmlElement>(newTag, newState, lineBreak));
}

void CHtmlElement::AddText(std::string added) {
    OpenElement(kTextRun, kElementEmpty, kInLine).text = std::move(added);
}

void CHtmlElement::CloseElement(bool lineBreak) {
    if (CHtmlElement* child = OpenChild()) child->CloseElement(kInLine);
    if (state != kElementEmpty) state = kElementClosed;
    closeLineBreak = lineBreak;
}

void CHtmlElement::CloseUpTo(Keyword wanted, bool lineBreak) {
    CHtmlElement* found = nullptr;
    for (CHtmlElement* child = OpenChild(); child; child = child->OpenChild())
        if (child->tag == wanted) found = child;
    if (found) found->CloseElement(lineBreak);
}

void CHtmlElement::AddStyle(Keyword property, std::string_view value) {
    if (!styles.empty()) styles += ' ';
    styles.append(KeywordText(property)).append(": ").append(value) += ';';
}

void CHtmlElement::AddStyles(const HtmlAttributes& properties) {
    for (const auto& [name, value] : properties) AddStyle(name, value);
}

void CHtmlElement::PlaceAbsolutely(int32_t left, int32_t top, int32_t width, int32_t height) {
    AddStyle("position", "absolute");
    AddStyleInt("left", left);
    AddStyleInt("top", top);
    AddStyleInt("width", width);
    AddStyleInt("height", height);
}

void CHtmlElement::WriteElement(HtmlWriter& writer, bool withContent) const {
    if (tag == kTextRun) {
        writer.WriteText(text, openLineBreak);
    } else {
        HtmlAttributes all = attributes;
        if (!styles.empty()) all.push_back({"style", styles});
        writer.WriteTag(tag, state == kElementEmpty ? kEmptyTag : kOpeningTag, openLineBreak, all);
    }
    if (!withContent) return;
    for (const auto& child : children) child->WriteElement(writer);
    if (tag != kTextRun && state != kElementEmpty) writer.WriteTag(tag, kClosingTag, closeLineBreak);
}

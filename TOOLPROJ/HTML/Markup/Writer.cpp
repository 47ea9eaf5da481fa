#include "TOOLPROJ/HTML/Markup/Writer.h"

#include <algorithm>

namespace {
constexpr int kIndentStep = 3, kDeepestIndent = 50;
constexpr Keyword kIndenting[] = {"p",        "div",  "map",   "html", "head", "frameset",
                                  "noframes", "body", "table", "tr",   "td"};
} // namespace

void HtmlWriter::WriteIndent() {
    output.Write(std::string(size_t(std::min(indentation, kDeepestIndent)), ' '));
}

void HtmlWriter::WriteText(std::string_view text, bool lineBreak) {
    if (lineBreak) {
        output.Write(lineEnd);
        WriteIndent();
    }
    output.Write(text);
}

void HtmlWriter::WriteTag(Keyword tag, TagMode mode, bool lineBreak, const HtmlAttributes& attributes) {
    const bool indents = std::ranges::find(kIndenting, tag) != std::end(kIndenting);
    if (indents && mode == kClosingTag) indentation = std::max(indentation - kIndentStep, 0);
    WriteText(mode == kClosingTag ? "</" : "<", lineBreak);
    output.Write(KeywordText(tag));
    if (indents && mode == kOpeningTag) indentation += kIndentStep;
    WriteAttributes(attributes);
    output.Write(">");
}

void HtmlWriter::WriteAttributes(const HtmlAttributes& attributes) {
    for (const auto& [name, value] : attributes)
        for (const std::string_view part : {{" "}, KeywordText(name), {"=\""}, {value}, {"\""}})
            output.Write(part);
}

void HtmlWriter::WriteMeta(Keyword nameAttribute, const std::string& name, const std::string& value) {
    WriteTag("meta", kEmptyTag, kOnNewLine, {{nameAttribute, name}, {"content", value}});
}

void HtmlWriter::WriteFixedText(std::string_view text) {
    for (size_t end; (end = text.find('\n')) != text.npos; text.remove_prefix(end + 1))
        output.WriteTextItem(text.substr(0, end), true);
    output.Write(text);
}

// The comment hides the content from browsers that know no such block.
void HtmlWriter::WriteBlock(const std::string& tag, const std::string& type, std::string_view content) {
    output.Write(lineEnd);
    WriteText('<' + tag + " type=\"" + type + "\">", kOnNewLine);
    WriteText("<!--", kOnNewLine);
    WriteFixedText(content);
    WriteText("-->", kOnNewLine);
    WriteText("</" + tag + '>', kOnNewLine);
}

// Tags and texts on their way into a file, indented by their depth. Texts come in the form in which they are
// written (Encoding.h).
#pragma once

#include "TOOLPROJ/HTML/Markup/Keywords.h"
#include "TOOLPROJ/kits/exportfilter/Support/TextOutput.h"

#include <string>
#include <vector>

struct HtmlAttribute {
    Keyword name;
    std::string value;
};
using HtmlAttributes = std::vector<HtmlAttribute>;

enum TagMode { kOpeningTag = 1, kClosingTag, kEmptyTag };
constexpr bool kOnNewLine = true, kInLine = false;

class HtmlWriter {
public:
    explicit HtmlWriter(TextOutput& output, std::string_view lineEnd = "\r\n", int indentation = 0)
        : output(output), lineEnd(lineEnd), indentation(indentation) {}

    void WriteText(std::string_view text, bool lineBreak = kInLine);
    void WriteTag(Keyword tag, TagMode mode, bool lineBreak, const HtmlAttributes& attributes = {});
    void WriteMeta(Keyword nameAttribute, const std::string& name, const std::string& value);

    // The lines of a fixed text end with CR LF, whatever the file's own line end is.
    void WriteFixedText(std::string_view text);
    void WriteStyleBlock(std::string_view rules) { WriteBlock("style", "text/css", rules); }
    void WriteScript(std::string_view script) { WriteBlock("script", "text/JavaScript", script); }

    std::string_view LineEnd() const { return lineEnd; }

private:
    void WriteIndent();
    void WriteAttributes(const HtmlAttributes& attributes);
    void WriteBlock(const std::string& tag, const std::string& type, std::string_view content);

    TextOutput& output;
    std::string_view lineEnd;
    int indentation;
};

// A paragraph of a page. Of a text that is written line by line it is one line, and on a line with tabs what
// stands between two of them.
#pragma once

#include "TOOLPROJ/HTML/Document/Site.h"
#include "TOOLPROJ/HTML/Filter/TextStyles.h"

class TextStretch {
public:
    // The element has the style already. Where it lets clicks through, its links must take theirs.
    TextStretch(CHtmlElement& element, const Site& site, TextStyleRecord style, bool letsClicksThrough)
        : element(element), style(std::move(style)), site(site), letsClicksThrough(letsClicksThrough),
          runStyle(this->style) {}

    void WriteRun(const DrawnRun& run);
    void WriteLineBreak();
    void WriteTab(); // that takes no room
    void Close(bool lineBreak);

    Fixed End() const { return end; }

    CHtmlElement& element;
    const TextStyleRecord style;

private:
    std::string WithBlanks(std::string_view text, bool endsLine);
    void OpenRunElement();
    void CloseRunElement();

    const Site& site;
    const bool letsClicksThrough;

    // Of the latest run.
    TextStyleRecord runStyle;
    CHtmlElement* runElement = nullptr; // the outermost one, null for a run that needs none
    Fixed end = 0;
    bool afterBlank = true; // or at the beginning of a line
};

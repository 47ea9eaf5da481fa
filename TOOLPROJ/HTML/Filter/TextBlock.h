// A text object of a page, while it is drawn. A browser gets its paragraphs, whose lines end where the host
// ends them.
//
// Some texts are written line by line instead, each line and each stretch between tabs at its place (see
// IsLineByLine). So is, outside of a table, the rest of a text from the first line that something has pushed
// aside.
#pragma once

#include "TOOLPROJ/HTML/Document/Document.h"
#include "TOOLPROJ/HTML/Filter/TextStretch.h"
#include "TOOLPROJ/HTML/Links/Anchors.h"

#include <set>

class TextBlock {
public:
    TextBlock(PageSheet& sheet, const Site& site, const LinkAreas& links, const DrawnRun& first);

    void LetClicksThrough(); // not in a table
    void Write(const DrawnRun& run);
    void Close();

private:
    void OpenElement(const DrawnRun& first);
    void Widen(TableCellRecord& place, int16_t alignment, int32_t pixels) const;
    void OpenInnerFrame(const TableCellRecord& place, const TextLineLayout& line);
    void GoOnLineByLine();
    void EndLine(const DrawnRun& run);

    void BeginStretch(const DrawnRun& run);
    TextStyleRecord StretchStyle(const DrawnRun& run) const;
    CHtmlElement& OpenParagraph(const DrawnRun& run);
    CHtmlElement& OpenLine(const DrawnRun& run);
    void EndStretch();

    bool HasTabs(const DrawnRun& run) const { return linesWithTabs.contains(run.line.line); }

    PageSheet& sheet;
    const Site& site;
    const LinkAreas& links; // on the page
    const TextStyleRecord style;
    const std::set<int32_t> linesWithTabs;
    bool isLineByLine;
    bool letsClicksThrough = false;
    bool beginsParagraph = true;
    int32_t dropCapCharacters = 0; // still to come
    int32_t latestLine = -1;
    Fixed spaceAbove = 0; // what the latest paragraph has below it

    // Both are null for a text whose lines are cells of a table.
    CHtmlElement *element = nullptr, *innerFrame = nullptr;
    int32_t left = 0, top = 0; // what the places of the lines count from

    std::optional<TextStretch> stretch; // while one is open
};

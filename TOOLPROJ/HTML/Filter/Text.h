// Makes blocks, paragraphs and styled runs of the runs that the host draws. Lines end where the host ends
// them. A text with tabs or a drop capital has a block for each line instead of paragraphs, and one for each
// stretch between tabs. So has, outside of a table, the rest of a text from the first line that something has
// pushed aside.
#pragma once

#include "TOOLPROJ/HTML/Document/Document.h"
#include "TOOLPROJ/HTML/Filter/TextStyles.h"

#include <map>
#include <set>

class TextElements {
public:
    TextElements(PageSheet& sheet, const Site& site) : sheet(sheet), site(site) {}

    // The link is empty for none.
    void DrawTextRun(std::string_view characters, const TextRunLayout& run, const TextLineLayout& line,
                     const std::string& link);
    void EndTextObject();

private:
    TextStyleRecord RunStyleIn(TextStyleRecord around, const TextRunLayout& run);
    void BeginTextObject(const TextRunLayout& run, const TextLineLayout& line);
    bool LineLayoutTest(const TextRunLayout& run, const TextLineLayout& line);
    void OpenInnerFrame(const TableCellRecord& block, const TextLineLayout& line);
    void GoOnLineByLine();
    void BeginParagraph(std::string_view characters, const TextRunLayout& run, const TextLineLayout& line);
    CHtmlElement& BeginLineBlock(std::string_view characters, const TextRunLayout& run,
                                 const TextLineLayout& line);
    void WriteRun(std::string_view characters, const TextRunLayout& run, const TextLineLayout& line,
                  const std::string& link);
    std::string WithBlanks(std::string_view text, bool endsLine);
    void LineBreak();
    void EndParagraph();
    void OpenRunElement();
    void OpenLinkElement();
    void CloseRunElement();

    PageSheet& sheet;
    const Site& site;
    std::map<int16_t, std::string> fontFamilies; // by the font's number

    bool inTextObject = false, inParagraph = false, lineLayout = false;
    bool hasInnerFrame = false;
    bool afterBlank = true; // or at the beginning of a line
    std::set<int32_t> linesWithTabs;
    Fixed runEnd = 0;                    // on the latest line
    int32_t blockLeft = 0, blockTop = 0; // what the places of the lines count from
    int32_t dropCapCharacters = 0;       // still to come
    int32_t latestLine = -1;
    bool inDropCap = false, followsDropCap = false;
    TextStyleRecord baseStyle, paragraphStyle, runStyle;
    CHtmlElement* paragraphElement = nullptr;
    CHtmlElement* runElement = nullptr; // the outermost of those that are open for the run
};

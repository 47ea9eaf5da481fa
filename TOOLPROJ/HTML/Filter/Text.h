// Makes elements of the texts that the host draws run by run.
#pragma once

#include "TOOLPROJ/HTML/Filter/TextBlock.h"
#include "TOOLPROJ/HTML/Links/Anchors.h"

#include <map>

class TextElements {
public:
    // The links of all that the page shows, and those that its shapes would have without texts on them.
    TextElements(PageSheet& sheet, const Site& site, const LinkAreas& links, const LinkAreas& shapeLinks)
        : sheet(sheet), site(site), links(links), shapeLinks(shapeLinks) {}

    // The link is empty for none.
    void DrawTextRun(std::string_view characters, const TextRunLayout& layout, const TextLineLayout& line,
                     const std::string& link);
    void EndTextObject();

private:
    PageSheet& sheet;
    const Site& site;
    const LinkAreas &links, &shapeLinks;
    std::map<int16_t, std::string> fontFamilies; // by the font's number
    std::optional<TextBlock> text;               // while one is drawn
    std::string groupUrl;                        // for those of its letters that have no link
};

// Makes elements of the texts that the host draws run by run.
#pragma once

#include "TOOLPROJ/HTML/Filter/TextBlock.h"
#include "TOOLPROJ/HTML/Links/Anchors.h"

#include <map>

class TextElements {
public:
    TextElements(PageSheet& sheet, const Site& site, const LinkAreas& linkAreas)
        : sheet(sheet), site(site), linkAreas(linkAreas) {}

    // The link is empty for none.
    void DrawTextRun(std::string_view characters, const TextRunLayout& layout, const TextLineLayout& line,
                     const std::string& link);
    void EndTextObject();

private:
    PageSheet& sheet;
    const Site& site;
    const LinkAreas& linkAreas;
    std::map<int16_t, std::string> fontFamilies; // by the font's number
    std::optional<TextBlock> text;               // while one is drawn
};

// Makes elements of the texts that the host draws run by run.
#pragma once

#include "TOOLPROJ/HTML/Filter/TextBlock.h"

#include <map>

class TextElements {
public:
    TextElements(PageSheet& sheet, const Site& site) : sheet(sheet), site(site) {}

    // The link is empty for none.
    void DrawTextRun(std::string_view characters, const TextRunLayout& layout, const TextLineLayout& line,
                     const std::string& link);
    void EndTextObject();

private:
    PageSheet& sheet;
    const Site& site;
    std::map<int16_t, std::string> fontFamilies; // by the font's number
    std::optional<TextBlock> text;               // while one is drawn
};

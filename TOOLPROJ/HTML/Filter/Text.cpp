#include "TOOLPROJ/HTML/Filter/Text.h"

#include "TOOLPROJ/HTML/Fonts/FontName.h"
#include "TOOLPROJ/HTML/Markup/Encoding.h"
#include "TOOLPROJ/kits/exportfilter/Walk/ViewState.h"

void TextElements::DrawTextRun(std::string_view characters, const TextRunLayout& layout,
                               const TextLineLayout& line, const std::string& link) {
    if (characters.empty()) return;
    const auto [family, isNew] = fontFamilies.try_emplace(Settings().font);
    if (isNew) family->second = EncodePageText(FontFamilyText());
    if (!text) groupUrl = FindGroupUrl(line.object);
    const DrawnRun run{characters, layout, line, link.empty() ? groupUrl : link, family->second};
    if (!text) {
        text.emplace(sheet, site, links, run);
        if (!sheet.isTable && IsLabelOfLink(line.object, shapeLinks)) text->LetClicksThrough();
    }
    text->Write(run);
    if (run.EndsText()) EndTextObject();
}

void TextElements::EndTextObject() {
    if (text) text->Close();
    text.reset();
}

// The fonts that every reader has.
#include "TOOLPROJ/PDF/Fonts/Composite.h"
#include "TOOLPROJ/PDF/Fonts/ViewFont.h"

#include <algorithm>

bool IsStandardFontName(std::string_view name) {
    constexpr std::string_view kNames[] = {
        "Courier",     "Courier-Bold",   "Courier-Oblique",   "Courier-BoldOblique",
        "Helvetica",   "Helvetica-Bold", "Helvetica-Oblique", "Helvetica-BoldOblique",
        "Times-Roman", "Times-Bold",     "Times-Italic",      "Times-BoldItalic",
        "Symbol",      "ZapfDingbats"};
    return std::ranges::find(kNames, name) != std::end(kNames);
}

FontRecord StandardFont(std::string name) {
    FontRecord font;
    font.subtype = "Type1"_name;
    font.isStandardFont = true;
    font.encoding = name == "Symbol" || name == "ZapfDingbats" ? "UserEncoding"_name : "WinAnsiEncoding"_name;
    const auto says = [&](const char* word) { return name.find(word) != name.npos; };
    font.face = (says("Bold") ? kFaceBold : 0) | (says("Italic") || says("Oblique") ? kFaceItalic : 0);
    font.baseFont = std::move(name);
    return font;
}

FontRecord LoadFallbackFont(bool isDoubleByte) {
    constexpr const char* kByFace[] = {"Helvetica", "Helvetica-Bold", "Helvetica-Oblique",
                                       "Helvetica-BoldOblique"};
    if (isDoubleByte) return LoadCompositeFallback();
    return StandardFont(kByFace[TextSettings().textFace & (kFaceBold | kFaceItalic)]);
}

#include "TOOLPROJ/IMPORT/Picture/FontNames.h"

#include <gtest/gtest.h>

TEST(FontNames, FindTheInstalledFontAndTheStyle) {
    FontNameMap fonts({"Helvetica", "Times New Roman", "ITC Zapf Chancery", "Gill Sans MT", "Arial Bold"});
    const struct {
        const char *given, *name;
        int16_t style;
    } cases[] = {
        {"Helvetica-Bold", "Helvetica", 1},
        {"Helvetica-Bold", "Helvetica", 1}, // as it is remembered
        {"Helvetica-BoldOblique", "Helvetica", 3},
        {"TimesNewRomanPS-BoldItalicMT", "Times New Roman", 3},
        {"Times-Roman", "Times New Roman", 0},
        {"Times-Italic", "Times New Roman", 2},
        {"PS:  ZapfChancery\n", "ITC Zapf Chancery", 0},
        {"GillSans", "Gill Sans MT", 0},
        {"Arial-Bold", "Arial Bold", 0},
        {"Other-Italic", "OtherItalic", 2},
        {"Hel", "Hel", 7},
    };
    for (const auto& [given, name, style] : cases) {
        const MappedFont mapped = fonts.MapPostScriptFontName(CleanFontName(given), 7);
        EXPECT_EQ(mapped.name, name) << given;
        EXPECT_EQ(mapped.style, style) << given;
    }
}

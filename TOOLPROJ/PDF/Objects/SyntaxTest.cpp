#include "TOOLPROJ/PDF/Objects/Syntax.h"

#include "TOOLPROJ/PDF/Objects/Encodings.h"

#include <functional>
#include <gtest/gtest.h>
#include <random>

namespace {
std::string Spelled(const std::function<void(TextOutput&)>& write, size_t column = 0) {
    TextOutput out;
    out.Write(std::string(column, '.'));
    write(out);
    return out.TakeBytes().substr(column);
}

TEST(PdfSyntax, RealsHaveTheDigitsOfPrintf) {
    std::vector<float> values{0, 3, 0.5, 12.345678f, -0.000001f, 0.015625f, 0.046875f, 0.999999f, 1e9f};
    std::mt19937 random;
    for (int i = 0; i < 2000; ++i) values.push_back(std::ldexp(float(int32_t(random())), -15 - i % 30));
    for (const float value : values)
        ASSERT_EQ(Spelled([&](TextOutput& out) { WriteReal(out, value); }),
                  Spelled([&](TextOutput& out) { out.WriteFormattedReal(value, "%7.5f"); }));
    EXPECT_EQ(Spelled([](TextOutput& out) { WriteReal(out, 2); }, 70), "2");
    EXPECT_EQ(Spelled([](TextOutput& out) { WriteReal(out, 2); }, 71), "\r\n2");
}

TEST(PdfSyntax, StringsAndNamesAreEscapedAndBroken) {
    const std::string x45(45, 'x');
    const std::pair<std::string, std::string> cases[] = {
        {"a(b)\\\xE9\r", "(a\\050b\\051\\134\\351\\015)"},
        {std::string(100, 'x'), "(" + std::string(59, 'x') + "\\\r\n" + std::string(41, 'x') + ")"},
        {x45 + " " + x45, "(" + x45 + " \\\r\n" + x45 + ")"},
    };
    for (const auto& each : cases)
        EXPECT_EQ(Spelled([&](TextOutput& out) { WriteString(out, each.first); }), each.second);
    EXPECT_EQ(Spelled([](TextOutput& out) { WriteWideString(out, u"\u4E29\u5C0D"); }),
              "(\xFE\xFFN\\051\\134\\015)");
    EXPECT_EQ(EscapeName("My Font(1)>"), "My#20Font#281#29#3E");
    EXPECT_EQ(EscapeName(std::string(100, ' ')).size(), 126u);
}

TEST(PdfEncodings, ListOnlyWhatDiffersFromTheClosestOne) {
    const auto described = [](NameId like, const std::function<void(GlyphNames&)>& change) {
        GlyphNames glyphs;
        for (uint32_t code = 0; code < glyphs.size(); ++code) glyphs[code] = CodeToGlyph(code, like);
        change(glyphs);
        int32_t count = 0;
        const NameId base = ChooseBaseEncoding(glyphs, 200, count);
        return std::to_string(count) +
               Spelled([&](TextOutput& out) { CPdfEncoding(base, glyphs).WriteBody(out); });
    };
    EXPECT_EQ(described("WinAnsiEncoding"_name,
                        [](GlyphNames& glyphs) {
                            glyphs[160] = LookupNameId("space");
                            glyphs[65] = glyphs[66] = LookupNameId("bullet");
                        }),
              "2<</Type /Encoding /BaseEncoding /WinAnsiEncoding /Differences [65 /bullet \r\n/bullet]>>");
    EXPECT_EQ(described("MacRomanEncoding"_name, [](GlyphNames&) {}),
              "0<</Type /Encoding /BaseEncoding /MacRomanEncoding /Differences []>>");
    EXPECT_EQ(ConvertCode(0x20AC, "UnicodeEncoding"_name, "WinAnsiEncoding"_name), 128);
    EXPECT_EQ(ConvertCode(160, "WinAnsiEncoding"_name, "MacIndexEncoding"_name), 172);
}
} // namespace

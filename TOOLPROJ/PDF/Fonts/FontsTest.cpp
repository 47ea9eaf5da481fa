#include "Platform/Windows/Gdi/FontFiles.h"
#include "TOOLPROJ/PDF/Fonts/Composite.h"
#include "TOOLPROJ/PDF/Fonts/TrueType.h"
#include "TOOLPROJ/PDF/Fonts/Type1Files.h"

#include <cstring>
#include <fstream>
#include <gtest/gtest.h>

namespace {
TrueTypeFontData FontOf(const std::string& bytes) {
    return {bytes.size(), [&bytes](size_t offset, char* buffer, size_t count) {
                return bytes.copy(buffer, count, offset) == count;
            }};
}

struct TrueTypeFont : testing::Test {
    TrueTypeFont() {
        std::ifstream file(gdi::FindStyle("DejaVu Sans", FW_NORMAL, false).path, std::ios::binary);
        bytes.assign(std::istreambuf_iterator<char>(file), {});
        glyphs = FontOf(bytes).BuildCodeToGlyphMap(ANSI_CHARSET).value();
    }
    size_t TableOffset(const char* tag) const { return bytes.Long(bytes.find(tag) + 8); }
    std::string SubsetOf(uint8_t code) const {
        return BuildSubset(FontOf(bytes), UsedChars().set(code), ANSI_CHARSET);
    }

    static constexpr uint8_t kEAcute = 0xE9;
    FontTableBytes bytes;
    GlyphIds glyphs;
};

TEST_F(TrueTypeFont, SubsetKeepsTheGlyphsThatAShownOneIsMadeOf) {
    const FontTableBytes subset(std::string_view(SubsetOf(kEAcute)));
    const TrueTypeFontData kept = FontOf(subset);
    for (const uint8_t code : {kEAcute, uint8_t('e')})
        EXPECT_TRUE(kept.ReadGlyph(glyphs[code]).starts_with(FontOf(bytes).ReadGlyph(glyphs[code])));
    EXPECT_EQ(kept.ReadGlyph(glyphs['f']), "");
    EXPECT_EQ(kept.ReadTable(FourCC("name")), "");
    EXPECT_LT(kept.ReadTable(FourCC("kern")).size(), 100u);
    uint32_t sum = 0;
    for (size_t at = 0; at < subset.size(); at += 4) sum += subset.Long(at);
    EXPECT_EQ(sum, 0xB1B0AFBA);
}

TEST_F(TrueTypeFont, GlyphMayBeMadeOfItselfOrOfOneThatIsNotThere) {
    const size_t firstComponent =
        TableOffset("glyf") + bytes.Long(TableOffset("loca") + 4 * size_t(glyphs[kEAcute])) + 12;
    ASSERT_EQ(bytes.Word(firstComponent), glyphs['e']);
    for (const int component : {int(glyphs[kEAcute]), 0xFFFF}) {
        bytes.replace(firstComponent, 2, {char(component >> 8), char(component)});
        EXPECT_NE(SubsetOf(kEAcute), "");
    }
}

TEST_F(TrueTypeFont, WithoutGlyphNamesIsEncodedAllTheSame) {
    bytes[TableOffset("post") + 1] = 3;
    const FontRecord font = DescribeTrueTypeFont(FontOf(bytes), "", ANSI_CHARSET, false).value();
    EXPECT_EQ(font.baseFont, "DejaVuSans");
    EXPECT_EQ(font.encoding, "WinAnsiEncoding"_name);
    EXPECT_EQ(font.differenceCount, 0);
}

TEST(FixedPitchFont, HasOneWidthUnlessItsSignsDiffer) {
    for (const auto& [name, count] : {std::pair("DejaVu Sans Mono", 1u), std::pair("IPAGothic", 224u)}) {
        std::ifstream file(gdi::FindStyle(name, FW_NORMAL, false).path, std::ios::binary);
        const std::string bytes(std::istreambuf_iterator<char>(file), {});
        const FontRecord font = DescribeTrueTypeFont(FontOf(bytes), "", ANSI_CHARSET, false).value();
        EXPECT_EQ(font.widths.size(), count) << name;
    }
}

TEST(Type1Program, HasTheSamePartsInEitherKindOfFile) {
    const std::string clear = "%!PS\n/FontBBox{0 0 1 1}\ncurrentfile eexec\n", encrypted = "\xD9z\n 0",
                      trailer = std::string(512, '0') + "\ncleartomark\n";
    const auto segment = [](char kind, const std::string& bytes) {
        return std::string{'\x80', kind, char(bytes.size()), char(bytes.size() >> 8), 0, 0} + bytes;
    };
    for (const std::string& file :
         {segment(1, clear) + segment(2, encrypted) + segment(1, trailer) + "\x80\3",
          clear + "D97a\n0a2030\n" + trailer}) {
        const std::string program = ReadType1Program(file);
        const Type1Parts parts = SplitType1Program(program, ParseType1Header(program).value().clearLength);
        EXPECT_EQ(parts.clear, clear);
        EXPECT_EQ(parts.encrypted, encrypted);
        EXPECT_EQ(parts.trailer, trailer);
    }
}

TEST(CidWidths, AreRangesWhereEqualAndListsOfTenElse) {
    std::vector<CidWidth> widths;
    for (const int32_t width : {500, 500, 1, 2, 2, 2, 3, 4, 5, 6, 7, 8, 9, 1000, 1000, 1000, 1000, 7})
        widths.push_back({int32_t(widths.size()) + 1, width});
    widths.push_back({90, 7});
    TextOutput out;
    BuildCidWidthArray(widths, 1000)->WriteBody(out);
    EXPECT_EQ(out.TakeBytes(),
              "[\r\n 1 2 500 \r\n 3 [1 2 2 2 3 4 5 6 7 8] \r\n 13 [9] \r\n 18 [7] \r\n 90 [7] \r\n]");
}
} // namespace

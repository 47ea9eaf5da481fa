#include "TOOLPROJ/HTML/Fonts/FontFileNames.h"

#include <gtest/gtest.h>
#include <sstream>

namespace {
TEST(FontNames, ComeFromTheAmericanRecordWhenItLiesInTheTable) {
    std::string table;
    for (const int word :
         {0, 2, 30, /**/ 3, 1, 0x407, 1, 2, 0, /**/ 3, 1, 0x409, 1, 4, 2, /**/ +'X', +'A', +'b'})
        table += {char(word >> 8), char(word)};
    EXPECT_EQ(FindTrueTypeName(table, 1), "Ab");
    EXPECT_EQ(FindTrueTypeName(table, 2), "");
    for (size_t size = 0; size < table.size(); ++size)
        EXPECT_EQ(FindTrueTypeName(table.substr(0, size), 1), "");
}

TEST(FontNames, ComeFromTheClearPartOfAProgram) {
    const std::pair<const char*, const char*> cases[] = {
        {"%!PS\r\n/Version 1\r/FamilyName ( Times ) def", "Times"},
        {"% /FamilyName (Times)", ""},
        {"/a\ncurrentfile eexec\n/FamilyName (Times)", ""},
        {"/FamilyName )(", ""}};
    for (const auto& [text, name] : cases) {
        std::istringstream program(text);
        EXPECT_EQ(ReadType1FamilyName(program), name);
    }
}

TEST(FontNames, ComeFromTheMetrics) {
    std::string bytes = std::string(147, 0) + "Face Two" + '\0' + "Script" + '\0' + "more";
    bytes[105] = char(147);
    bytes[139] = char(156);
    std::istringstream whole(bytes), cut(bytes.substr(0, 146));
    const PfmNames names = ReadPfmNames(whole);
    EXPECT_EQ(names.face + ',' + names.postScript, "Face,Script");
    EXPECT_EQ(ReadPfmNames(cut).face, "");
}
} // namespace

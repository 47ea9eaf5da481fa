#include "Platform/Host/BuildTables.h"
#include "Platform/Host/Ground/Mathematics/Mathematics.h"
#include "Platform/Host/Ground/Tables.h"

#include <gtest/gtest.h>
#include <string>

namespace {
class Strings : public testing::Test {
protected:
    Strings() { BuildTables(); }

    std::string Text() const { return {reinterpret_cast<const char*>(string + 1), *string}; }

    PascalString string;
};
} // namespace

TEST_F(Strings, TakeAndLoseTheirLengthByte) {
    char text[] = "Curve";
    host->ConvertToPascalString(text);
    EXPECT_EQ(std::string(text, 6), "\5Curve");
    host->PascalToCString(text);
    EXPECT_STREQ(text, "Curve");

    std::string longText(300, 'x');
    host->ConvertToPascalString(longText.data());
    EXPECT_EQ(uint8_t(longText[0]), 255);
}

TEST_F(Strings, NumbersBecomeTextAsTheUserWritesThem) {
    const struct {
        double value;
        int32_t precision;
        const char* text;
    } cases[] = {{1.5, 10000, "1,5"},        {-0.25, 10000, "-0,25"},   {2, 10000, "2"},
                 {0.05, 10000, "0,05"},      {0.99999, 100, "1"},       {-0.001, 100, "0"},
                 {1 / 3.0, 10000, "0,3333"}, {-32768, 10000, "-32768"}, {7.5, 1, "8"}};
    hostGlobals->decimalSeparator = ',';
    for (const auto& expected : cases) {
        host->FixedToPascalString(ConvertDoubleToFixed(expected.value), string, expected.precision);
        EXPECT_EQ(Text(), expected.text);
    }
    host->FormatNumber(1234.5, string, 2);
    EXPECT_EQ(Text(), "1234,50");
    host->FormatNumber(1e300, string, 2);
    EXPECT_EQ(*string, 255);
    host->FormatMeasure(36, 3, 1, string, 0);
    EXPECT_EQ(Text(), "0,500");
    host->FormatMeasure(36, 3, 8, string, 0);
    EXPECT_EQ(Text(), "36,000");
}

TEST_F(Strings, TypedTextBecomesANumber) {
    hostGlobals->decimalSeparator = ',';
    const struct {
        const char* text;
        double value;
    } cases[] = {{" 12,5 pt", 12.5}, {"+3", 3},   {"-,5", -0.5}, {"12.5", 12.5}, {"", 0},
                 {"inf", 0},         {"-nan", 0}, {"abc", 0},    {"1e5", 1}};
    for (const auto& expected : cases)
        EXPECT_EQ(host->ParseNumber(expected.text), expected.value) << expected.text;
    hostGlobals->decimalSeparator = '.';
    EXPECT_EQ(host->ParseNumber("12,5"), 12.5) << "as most countries write it";
}

TEST_F(Strings, JapaneseTextIsReadFromItsStart) {
    const char text[] =
        "a\x82\x60\x95\x82\x82\x60"; // a, wide A, a kanji whose second byte looks like a first one
    EXPECT_EQ(host->GetCharByteType(text, 1), 0) << "a western system has no such characters";
    hostGlobals->doubleByteSystem = 1;
    const int types[] = {0, -1, 1, -1, 1, -1, 1};
    for (int i = 0; i < 7; ++i) EXPECT_EQ(host->GetCharByteType(text, i), types[i]) << i;
    EXPECT_EQ(host->GetCharByteType(text + 4, 0), -1);
    hostGlobals->activeTextBytes = text;
    hostGlobals->activeTextLength = 7;
    EXPECT_EQ(host->GetCharByteType(text + 4, 0), 1);

    EXPECT_TRUE(host->IsRomanCharacter(text, 0, 0));
    EXPECT_TRUE(host->IsRomanCharacter(text, 1, -1));
    EXPECT_FALSE(host->IsRomanCharacter(text, 3, -1));
    int32_t used;
    EXPECT_EQ(host->ConvertDoubleByteChar(text + 1, &used), 'A');
    EXPECT_EQ(used, 2);
}

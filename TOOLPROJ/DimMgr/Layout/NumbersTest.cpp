#include "TOOLPROJ/DimMgr/Layout/Numbers.h"

#include <gtest/gtest.h>

using namespace measure;

TEST(Numbers, WritesLengths) {
    const struct {
        double value;
        int16_t precision;
        const char *symbol, *text;
    } cases[] = {
        {0.96, 2, "\"", "1,0\" "},
        {-0.25, 3, "cm.", "-0,25 cm. "},
        {0.05, 4, "", "0,050 "},
        {2.5, 1, "", "3 "},
        {1.5, 77, "", "1,500 "},
        {4000000.99996, 5, "", "4000001,0000 "},
        {0, 6, "m.", "0 m. "},
        {0.375, 6, "", "3/8 "},
        {-40000.75, 6, "", "-40000 3/4 "},
        {2.99, 6, "", "3 "},
        {0, 6, "\"", " 0\" "},
        {14.5, 6, "\"", " 1'2 1/2\" "},
        {17, 6, "\"", " 1'5\" "},
        {23.99, 6, "\"", " 2' "},
        {-5, 6, "\"", "-5\" "},
        {0, 6, "'", " 0' "},
        {1.5, 6, "'", " 1'-6\" "},
        {0.25, 6, "'", " 0' 3\" "},
        {-1.97, 6, "'", " -2'-0\" "},
    };
    for (const auto& each : cases)
        EXPECT_EQ(FormatLength(each.value, {each.precision, ',', each.symbol}), each.text);
}

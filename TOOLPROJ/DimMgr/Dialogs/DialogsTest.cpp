#include "TOOLPROJ/DimMgr/Testing/MeasureTest.h"

namespace {
struct DimensionDialogTest : MeasureTest {
    DimensionDialogTest() { Use(kDimHorizontal); }

    void InStandards(const std::string& answers) {
        Play("answer press Standards; press OK\n answer " + answers + "\n options");
    }
    static int32_t StoredSize() {
        return host->GetPrefResourceSize(host->GetPrefResource(kToolCodeMeasure, 1));
    }
    static std::string Name() { return Module().currentStandard.name; }
};
} // namespace

TEST_F(DimensionDialogTest, EachGroupHasItsOwnSettings) {
    Use(kDimHorizontal, "Tolerance=Two Lower=-2 \"Dimension type\"=Angular \"Frame text\"=yes");
    const auto& groups = Module().groupSettings;
    EXPECT_EQ(groups[kDimGroupLinear].toleranceMinus, -2 * kFixedOne);
    EXPECT_EQ(groups[kDimGroupLinear].frameText, 0);
    EXPECT_EQ(groups[kDimGroupAngular].frameText, 1);
    EXPECT_EQ(groups[kDimGroupAngular].toleranceKind, kDimToleranceNone);
    Use(kDimHorizontal, "\"Precision=x x/x\"");
    EXPECT_EQ(groups[kDimGroupLinear].toleranceKind, kDimToleranceNone);
}

TEST_F(DimensionDialogTest, TheSymbolGoesWithTheUnitUntilItIsOnesOwn) {
    const auto symbol = [] {
        const uint8_t* const text = Module().groupSettings[kDimGroupLinear].unitSymbol;
        return std::string(text + 1, text + 1 + text[0]);
    };
    for (const auto& [settings, expected] : {std::pair{"\"Custom units\"=yes Units=Centimeter", "cm."},
                                             {"Units=Pica", "pica"},
                                             {"Units=Inch", "\""},
                                             {"Symbol=thumbs Units=Pixel", "thumbs"}}) {
        Use(kDimHorizontal, settings);
        EXPECT_EQ(symbol(), expected) << settings;
    }
}

TEST_F(DimensionDialogTest, WhatDoesNotApplyIsDimmed) {
    for (const std::string settings :
         {"\"Precision=x x/x\" Tolerance=One", "Tolerance=One Lower=-1", "Scale=2", "\"R,D symbols\"=Leading",
          "\"Dimension type\"=Radial \"Text display\"=Above",
          "\"Dimension type\"=Angular \"Leading character\"=Left",
          "\"Dimension type=Object Info\" Standards"})
        EXPECT_NE(FailureOf("answer " + settings + "\n options"), "") << settings;
    FailureOf("answer \"Custom units\"=yes Units=Radians\n options");
    EXPECT_EQ(Module().groupSettings[kDimGroupLinear].units, kDimInch);
}

TEST_F(DimensionDialogTest, StandardsAreSavedOverwrittenAndDeleted) {
    EXPECT_EQ(StoredSize(), 76);
    InStandards("Units=Centimeter OK\n answer Name=Shop OK");
    EXPECT_EQ(Name(), "Shop");
    EXPECT_NEAR(Module().currentStandard.witnessExtension / 65536.0, 0.3175, 1e-4);
    InStandards("\"Witness gap\"=2.54 OK\n answer OK");
    EXPECT_EQ(StoredSize(), 148);
    InStandards(
        "\"Current standard\"=DIN Save/Delete OK\n answer \"Save standards as...\"\n answer Name=Site OK");
    InStandards("\"Current standard\"=Shop OK");
    EXPECT_EQ(Module().userStandardCount, 2);
    Click("100,200 200,200 150,50");
    EXPECT_THAT(Last().lines, testing::Contains("100,128 100,41"));

    Use(kDimHorizontal);
    InStandards("\"Current standard\"=Site Save/Delete OK\n answer \"Delete standards...\"\n answer "
                "Standard=Shop OK");
    EXPECT_EQ(Name(), "Site");
    InStandards("Save/Delete OK\n answer \"Delete standards...\"\n answer OK");
    EXPECT_EQ(Name(), "ANSI");
    EXPECT_EQ(StoredSize(), 76);
}

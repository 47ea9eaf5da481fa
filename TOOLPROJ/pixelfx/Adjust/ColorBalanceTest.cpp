#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/User/Person.h"
#include "TOOLPROJ/pixelfx/Testing/FilterTest.h"

#include <cmath>

namespace {
constexpr int32_t kColorBalance = 17030;
class ColorBalance : public FilterTest {};
} // namespace

TEST_F(ColorBalance, ChangesNothingByItself) {
    for (const ImageMode mode : {kRgbMode, kCmykMode, kLabMode, kHslMode}) {
        const Picture picture = Picture::Noise(mode, 20, 150);
        EXPECT_EQ(Filter(kColorBalance, picture).planes, picture.planes) << mode;
    }
}

TEST_F(ColorBalance, MovesOneColorTowardItsTarget) {
    Picture picture{kCmykMode, 1, 256, std::vector<Plane>(4, Plane(256))};
    for (size_t i = 0; i < 256; ++i)
        for (Plane& plane : picture.planes) plane[i] = uint8_t(i);
    const Picture midtones = Filter(kColorBalance, picture, {{"midtones-red", "100"}});
    for (size_t i = 0; i < 256; ++i)
        ASSERT_EQ(midtones.planes[0][i], int(i + size_t(255 * std::sqrt(double(i) / 255) - double(i)))) << i;
    for (size_t plane = 1; plane < 4; ++plane) EXPECT_EQ(midtones.planes[plane], picture.planes[plane]);

    const Picture shadows = Filter(kColorBalance, picture, {{"shadows-green", "-50"}});
    // 255 - 255 sqrt((255 - 64) / 255 * 4 / 3) = 0.2 lies 63.8 below, of which half counts
    EXPECT_EQ(shadows.planes[1][64], 64 - 31);
    const Picture highlights = Filter(kColorBalance, picture, {{"highlights-blue", "100"}});
    // 255 sqrt(128 / 255 * 5 / 3) = 233.2
    EXPECT_EQ(highlights.planes[2][128], 233);
}

TEST_F(ColorBalance, LabToneRangesGoByTheLightness) {
    const Picture lab{kLabMode, 1, 3, {{95, 96, 160}, {51, 51, 51}, {51, 51, 51}}};
    const Picture changed = Filter(kColorBalance, lab, {{"midtones-red", "100"}, {"shadows-green", "-100"}});
    EXPECT_EQ(changed.planes[0], lab.planes[0]);
    EXPECT_EQ(changed.planes[1], Plane({51, 10, 51}));  // 0.2 squared
    EXPECT_EQ(changed.planes[2], Plane({114, 51, 51})); // the root of 0.2
}

TEST_F(ColorBalance, TheDialogKeepsTheValuesOfEachToneRange) {
    enum { kRed = 104, kGreen = 105, kShadows = 107, kMidtones = 108 };
    played = {{FourCC("clr1"), FourCC("long"), 7}};
    const Picture picture = Picture::Noise(kRgbMode, 2, 2);
    FilterWithDialog(kColorBalance, picture, [](HWND dialog) {
        const auto value = [&](int32_t item) { return host->GetDialogItemValue(dialog, item); };
        EXPECT_EQ(value(kMidtones), 1);
        person::TypeInto(dialog, kRed, "20");
        person::Click(dialog, kShadows);
        EXPECT_EQ(value(kMidtones), 0);
        EXPECT_EQ(value(kRed), 0);
        person::TypeInto(dialog, kGreen, "-30");
        person::Click(dialog, kMidtones);
        EXPECT_EQ(value(kRed), 20);
        EXPECT_EQ(value(kGreen), 0);
        EXPECT_TRUE(SaveWindowPicture(dialog, (testing::TempDir() + "balance.png").c_str()));
    });
    const double expected[] = {0, -30, 0, 20, 0, 0, 0, 0, 0, 1};
    ASSERT_EQ(recorded.size(), std::size(expected));
    for (size_t i = 0; i < std::size(expected); ++i) EXPECT_EQ(recorded[i].value, expected[i]) << i;
}

TEST_F(ColorBalance, LabImagesHaveADialogOfTheirOwn) {
    enum { kGreenToMagenta = 104, kBlue = 106 };
    FilterWithDialog(kColorBalance, Picture::Noise(kLabMode, 2, 2), [](HWND dialog) {
        EXPECT_FALSE(person::TypeInto(dialog, kBlue, "20"));
        EXPECT_TRUE(person::TypeInto(dialog, kGreenToMagenta, "20"));
    });
    EXPECT_EQ(recorded.at(3).value, 20);
}

#include "Platform/Windows/User/Person.h"
#include "TOOLPROJ/pixelfx/Testing/FilterTest.h"

#include <gmock/gmock.h>

using testing::Each;

namespace {
constexpr int32_t kInvert = 16900, kPosterize = 16920, kDesaturate = 17200;
class SmallAdjustments : public FilterTest {};
} // namespace

TEST_F(SmallAdjustments, InvertReversesAllColorsButNotTheTransparency) {
    for (const ImageMode mode : {kGrayMode, kRgbMode, kCmykMode, kLabMode, kMultichannelMode}) {
        const Picture picture = Picture::Noise(mode, 3, 140);
        const Picture inverted = Filter(kInvert, picture);
        for (size_t plane = 0; plane < picture.planes.size(); ++plane)
            for (size_t i = 0; i < picture.planes[plane].size(); ++i)
                ASSERT_EQ(inverted.planes[plane][i], 255 - picture.planes[plane][i]) << mode;
    }
    Picture picture{kGrayMode, 1, 3, {{0, 100, 255}, {255, 255, 0}}};
    picture = Filter(kInvert, picture);
    EXPECT_EQ(picture.planes[0], Plane({255, 155, 255})) << "what can't be seen stays white";
    EXPECT_EQ(picture.planes[1], Plane({255, 255, 0}));
}

TEST_F(SmallAdjustments, InvertTurnsBits) {
    const Picture bits{kBitmapMode, 2, 12, {{0xf0, 0x50, 0x01, 0x80}}};
    EXPECT_EQ(Filter(kInvert, bits).planes[0], Plane({0x0f, 0xa0, 0xfe, 0x70}));
}

TEST_F(SmallAdjustments, PosterizeLeavesEvenSteps) {
    const Picture levels{kGrayMode, 1, 8, {{0, 63, 64, 127, 128, 191, 192, 255}}};
    struct Case {
        const char* count;
        Plane expected;
    };
    const Case cases[] = {
        {"2", {0, 0, 0, 0, 255, 255, 255, 255}},
        {"4", {0, 0, 85, 85, 170, 170, 255, 255}},
        {"255", {0, 63, 64, 127, 128, 191, 192, 255}},
    };
    for (const Case& tested : cases)
        EXPECT_EQ(Filter(kPosterize, levels, {{"levels", tested.count}}).planes[0], tested.expected)
            << tested.count;
    const Picture transparent{kGrayMode, 1, 2, {{200, 10}, {200, 10}}};
    EXPECT_EQ(Filter(kPosterize, transparent, {{"levels", "2"}}).planes[1], Plane({255, 0}));
}

TEST_F(SmallAdjustments, PosterizeTakesNoFewerThanTwoLevelsAndRemembersThem) {
    const Picture levels{kGrayMode, 1, 2, {{127, 128}}};
    played = {{FourCC("ptlv"), FourCC("long"), 1}};
    EXPECT_EQ(FilterWithDialog(kPosterize, levels).planes[0], Plane({0, 255}));
    played = {};
    EXPECT_EQ(Filter(kPosterize, levels).planes[0], Plane({0, 255}));
}

TEST_F(SmallAdjustments, DesaturateKeepsTheMode) {
    const Picture rgb{kRgbMode, 1, 2, {{10, 255}, {20, 0}, {30, 0}}};
    EXPECT_EQ(Filter(kDesaturate, rgb).planes, std::vector<Plane>(3, {20, 127}));
    const Picture cmyk{kCmykMode, 1, 1, {{10}, {20}, {30}, {77}}};
    EXPECT_EQ(Filter(kDesaturate, cmyk).planes, (std::vector<Plane>{{20}, {20}, {20}, {77}}));
    const Picture lab = Picture::Noise(kLabMode, 20, 140);
    const Picture gray = Filter(kDesaturate, lab);
    EXPECT_EQ(gray.planes[0], lab.planes[0]);
    EXPECT_THAT(gray.planes[1], Each(128));
    EXPECT_THAT(gray.planes[2], Each(128));
}

TEST_F(SmallAdjustments, DesaturateBeepsWhereThereIsNothingToDo) {
    const int beeps = person::CountBeeps();
    const Picture hsl = Picture::Noise(kHslMode, 3, 3);
    EXPECT_EQ(Filter(kDesaturate, hsl).planes, hsl.planes);
    EXPECT_GT(person::CountBeeps(), beeps);
}

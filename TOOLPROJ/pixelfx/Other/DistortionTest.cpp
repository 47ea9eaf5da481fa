#include "Platform/Host/Document/Images/PaintDocuments.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/User.h"
#include "Platform/Windows/User/Person.h"
#include "TOOLPROJ/pixelfx/Testing/FilterTest.h"

#include <algorithm>
#include <cmath>

namespace {
enum { kSpherize = 16430, kTwirl = 17247, kRipple = 18247 };
class Distortion : public FilterTest {};
} // namespace

TEST_F(Distortion, SettingsThatTurnNothingChangeNothing) {
    const struct {
        int32_t filter;
        FilterSettings settings;
    } cases[] = {
        {kTwirl, {{"angle", "0.9"}}},
        {kTwirl, {{"angle", "0"}, {"antialias", "no"}}},
        {kRipple, {{"spin", "0"}}},
        {kRipple, {{"frequency", "0"}}},
        {kSpherize, {{"amount", "1"}, {"antialias", "no"}}},
        {kSpherize, {{"amount", "1"}, {"antialias", "no"}, {"projection", "vertical"}}},
    };
    for (const ImageMode mode : {kGrayMode, kRgbMode, kCmykMode}) {
        const Picture noise = Picture::Noise(mode, 31, 45);
        for (const auto& each : cases) {
            SCOPED_TRACE(testing::Message() << "filter " << each.filter << ", mode " << mode);
            EXPECT_EQ(Filter(each.filter, noise, each.settings).planes, noise.planes);
        }
    }
}

TEST_F(Distortion, TwirlTurnsByWholeDegreesThatFallToTheEllipse) {
    constexpr int kSide = 41, kHalf = 21;
    const Picture noise = Picture::Noise(kGrayMode, kSide, kSide);
    const Plane turned = Filter(kTwirl, noise, {{"angle", "100"}, {"antialias", "no"}}).planes[0];
    for (int row = 0; row < kSide; ++row)
        for (int column = 0; column < kSide; ++column) {
            const double x = column - kHalf, y = row - kHalf, part = (x * x + y * y) / (kHalf * kHalf);
            const double angle = part < 1 ? -std::trunc((1 - part) * 100) * M_PI / 180 : 0;
            const int fromX =
                std::min(int(kHalf + x * std::cos(angle) - y * std::sin(angle) + 0.5), kSide - 1);
            const int fromY =
                std::min(int(kHalf + y * std::cos(angle) + x * std::sin(angle) + 0.5), kSide - 1);
            ASSERT_EQ(turned[size_t(row * kSide + column)], noise.planes[0][size_t(fromY * kSide + fromX)])
                << row << ", " << column;
        }
}

TEST_F(Distortion, AFieldShowsTheWholePartOfItsSlider) {
    enum { kSlider = 6743, kAngle = 6745 };
    double shown = 0;
    FilterWithDialog(kTwirl, {kGrayMode, 1, 1, {{100}}}, [&](HWND dialog) {
        EXPECT_TRUE(person::Drag(GetDlgItem(dialog, kSlider), {{50, 5}, {71, 5}}));
        shown = host->GetDialogItemValue(dialog, kAngle);
    });
    ASSERT_FALSE(recorded.empty());
    EXPECT_NE(recorded[0].value, shown);
    EXPECT_EQ(std::trunc(recorded[0].value), shown);
}

TEST_F(Distortion, RippleLeavesTheCornersUnlessTold) {
    constexpr size_t kSide = 40;
    const Picture noise = Picture::Noise(kGrayMode, kSide, kSide);
    const Plane inner = Filter(kRipple, noise, {{"spin", "80"}}).planes[0];
    EXPECT_NE(inner, noise.planes[0]);
    EXPECT_EQ(inner[0], noise.planes[0][0]);
    EXPECT_EQ(inner[kSide * 2 + 3], noise.planes[0][kSide * 2 + 3]);
    const Plane all = Filter(kRipple, noise, {{"spin", "80"}, {"corners", "yes"}}).planes[0];
    EXPECT_NE(Plane(all.begin(), all.begin() + 10), Plane(inner.begin(), inner.begin() + 10));
}

TEST_F(Distortion, SpherizeMagnifiesTheMiddleAndPaintsTheOutside) {
    constexpr int kSide = 60;
    Picture disc{kGrayMode, kSide, kSide, {Plane(kSide * kSide, 200)}};
    for (int row = 25; row < 35; ++row)
        for (int column = 25; column < 35; ++column) disc.planes[0][size_t(row * kSide + column)] = 10;
    const auto dark = [](const Plane& plane) {
        return std::count_if(plane.begin(), plane.end(), [](int v) { return v < 100; });
    };
    EXPECT_GT(dark(Filter(kSpherize, disc).planes[0]), 2 * dark(disc.planes[0]));
    const Plane vignette = Filter(kSpherize, disc, {{"vignette", "yes"}}).planes[0];
    EXPECT_EQ(vignette[0], 255) << "the background colour";
    for (const char* projection : {"horizontal", "vertical", "hyperboloid"})
        EXPECT_NE(Filter(kSpherize, disc, {{"projection", projection}}).planes[0], disc.planes[0])
            << projection;
}

TEST_F(Distortion, TheVignetteOfATransparentPictureIsTheOpaqueBackground) {
    SetPaintColors({.background = {0x2020, 0xc0c0, 0x4040}});
    const Picture clear{kRgbMode, 20, 20, {Plane(400, 255), Plane(400, 255), Plane(400, 255), Plane(400)}};
    const Picture framed = Filter(kSpherize, clear, {{"vignette", "yes"}});
    const Plane corner{framed.planes[0][0], framed.planes[1][0], framed.planes[2][0], framed.planes[3][0]};
    EXPECT_EQ(corner, Plane({0x20, 0xc0, 0x40, 255}));
}

TEST_F(Distortion, APaletteGetsNoOtherColors) {
    constexpr int kSide = 40;
    Picture stripes{kIndexedMode, kSide, kSide, {Plane(kSide * kSide, 3)}};
    for (size_t i = 0; i < stripes.planes[0].size(); i += 3) stripes.planes[0][i] = 200;
    for (const int32_t filter : {kSpherize, kTwirl, kRipple}) {
        const Plane changed = Filter(filter, stripes).planes[0];
        EXPECT_NE(changed, stripes.planes[0]) << filter;
        EXPECT_TRUE(std::ranges::all_of(changed, [](int entry) { return entry == 3 || entry == 200; }))
            << filter;
    }
}

TEST_F(Distortion, TheSmallestPicturesStayWhole) {
    for (const auto& [height, width] : {std::pair{1, 1}, {1, 9}, {9, 1}, {2, 2}})
        for (const int32_t filter : {kSpherize, kTwirl, kRipple}) {
            const Picture line{kGrayMode, height, width, {Plane(size_t(height * width), 77)}};
            EXPECT_EQ(Filter(filter, line).planes, line.planes) << filter;
        }
}

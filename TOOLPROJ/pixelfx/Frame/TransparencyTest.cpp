#include "TOOLPROJ/pixelfx/Testing/FilterTest.h"

#include <algorithm>
#include <cmath>

namespace {
class Transparency : public FilterTest {};

constexpr int kSide = 48;

uint8_t OverWhite(int color, int opacity) {
    return uint8_t(255 - opacity + opacity * color / 255);
}

// A disk of one colour; its edge is `softness` pixels wide.
Picture Disk(const int (&color)[3], double softness) {
    Picture disk{kRgbMode, kSide, kSide, std::vector<Plane>(4)};
    for (int i = 0; i < kSide * kSide; ++i) {
        const double distance = std::hypot(i / kSide - 24, i % kSide - 24);
        const int opacity = std::clamp(int(255 * (16 - distance) / softness), 0, 255);
        for (size_t plane = 0; plane < 3; ++plane)
            disk.planes[plane].push_back(OverWhite(color[plane], opacity));
        disk.planes[3].push_back(uint8_t(opacity));
    }
    return disk;
}
} // namespace

TEST_F(Transparency, FiltersLeaveNoRimAroundADiskOfOneColor) {
    constexpr int kColor[] = {208, 48, 32};
    const FilterSettings blurs{{"cell-7", "1"},  {"cell-8", "1"},  {"cell-9", "1"},  {"cell-12", "1"},
                               {"cell-13", "1"}, {"cell-14", "1"}, {"cell-17", "1"}, {"cell-18", "1"},
                               {"cell-19", "1"}, {"scale", "9"},   {"offset", "0"}};
    const struct {
        const char* name;
        int32_t filter;
        FilterSettings settings;
    } cases[] = {
        {"Maximum", 16510, {{"radius", "5"}}},
        {"Minimum", 16520, {{"radius", "5"}}},
        {"Median", 16110, {{"radius", "5"}}},
        {"Average", 16030, {{"radius", "5"}}},
        {"Dust & Scratches", 16120, {{"radius", "5"}}},
        {"Despeckle", 16130, {}},
        {"Sharpen", 16300, {}},
        {"Sharpen More", 16310, {}},
        {"Sharpen Edges", 16320, {}},
        {"Unsharp Mask", 16330, {{"radius", "3"}, {"amount", "300"}}},
        {"Custom", 16500, blurs},
        {"De-Interlace", 16600, {}},
        {"Offset", 16540, {{"horizontal", "9"}, {"edges", "wrap"}}},
    };
    for (const double softness : {0.1, 4.0, 12.0})
        for (const auto& [name, filter, settings] : cases) {
            const Picture found = Filter(filter, Disk(kColor, softness), settings);
            for (size_t plane = 0; plane < 3; ++plane)
                for (size_t i = 0; i < found.planes[3].size(); ++i)
                    ASSERT_NEAR(found.planes[plane][i], OverWhite(kColor[plane], found.planes[3][i]), 4)
                        << name << ", softness " << softness << ", at " << i / kSide << ' ' << i % kSide;
        }
}

// What a filter makes anew is as opaque as the image was: grey stays grey where it is faint.
TEST_F(Transparency, ReliefsAndStepsLieOverWhite) {
    const Picture faint{kGrayMode, 20, 20, {Plane(400, OverWhite(100, 128)), Plane(400, 128)}};
    for (const int32_t filter : {16420, 16530}) // Emboss, High Pass
        EXPECT_EQ(Filter(filter, faint).planes[0], Plane(400, OverWhite(128, 128))) << filter;
    // Of four steps a colour of 100 and an opacity of 128 are the second and the third one.
    const Picture stepped = Filter(16920, faint);
    EXPECT_EQ(stepped.planes[1], Plane(400, 170));
    EXPECT_NEAR(stepped.planes[0][0], OverWhite(85, 170), 1);
}

// The detail of a disk of one colour is none, whatever its edge.
TEST_F(Transparency, HighPassSeesNoGroundAroundADisk) {
    for (const double softness : {0.1, 4.0, 12.0}) {
        const Picture found = Filter(16530, Disk({208, 48, 32}, softness), {{"radius", "6"}});
        for (size_t i = 0; i < found.planes[3].size(); ++i)
            ASSERT_NEAR(found.planes[1][i], OverWhite(128, found.planes[3][i]), 4)
                << "softness " << softness << ", at " << i / kSide << ' ' << i % kSide;
    }
}

// White in every plane is no white in Lab, but what the colours there lie over.
TEST_F(Transparency, GreysOfFaintLabPicturesAreGrey) {
    constexpr int kOpacity = 128;
    const auto over = [](int value) { return Plane(16, OverWhite(value, kOpacity)); };
    const Picture faint{kLabMode, 4, 4, {over(100), over(170), over(90), Plane(16, kOpacity)}};
    const Picture gray = Filter(17200, faint), black = Filter(16910, faint); // Desaturate, Threshold
    for (size_t plane = 0; plane < 3; ++plane) {
        EXPECT_NEAR(gray.planes[plane][0], OverWhite(plane ? 128 : 100, kOpacity), 1) << plane;
        EXPECT_NEAR(black.planes[plane][0], OverWhite(plane ? 128 : 0, kOpacity), 1) << plane;
    }
}

TEST_F(Transparency, EmbossedLabPicturesHaveNoColoredEdges) {
    Picture disk = Disk({100, 128, 128}, 8);
    disk.mode = kLabMode;
    const Picture relief = Filter(16420, disk);
    for (size_t i = 0; i < relief.planes[3].size(); ++i)
        ASSERT_NEAR(relief.planes[1][i], OverWhite(128, relief.planes[3][i]), 2)
            << i / kSide << ' ' << i % kSide;
}

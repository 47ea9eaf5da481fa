#include "Platform/Windows/User/Person.h"
#include "TOOLPROJ/pixelfx/Testing/FilterTest.h"

#include <algorithm>

namespace {
constexpr int32_t kOffset = 16540;
class Offset : public FilterTest {};

// Where a pixel comes from; -1 is the background.
int SourceOf(int place, int size, const std::string& areas) {
    if (areas == "wrap") return ((place % size) + size) % size;
    if (areas == "repeat") return std::clamp(place, 0, size - 1);
    return place >= 0 && place < size ? place : -1;
}

int PixelAt(const Picture& picture, size_t plane, int row, int column) {
    const Plane& pixels = picture.planes[plane];
    if (picture.mode != kBitmapMode) return pixels[size_t(row * picture.width + column)];
    return pixels[size_t(row * ((picture.width + 7) / 8) + column / 8)] >> (7 - column % 8) & 1;
}
} // namespace

TEST_F(Offset, MovesPixelsOfAllModes) {
    const Picture pictures[] = {Picture::Noise(kBitmapMode, 37, 53), Picture::Noise(kRgbMode, 140, 150)};
    for (const Picture& picture : pictures)
        for (const std::string areas : {"background", "repeat", "wrap"})
            for (const auto& [right, down] :
                 {std::pair{0, 0}, {3, 5}, {-11, -20}, {53, 1}, {-30000, 30000}}) {
                const Picture moved = Filter(kOffset, picture,
                                             {{"edges", areas},
                                              {"horizontal", std::to_string(right)},
                                              {"vertical", std::to_string(down)}});
                const size_t colors = picture.mode == kBitmapMode ? 1 : 3;
                const int background = picture.mode == kBitmapMode ? 0 : 255; // white
                for (size_t plane = 0; plane < colors; ++plane)
                    for (int row = 0; row < picture.height; ++row)
                        for (int column = 0; column < picture.width; ++column) {
                            const int fromRow = SourceOf(row - down, picture.height, areas);
                            const int fromColumn = SourceOf(column - right, picture.width, areas);
                            const int expected = fromRow < 0 || fromColumn < 0
                                                     ? background
                                                     : PixelAt(picture, plane, fromRow, fromColumn);
                            ASSERT_EQ(PixelAt(moved, plane, row, column), expected)
                                << areas << ' ' << right << ' ' << down << " at " << row << ' ' << column;
                        }
            }
}

TEST_F(Offset, TheTransparencyMovesAlongAndTheBackgroundIsOpaque) {
    const Picture row{kGrayMode, 1, 4, {{255, 155, 155, 255}, {0, 100, 200, 0}}};
    const FilterSettings settings{{"horizontal", "1"}};
    EXPECT_EQ(Filter(kOffset, row, settings).planes,
              (std::vector<Plane>{{255, 255, 155, 155}, {255, 0, 100, 200}}));
}

TEST_F(Offset, TheDialogMovesToo) {
    enum { kHorizontal = 101, kWrapAround = 105 };
    const Picture row{kGrayMode, 1, 4, {{1, 2, 3, 4}}};
    const Picture moved = FilterWithDialog(kOffset, row, [](HWND dialog) {
        EXPECT_TRUE(person::TypeInto(dialog, kHorizontal, "-1"));
        EXPECT_TRUE(person::Click(dialog, kWrapAround));
    });
    EXPECT_EQ(moved.planes[0], Plane({2, 3, 4, 1}));
}

TEST_F(Offset, TheSoftEdgeOfABitmapLeavesNoRing) {
    const Picture soft{kBitmapMode, 1, 4, {{0xF0}, {255, 200, 90, 0}}};
    EXPECT_EQ(Filter(kOffset, soft, {{"horizontal", "1"}, {"edges", "wrap"}}).planes[1],
              Plane({0, 255, 255, 0}));
}

#include "TOOLPROJ/pixelfx/Testing/FilterTest.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <set>

namespace {
enum {
    kAverage = 16030,
    kAddNoise = 16100,
    kMedian = 16110,
    kDustAndScratches = 16120,
    kDespeckle = 16130,
    kMaximum = 16510,
    kMinimum = 16520
};
class Noise : public FilterTest {};

// The values around a pixel, sorted; beyond the edges the nearest pixels go on.
std::vector<int> Around(const Picture& picture, int row, int column, int radius) {
    std::vector<int> values;
    for (int y = row - radius; y <= row + radius; ++y)
        for (int x = column - radius; x <= column + radius; ++x)
            values.push_back(picture.planes[0][size_t(std::clamp(y, 0, picture.height - 1) * picture.width +
                                                      std::clamp(x, 0, picture.width - 1))]);
    std::sort(values.begin(), values.end());
    return values;
}
} // namespace

TEST_F(Noise, RankFiltersTakeTheirStatisticOfTheSquare) {
    const struct {
        int32_t filter;
        int (*statistic)(const std::vector<int>& sorted);
    } cases[] = {
        {kMaximum, [](const std::vector<int>& sorted) { return sorted.back(); }},
        {kMinimum, [](const std::vector<int>& sorted) { return sorted.front(); }},
        {kMedian, [](const std::vector<int>& sorted) { return sorted[sorted.size() / 2]; }},
        {kAverage,
         [](const std::vector<int>& sorted) {
             return std::accumulate(sorted.begin(), sorted.end(), 0) / int(sorted.size());
         }},
    };
    const Picture noise = Picture::Noise(kGrayMode, 23, 37);
    for (const auto& each : cases)
        for (const int radius : {1, 4, 16}) {
            SCOPED_TRACE(testing::Message() << "filter " << each.filter << ", radius " << radius);
            const Plane found = Filter(each.filter, noise, {{"radius", std::to_string(radius)}}).planes[0];
            for (int row = 0; row < noise.height; ++row)
                for (int column = 0; column < noise.width; ++column)
                    ASSERT_EQ(found[size_t(row * noise.width + column)],
                              each.statistic(Around(noise, row, column, radius)))
                        << row << ", " << column;
        }
}

TEST_F(Noise, DustIsWhatDiffersFromItsSurroundings) {
    Picture dusty{kGrayMode, 9, 9, {Plane(81, 100)}};
    dusty.planes[0][40] = 180;
    dusty.planes[0][10] = 120;
    const Plane clean = Filter(kDustAndScratches, dusty, {{"threshold", "50"}}).planes[0];
    EXPECT_EQ(clean[40], 100);
    EXPECT_EQ(clean[10], 120);
}

TEST_F(Noise, DespeckleSparesEdges) {
    Picture point{kGrayMode, 5, 5, {Plane(25)}};
    point.planes[0][12] = 255;
    EXPECT_EQ(Filter(kDespeckle, point, {{"threshold", "64"}}).planes[0][12], 255);
    EXPECT_EQ(Filter(kDespeckle, point, {{"threshold", "220"}}).planes[0][12], 2 * 255 / 14);
}

TEST_F(Noise, AddedNoiseStaysInItsBoundsAndRepeats) {
    const auto gray = [](ImageMode mode, size_t planes) {
        return Picture{mode, 70, 300, std::vector<Plane>(planes, Plane(21000, 128))};
    };
    played = {{FourCC("amnt"), FourCC("long"), 20},
              {FourCC("gaus"), FourCC("long"), 0},
              {FourCC("mono"), FourCC("long"), 0},
              {FourCC("strt"), FourCC("long"), 4711}};
    const Picture uniform = Filter(kAddNoise, gray(kRgbMode, 3));
    const auto [lowest, highest] = std::minmax_element(uniform.planes[0].begin(), uniform.planes[0].end());
    EXPECT_EQ(*lowest, 128 - 20);
    EXPECT_EQ(*highest, 128 + 19);
    EXPECT_NE(uniform.planes[0], uniform.planes[1]);
    std::set<int> steps; // down a column, where the sequences of the rows meet
    for (size_t i = 300; i < 21000; i += 300)
        steps.insert((uniform.planes[0][i] - uniform.planes[0][i - 300] + 40) % 40);
    EXPECT_GT(steps.size(), 20u);

    played[1].value = played[2].value = 1;
    const Picture gaussian = Filter(kAddNoise, gray(kRgbMode, 3));
    EXPECT_EQ(gaussian.planes[0], gaussian.planes[2]) << "monochromatic";
    double squares = 0;
    for (const int value : gaussian.planes[0]) squares += (value - 128) * (value - 128);
    EXPECT_NEAR(std::sqrt(squares / 21000), 20, 1);

    const Picture lab = Filter(kAddNoise, gray(kLabMode, 3));
    EXPECT_NE(lab.planes[0], gray(kLabMode, 3).planes[0]);
    EXPECT_EQ(lab.planes[1], gray(kLabMode, 3).planes[1]);
}

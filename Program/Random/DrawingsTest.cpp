// Drawings by chance leave the program, come back, and have to look as they did.
//
//     ORVANE_SEEDS=1-200 build/test/bin/RandomTests --gtest_filter='*Drawing*'
#include "Program/Random/Testing/Drawings.h"
#include "Program/Random/Testing/Seeds.h"
#include "Program/Scenes/Testing/SceneTest.h"

#include <algorithm>
#include <cmath>
#include <tuple>

namespace {
struct RandomDrawings : SceneTest, testing::WithParamInterface<std::tuple<int, const char*>> {
    RandomDrawings()
        : SceneTest({"rasterio", "epsgate", "Gradient", "objectpanel", "typesheet", "pdfwriter", "Export",
                     "Import"}) {}
};

// How many squares of eight pixels have another colour. Smooth edges and letters that are placed a little
// otherwise make no difference there.
int CountDifferentSquares(const std::vector<uint32_t>& pixels, const std::vector<uint32_t>& others) {
    constexpr int kSide = 8, kMostDifference = 32;
    const auto mean = [](const std::vector<uint32_t>& from, int left, int top, int shift) {
        int sum = 0;
        for (int y = top; y < top + kSide; ++y)
            for (int x = left; x < left + kSide; ++x)
                sum += from[size_t(y * kDrawingSide + x)] >> shift & 255;
        return sum / (kSide * kSide);
    };
    int count = 0;
    for (int top = 0; top + kSide <= kDrawingSide; top += kSide)
        for (int left = 0; left + kSide <= kDrawingSide; left += kSide)
            count += std::ranges::any_of(std::initializer_list<int>{0, 8, 16}, [&](int shift) {
                return std::abs(mean(pixels, left, top, shift) - mean(others, left, top, shift)) >
                       kMostDifference;
            });
    return count;
}
} // namespace

TEST_P(RandomDrawings, ComeBackAsTheyWere) {
    constexpr int kMostDifferentSquares = 4;
    const auto [seed, format] = GetParam();
    Chance chance{uint32_t(seed)};
    const std::string scene = RandomDrawing(chance), file = std::string("drawing.") + format;
    Play(scene);
    const std::vector<uint32_t> page = ViewPixels();
    Play("save " + file + "\nopen " + file + "\nselect none");
    const std::vector<uint32_t> back = ViewPixels();
    ASSERT_EQ(page.size(), size_t(kDrawingSide * kDrawingSide));
    ASSERT_EQ(back.size(), page.size());
    EXPECT_LE(CountDifferentSquares(page, back), kMostDifferentSquares) << scene;
}

INSTANTIATE_TEST_SUITE_P(Seeds, RandomDrawings,
                         testing::Combine(SeedsTo(4), testing::Values("pdf", "eps", "ai", "wpg")),
                         [](const auto& drawing) {
                             return std::to_string(std::get<0>(drawing.param)) + std::get<1>(drawing.param);
                         });

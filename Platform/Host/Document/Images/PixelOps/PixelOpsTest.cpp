#include "Platform/Host/Document/Images/PixelOps/PixelOps.h"
#include "Platform/Host/BuildTables.h"
#include "Platform/Host/Ground/Tables.h"

#include <algorithm>
#include <cmath>
#include <gtest/gtest.h>
#include <numeric>
#include <random>

namespace {
class PixelOps : public testing::Test {
protected:
    PixelOps() {
        BuildTables();
        ops = hostGlobals->hostServices->imageOps;
    }
    const HostImageOps* ops;
};

struct Mode {
    const char* name;
    BlendRowsProc* HostImageOps::*blend;
    PaintRowsProc* HostImageOps::*paint;
    PaintRowsOpacityProc* HostImageOps::*opacity;
    PaintRowsTableProc* HostImageOps::*table;
    double (*expected)(double pixel, double paint); // 0 to 1
};

double Overlaid(double pixel, double paint) {
    return pixel < 0.5 ? 2 * pixel * paint : 1 - 2 * (1 - pixel) * (1 - paint);
}

#define OPERATIONS(Name)                                                                                     \
#Name, &HostImageOps::BlendRows##Name, &HostImageOps::PaintRows##Name,                                   \
        &HostImageOps::PaintRows##Name##Opacity, &HostImageOps::PaintRows##Name##Table
const Mode kModes[] = {
    {OPERATIONS(Normal), [](double, double paint) { return paint; }},
    {OPERATIONS(Multiply), [](double pixel, double paint) { return pixel * paint; }},
    {OPERATIONS(Screen), [](double pixel, double paint) { return 1 - (1 - pixel) * (1 - paint); }},
    {OPERATIONS(Overlay), Overlaid},
    {OPERATIONS(HardLight), [](double pixel, double paint) { return Overlaid(paint, pixel); }},
    {OPERATIONS(SoftLight),
     [](double pixel, double paint) { return (1 - 2 * paint) * pixel * pixel + 2 * paint * pixel; }},
    {OPERATIONS(Darken), [](double pixel, double paint) { return std::min(pixel, paint); }},
    {OPERATIONS(Lighten), [](double pixel, double paint) { return std::max(pixel, paint); }},
    {OPERATIONS(Difference), [](double pixel, double paint) { return std::abs(pixel - paint); }},
};
#undef OPERATIONS
} // namespace

TEST_F(PixelOps, BlendEveryPixelWithEveryPaintInEveryMode) {
    std::vector<uint8_t> pixels(256), paints(256), coverage(256), out(256);
    std::iota(pixels.begin(), pixels.end(), 0);
    for (const Mode& mode : kModes) {
        for (int paint = 0; paint < 256; ++paint) {
            for (const int weight : {0, 77, 255}) {
                std::fill(paints.begin(), paints.end(), uint8_t(paint));
                std::fill(coverage.begin(), coverage.end(), uint8_t(weight));
                (ops->*mode.blend)(1, 256, pixels.data(), 256, coverage.data(), 256, paints.data(), 256,
                                   out.data(), 256);
                for (int pixel = 0; pixel < 256; ++pixel) {
                    const double blended = mode.expected(pixel / 255.0, paint / 255.0) * 255;
                    const double expected = pixel + (blended - pixel) * weight / 255;
                    ASSERT_NEAR(out[size_t(pixel)], expected, weight == 0 ? 0 : 1.5)
                        << mode.name << " " << pixel << " with " << paint << " at " << weight;
                }
                // The other forms do the same, also in place.
                std::vector<uint8_t> same = pixels;
                (ops->*mode.paint)(1, 256, same.data(), 256, coverage.data(), 256, same.data(), 256,
                                   uint8_t(paint));
                ASSERT_EQ(same, out) << mode.name;
                same = pixels;
                (ops->*mode.opacity)(1, 256, same.data(), 256, same.data(), 256, uint8_t(weight),
                                     uint8_t(paint));
                ASSERT_EQ(same, out) << mode.name;
                same = pixels;
                (ops->*mode.table)(1, 256, same.data(), 256, pixels.data(), 256, same.data(), 256,
                                   paints.data(), uint8_t(weight));
                ASSERT_EQ(same, out) << mode.name;
            }
        }
    }
}

TEST_F(PixelOps, DissolveGoesOnWithoutASeam) {
    constexpr int kSide = 200;
    std::vector<uint8_t> pattern(128 * 128), zero(kSide * kSide), coverage(kSide * kSide),
        whole(kSide * kSide), parts(kSide * kSide);
    std::mt19937 random(5);
    for (uint8_t& threshold : pattern) threshold = uint8_t(random());
    for (size_t i = 0; i < coverage.size(); ++i) coverage[i] = uint8_t(i % kSide);
    const int32_t seed = -300;
    ops->PaintRowsDissolve(kSide, kSide, zero.data(), kSide, coverage.data(), kSide, whole.data(), kSide, 9,
                           seed, 50, 60, pattern.data());
    for (const int top : {0, 90}) {
        for (const int left : {0, 33}) {
            const int at = top * kSide + left, rows = top ? kSide - 90 : 90, columns = left ? kSide - 33 : 33;
            ops->PaintRowsDissolve(rows, columns, &zero[size_t(at)], kSide, &coverage[size_t(at)], kSide,
                                   &parts[size_t(at)], kSide, 9, seed, 50 + left, 60 + top, pattern.data());
        }
    }
    EXPECT_EQ(parts, whole);
    // As many as the mean coverage says.
    EXPECT_NEAR(std::count(whole.begin(), whole.end(), 9) * 256.0 / (kSide * kSide), 99.5, 2);
}

TEST_F(PixelOps, MatteAndUnmatteAsTransparentImagesNeed) {
    for (int mask = 0; mask < 256; ++mask) {
        for (int value = 0; value < 256; ++value) {
            const uint8_t v = uint8_t(value), m = uint8_t(mask);
            uint8_t matted, back;
            ops->MatteRows(1, 1, &v, 1, &m, 1, &matted, 1);
            ASSERT_EQ(matted, 255 - mask + mask * value / 255);
            ops->UnmatteRows(1, 1, &matted, 1, &m, 1, &back, 1);
            ASSERT_EQ(back, mask == 0 ? 0 : (matted + mask - 255) * 255 / mask);
        }
    }
    const uint8_t tooDark = 10, faint = 20;
    uint8_t back = 1;
    ops->UnmatteRows(1, 1, &tooDark, 1, &faint, 1, &back, 1);
    EXPECT_EQ(back, 0);
}

TEST_F(PixelOps, ConvolveRunsAndColumnsAlike) {
    int32_t weights[2048], n = 0;
    ops->MakeGaussianWeights(0, weights, &n);
    EXPECT_EQ(n, 1);
    EXPECT_EQ(weights[0], 65536);
    ops->MakeGaussianWeights(250, weights, &n);
    EXPECT_LE(n, 1217);
    EXPECT_EQ(weights[0] + 2 * std::accumulate(weights + 1, weights + n, 0), 65536);

    ops->MakeGaussianWeights(3.7, weights, &n);
    constexpr int kRows = 70, kColumns = 45;
    const int margin = n - 1, rowBytes = kColumns;
    std::vector<uint8_t> pixels(size_t((kRows + 2 * margin) * rowBytes));
    std::mt19937 random(1);
    for (uint8_t& pixel : pixels) pixel = random() % 3 ? uint8_t(random()) : 255;
    const uint8_t* first = &pixels[size_t(margin * rowBytes)];

    std::vector<uint8_t> columns(kRows * kColumns), runs(kRows * kColumns);
    ops->ConvolveColumns(kRows, kColumns, first, rowBytes, columns.data(), kColumns, weights, n);
    for (int x = 0; x < kColumns; ++x) {
        ops->ConvolveRun(kRows, first + x, rowBytes, &runs[size_t(x)], kColumns, weights, n);
        for (int y = 0; y < kRows; ++y) {
            int64_t sum = int64_t(weights[0]) * first[y * rowBytes + x];
            for (int i = 1; i < n; ++i)
                sum += int64_t(weights[i]) * (first[(y - i) * rowBytes + x] + first[(y + i) * rowBytes + x]);
            ASSERT_EQ(runs[size_t(y * kColumns + x)], (sum + 32768) >> 16);
        }
    }
    EXPECT_EQ(columns, runs);
}

TEST_F(PixelOps, BlurAndSharpenMoreDoFourTimesAsMuch) {
    // A light line of one pixel on grey.
    const uint8_t rows[3][5] = {
        {100, 100, 132, 100, 100}, {100, 100, 132, 100, 100}, {100, 100, 132, 100, 100}};
    const auto middle = [&](NeighbourProc* operation) {
        uint8_t out[3];
        operation(1, 3, &rows[1][1], out, 5, 3);
        return int(out[1]) - 132;
    };
    EXPECT_EQ(middle(ops->BlurBlock), -4);
    EXPECT_EQ(middle(ops->BlurMoreBlock), -16);
    EXPECT_EQ(middle(ops->SharpenBlock), 8);
    EXPECT_EQ(middle(ops->SharpenMoreBlock), 32);
    EXPECT_EQ(middle(ops->SharpenEdgesBlock), 8);
}

TEST_F(PixelOps, SubtractAndMark) {
    const uint8_t a[] = {10, 200, 128, 0}, b[] = {20, 10, 128, 255};
    uint8_t out[4];
    ops->SubtractRows(1, 4, a, 4, b, 4, out, 4, 1, 128);
    EXPECT_TRUE(std::ranges::equal(out, std::vector<uint8_t>{118, 255, 128, 0}));
    uint8_t marks[] = {0, 7, 0, 7};
    ops->MarkRowsDifferent(1, 4, a, 4, marks, 4, 10);
    EXPECT_TRUE(std::ranges::equal(marks, std::vector<uint8_t>{0, 255, 255, 255}));
}

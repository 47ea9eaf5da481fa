#include "TOOLPROJ/kits/raster/Tiles.h"
#include "Platform/Host/BuildTables.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"

#include <gtest/gtest.h>

#include <vector>

TEST(RasterTiles, TheMaskIsFoundUnderAnyPartOfTheImage) {
    BuildTables();
    const ChannelSuite& channels = *hostGlobals->hostServices->channels;
    constexpr int32_t kHeight = 300, kWidth = 400;
    const auto maskAt = [](int32_t row, int32_t column) { return uint8_t(row * 7 + column * 3); };
    std::vector<uint8_t> mask;
    for (int32_t row = 0; row < kHeight; ++row)
        for (int32_t column = 0; column < kWidth; ++column) mask.push_back(maskAt(row, column));
    ChannelRef channel;
    ASSERT_EQ(channels.NewChannel(kHeight, kWidth, 8, &channel), kNoError);
    const PixelRect all{0, 0, kHeight, kWidth};
    ASSERT_EQ(channels.WriteChannelRect(channel, &all, mask.data(), kWidth, 1), kNoError);

    // Black over white by the mask is its complement; the rectangle lies in twelve tiles.
    const ShortRect rect{100, 120, 270, 390};
    const int32_t rows = rect.bottom - rect.top, columns = rect.right - rect.left;
    for (const int32_t planes : {1, 3}) {
        const int32_t rowBytes = columns * planes;
        std::vector<uint8_t> pixels(size_t(rows * rowBytes));
        const auto pixelAt = [&](int32_t row, int32_t column) {
            return pixels.data() + (row - rect.top) * rowBytes + (column - rect.left) * planes;
        };
        int parts = 0;
        ForEachTilePart(rect, [&](const ShortRect& part) {
            ++parts;
            uint8_t* first = pixelAt(part.top, part.left);
            return MatteTileRect(channel, &part, planes, first, rowBytes, first, rowBytes);
        });
        EXPECT_EQ(parts, 3 * 4);
        for (int32_t row = rect.top; row < rect.bottom; ++row)
            for (int32_t column = rect.left; column < rect.right; ++column)
                ASSERT_EQ(pixelAt(row, column)[planes - 1], 255 - maskAt(row, column))
                    << row << ' ' << column;
    }

    uint8_t pixel = 7;
    const ShortRect one{200, 300, 201, 301};
    EXPECT_NE(MatteTileRect(ChannelRef{}, &one, 1, &pixel, 1, &pixel, 1), kNoError);
    EXPECT_EQ(pixel, 7);
    ResetHostState();
}

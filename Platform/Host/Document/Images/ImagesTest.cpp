#include "Platform/Host/Document/Images/Images.h"
#include "Core/API/ImageDocs.h"
#include "Core/API/PixelOps.h"
#include "Platform/Host/BuildTables.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Suites.h"
#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/Gdi/Surface.h"

#include <algorithm>
#include <array>
#include <gtest/gtest.h>
#include <random>

namespace {
class Images : public testing::Test {
protected:
    Images() {
        BuildTables();
        channels = hostGlobals->hostServices->channels;
        images = hostGlobals->hostServices->imageDocs;
    }
    ~Images() override { ResetHostState(); }

    ChannelRef Make(int32_t height, int32_t width, int32_t depth) {
        ChannelRef channel;
        EXPECT_EQ(channels->NewChannel(height, width, depth, &channel), kNoError);
        return channel;
    }

    const ChannelSuite* channels;
    const ImageDocSuite* images;
};

std::vector<uint8_t> RandomBytes(size_t count, unsigned seed) {
    std::mt19937 random(seed);
    std::vector<uint8_t> bytes(count);
    for (uint8_t& byte : bytes) byte = uint8_t(random());
    return bytes;
}
} // namespace

TEST_F(Images, ChannelsKeepWhatIsWrittenInAnyRectangleAndStep) {
    constexpr int kHeight = 300, kWidth = 270;
    const ChannelRef channel = Make(kHeight, kWidth, 8);
    std::vector<uint8_t> expected(kHeight * kWidth), all(kHeight * kWidth);
    std::mt19937 random(3);
    for (int step = 0; step < 60; ++step) {
        // Some rectangles reach outside; the steps go either way, as in files stored from the bottom.
        const int top = int(random() % 320) - 10, left = int(random() % 290) - 10;
        const int rows = int(random() % 200) + 1, columns = int(random() % 200) + 1;
        const int pixelStep = int(random() % 3) + 1, rowBytes = columns * pixelStep;
        const std::vector<uint8_t> data = RandomBytes(size_t(rows * rowBytes), unsigned(step));
        const PixelRect rect = {top, left, top + rows, left + columns};
        const bool upwards = step % 2;
        const uint8_t* first = data.data() + (upwards ? (rows - 1) * rowBytes : 0);
        ASSERT_EQ(
            channels->WriteChannelRect(channel, &rect, first, upwards ? -rowBytes : rowBytes, pixelStep),
            kNoError);
        for (int y = std::max(top, 0); y < std::min(top + rows, kHeight); ++y)
            for (int x = std::max(left, 0); x < std::min(left + columns, kWidth); ++x)
                expected[size_t(y * kWidth + x)] =
                    first[(y - top) * (upwards ? -rowBytes : rowBytes) + (x - left) * pixelStep];
        const PixelRect whole = {0, 0, kHeight, kWidth};
        channels->ReadChannelRect(channel, &whole, all.data(), kWidth, 1);
        ASSERT_EQ(all, expected) << step;
    }
}

TEST_F(Images, OneBitChannelsKeepBitsAtAnyPlace) {
    constexpr int kHeight = 40, kWidth = 150;
    const ChannelRef channel = Make(kHeight, kWidth, 1);
    std::vector<bool> expected(kHeight * kWidth);
    std::mt19937 random(4);
    for (int step = 0; step < 40; ++step) {
        const int top = int(random() % 40), left = int(random() % 150);
        const int rows = int(random() % 20) + 1, columns = int(random() % 60) + 1,
                  firstBit = int(random() % 8);
        const std::vector<uint8_t> data = RandomBytes(size_t(rows * 9), unsigned(step));
        const PixelRect rect = {top, left, top + rows, left + columns};
        ASSERT_EQ(channels->WriteChannelBits(channel, &rect, data.data(), 9, firstBit), kNoError);
        for (int y = top; y < std::min(top + rows, kHeight); ++y)
            for (int x = left; x < std::min(left + columns, kWidth); ++x) {
                const int bit = firstBit + x - left;
                expected[size_t(y * kWidth + x)] = data[size_t((y - top) * 9 + bit / 8)] >> (7 - bit % 8) & 1;
            }
        // What surrounds the pixels in the buffer stays.
        const PixelRect row = {top, 3, top + 1, kWidth};
        uint8_t read[21];
        std::fill_n(read, 21, uint8_t(0xA5));
        channels->ReadChannelBits(channel, &row, read, 21, 5);
        EXPECT_EQ(read[0] >> 3, 0xA5 >> 3);
        for (int x = 3; x < kWidth; ++x) {
            const int bit = x + 2;
            ASSERT_EQ(read[bit / 8] >> (7 - bit % 8) & 1, expected[size_t(top * kWidth + x)]);
        }
    }
}

TEST_F(Images, TilesTellWhetherTheirPixelsDiffer) {
    const ChannelRef channel = Make(200, 300, 8);
    EXPECT_EQ(channels->CountChannelTiles(channel), 6);
    EXPECT_EQ(channels->FindChannelTile(channel, 130, 10), 4);
    EXPECT_EQ(channels->GetChannelTileValue(channel, 6), kTileUnset);
    PixelRect bounds;
    channels->GetChannelTileOrigin(channel, 6, &bounds);
    EXPECT_EQ(bounds.top, 128);
    EXPECT_EQ(bounds.left, 256);
    EXPECT_EQ(bounds.right, 300);

    TileLock lock;
    ASSERT_EQ(channels->LockChannelTile(channel, 6, kTileRead, &lock), kNoError);
    EXPECT_EQ(lock.rowBytes, 44);
    EXPECT_EQ(lock.data[71 * 44 + 43], 0);
    channels->UnlockChannelTile(channel, 6);
    EXPECT_EQ(channels->GetChannelTileValue(channel, 6), kTileUnset);

    channels->FillChannel(channel, 9);
    EXPECT_EQ(channels->GetChannelTileValue(channel, 1), 9);
    ASSERT_EQ(channels->LockChannelTile(channel, 6, kTileReadWrite, &lock), kNoError);
    EXPECT_EQ(lock.data[0], 9);
    lock.data[1] = 10;
    channels->UnlockChannelTile(channel, 6);
    EXPECT_EQ(channels->GetChannelTileValue(channel, 6), kTileMixed);
    EXPECT_EQ(FindChannel(channel)->PixelAt(128, 257), 10);

    EXPECT_NE(channels->LockChannelTile(channel, 7, kTileRead, &lock), kNoError);
    EXPECT_NE(channels->LockChannelTile({99}, 1, kTileRead, &lock), kNoError);
}

TEST_F(Images, CopiesShareTilesUntilOneChanges) {
    ImageRef image, copy;
    ASSERT_EQ(images->NewImageDoc(kRgbMode, 150, 150, true, &image), kNoError);
    EXPECT_EQ(images->GetImageDocChannelCount(image), 4);
    images->SetImageDocName(image, "rose");
    const ChannelRef red = images->GetImageDocChannel(image, 0);
    const std::vector<uint8_t> pixels = RandomBytes(150 * 150, 1);
    const PixelRect whole = {0, 0, 150, 150}, pixel = {1, 1, 2, 2};
    channels->WriteChannelRect(red, &whole, pixels.data(), 150, 1);
    ASSERT_EQ(images->DuplicateImageDoc(image, &copy), kNoError);
    const ChannelRef copiedRed = images->GetImageDocChannel(copy, 0);
    EXPECT_TRUE(FindChannel(red)->SharesTile(*FindChannel(copiedRed), 1));

    channels->FillChannelRect(red, &pixel, uint8_t(pixels[151] + 1));
    EXPECT_EQ(FindChannel(copiedRed)->PixelAt(1, 1), pixels[151]);
    EXPECT_EQ(FindChannel(red)->PixelAt(1, 2), pixels[152]);
    EXPECT_TRUE(FindChannel(red)->SharesTile(*FindChannel(copiedRed), 2));

    images->DisposeImageDoc(image);
    char name[256];
    EXPECT_TRUE(images->GetImageDocName(copy, name));
    EXPECT_STREQ(name, "rose");
    EXPECT_EQ(FindChannel(copiedRed)->PixelAt(1, 1), pixels[151]);
    images->DisposeImageDoc(copy);
}

TEST_F(Images, WhoHoldsATileWritesOnlyIntoItsChannel) {
    const ChannelRef channel = Make(200, 200, 8), other = Make(200, 200, 8);
    TileLock lock, otherLock;
    channels->LockChannelTile(channel, 1, kTileReadWrite, &lock);
    channels->LockChannelTile(other, 2, kTileReadWrite, &otherLock);
    lock.data[0] = 1;
    const Channel copy = *FindChannel(channel);
    const PixelRect first = {0, 0, 128, 128}, second = {0, 128, 128, 200};
    channels->CopyChannelArea(channel, &first, other, &first);
    lock.data[0] = 2;
    EXPECT_EQ(copy.PixelAt(0, 0), 1);
    EXPECT_EQ(FindChannel(other)->PixelAt(0, 0), 1);

    channels->FillChannelRect(channel, std::array{PixelRect{0, 128, 1, 129}}.data(), 3);
    channels->CopyChannelArea(channel, &second, other, &second);
    EXPECT_EQ(otherLock.data[0], 3);
    const std::vector<uint8_t> even(128 * 128, 7);
    channels->WriteChannelRect(channel, &first, even.data(), 128, 1);
    lock.data[1] = 8;
    channels->UnlockChannelTile(channel, 1);
    channels->UnlockChannelTile(other, 2);
    EXPECT_EQ(FindChannel(channel)->PixelAt(0, 0), 7);
    EXPECT_EQ(FindChannel(channel)->PixelAt(0, 1), 8);
}

TEST_F(Images, AreasAreCopiedToAnyPlace) {
    constexpr int kSide = 300;
    const std::vector<uint8_t> pixels = RandomBytes(kSide * kSide, 5);
    const PixelRect whole = {0, 0, kSide, kSide};
    // Tile upon tile, across the tiles, and beyond the edges.
    for (const auto& [down, right] : {std::pair{0, 0}, {128, -128}, {7, -30}, {-290, 299}}) {
        const ChannelRef channel = Make(kSide, kSide, 8);
        channels->WriteChannelRect(channel, &whole, pixels.data(), kSide, 1);
        const PixelRect place = {down, right, down + kSide, right + kSide};
        ASSERT_EQ(channels->CopyChannelArea(channel, &whole, channel, &place), kNoError);
        std::vector<uint8_t> moved(pixels.size()), expected = pixels;
        channels->ReadChannelRect(channel, &whole, moved.data(), kSide, 1);
        for (int y = std::max(down, 0); y < std::min(down, 0) + kSide; ++y)
            for (int x = std::max(right, 0); x < std::min(right, 0) + kSide; ++x)
                expected[size_t(y * kSide + x)] = pixels[size_t((y - down) * kSide + x - right)];
        EXPECT_EQ(moved, expected) << down << " " << right;
    }
    const ChannelRef plain = Make(kSide, kSide, 8), copy = Make(kSide, kSide, 8),
                     bits = Make(kSide, kSide, 1);
    channels->FillChannel(plain, 9);
    channels->CopyChannelArea(plain, &whole, copy, &whole);
    EXPECT_EQ(channels->GetChannelTileValue(copy, 9), 9) << "it takes no memory";
    EXPECT_EQ(channels->CopyChannelArea(plain, &whole, bits, &whole), kBadParameter);
}

TEST_F(Images, ScaledReadingTakesMeansAndGoesOnAtTheEdges) {
    const ChannelRef channel = Make(4, 4, 8);
    const uint8_t pixels[] = {0, 10, 20, 30, 40, 50, 60, 70, 80, 90, 100, 110, 120, 130, 140, 150};
    const PixelRect whole = {0, 0, 4, 4}, half = {0, 0, 2, 2}, around = {-1, -1, 5, 5};
    channels->WriteChannelRect(channel, &whole, pixels, 4, 1);
    uint8_t out[36];
    ASSERT_EQ(channels->ReadChannelRectScaled(channel, &half, out, 2, 1, 2 * kFixedOne), kNoError);
    EXPECT_EQ(out[0], 25);
    EXPECT_EQ(out[3], 125);
    ASSERT_EQ(channels->ReadChannelRectScaled(channel, &around, out, 6, 1, kFixedOne), kNoError);
    EXPECT_EQ(out[0], 0);
    EXPECT_EQ(out[7], 0);
    EXPECT_EQ(out[14], 50);
    EXPECT_EQ(out[35], 150);
}

TEST_F(Images, ColorsPassBetweenTheModes) {
    struct Case {
        ImageMode mode;
        uint8_t pixel[4];
        uint8_t rgb[3];
    };
    const Case cases[] = {
        {kBitmapMode, {0x80}, {0, 0, 0}},
        {kGrayMode, {77}, {77, 77, 77}},
        {kIndexedMode, {2}, {30, 31, 32}},
        {kRgbMode, {1, 2, 3}, {1, 2, 3}},
        {kCmykMode, {255, 255, 255, 255}, {255, 255, 255}},
        {kCmykMode, {0, 255, 255, 255}, {0, 255, 255}}, // cyan ink takes the red away
        {kCmykMode, {255, 255, 255, 0}, {0, 0, 0}},
        {kHslMode, {0, 255, 128}, {255, 1, 1}},
        {kHsbMode, {85, 255, 255}, {2, 255, 0}},
        {kLabMode, {255, 128, 128}, {255, 255, 255}},
        {kLabMode, {137, 128, 128}, {128, 128, 128}},
        {kLabMode, {136, 208, 195}, {255, 1, 1}},
    };
    uint8_t palette[768] = {};
    palette[2] = 30, palette[258] = 31, palette[514] = 32;
    for (const Case& test : cases) {
        uint8_t rgb[3], source[4];
        std::copy_n(test.pixel, 4, source);
        const PSPixelMap from = {1, {0, 0, 1, 1}, test.mode, 4, 4, 1, source},
                         to = {1, {0, 0, 1, 1}, kRgbMode, 3, 3, 1, rgb};
        ASSERT_EQ(ConvertPixelMap(&from, &to, palette), kNoError);
        for (int i = 0; i < 3; ++i) EXPECT_NEAR(rgb[i], test.rgb[i], 2) << test.mode << " " << i;
    }
    // Lab holds every RGB colour closely.
    for (int i = 0; i < 4096; ++i) {
        const uint8_t rgb[3] = {uint8_t((i & 15) * 17), uint8_t((i >> 4 & 15) * 17), uint8_t((i >> 8) * 17)};
        uint8_t lab[3], back[3];
        hostGlobals->hostServices->imageModes->ConvertRgbToLabRows(1, 1, rgb, 3, 3, 1, lab, 3, 3, 1);
        hostGlobals->hostServices->imageModes->ConvertLabToRgbRows(1, 1, lab, 3, 3, 1, back, 3, 3, 1);
        for (int k = 0; k < 3; ++k)
            ASSERT_NEAR(back[k], rgb[k], 20) << int(rgb[0]) << " " << int(rgb[1]) << " " << int(rgb[2]);
    }
    const uint8_t colors[2][3] = {{0, 0, 255}, {150, 120, 100}};
    uint8_t marks[2];
    hostGlobals->hostServices->imageModes->MarkOutOfGamutRgbRows(1, 2, colors[0], 6, 3, 1, marks, 2);
    EXPECT_EQ(marks[0], 255);
    EXPECT_EQ(marks[1], 0);
}

TEST_F(Images, ColorsLaidOverWhiteStayWhenThatIsDoneAgainAndAgain) {
    for (int opacity = 0; opacity < 256; ++opacity)
        for (int color = 0; color < 256; ++color) {
            const auto cover = uint8_t(opacity);
            uint8_t first = uint8_t(color), back;
            LayOverWhite(&first, &cover, 1);
            EXPECT_NEAR(first, 255 - opacity + opacity * color / 255.0, 1);
            hostGlobals->hostServices->imageOps->UnmatteRows(1, 1, &first, 1, &cover, 1, &back, 1);
            ASSERT_NEAR(back, color, opacity > 127 ? 1 : 255);
            LayOverWhite(&back, &cover, 1);
            ASSERT_EQ(back, first) << opacity << " " << color;
        }
}

TEST_F(Images, PixelMapsAreDrawnWhereTheyBelong) {
    uint8_t pixels[2 * 3 * 3] = {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 20, 30, 40, 50, 60, 70, 80, 90};
    const PSPixelMap map = {1, {5, 5, 7, 8}, kRgbMode, 9, 3, 1, pixels};
    const auto surface = std::make_shared<Surface>(10, 10);
    const HDC context = NewSurfaceDC(surface);
    const PixelRect part = {4, 6, 7, 20};
    ASSERT_EQ(DisplayPixels(&map, &part, 1, 3, context), kNoError);
    EXPECT_EQ(surface->Pixel(3, 1), RGB(255, 255, 255));
    EXPECT_EQ(surface->Pixel(3, 2), RGB(4, 5, 6));
    EXPECT_EQ(surface->Pixel(4, 3), RGB(70, 80, 90));
    EXPECT_EQ(surface->Pixel(5, 3), RGB(255, 255, 255));
    DeleteDC(context);
}

TEST_F(Images, PolygonsFillWhatIsInside) {
    const void* suite = nullptr;
    ASSERT_EQ(GetBasicSuite()->AcquireSuite("KTR Image Map Polygon Render", 1, &suite), kNoError);
    const auto& polygons = *static_cast<const PolygonRenderSuite*>(suite);
    uint8_t pixels[8 * 8] = {};
    const PixelRect area = {2, 2, 10, 10};
    const PolygonTarget target = {pixels, 8, 1};
    // A square that reaches beyond the area.
    const POINT square[] = {{-5, 4}, {6, 4}, {6, 30}, {-5, 30}};
    polygons.RenderPolygon(&area, 4, square, 9, &target);
    EXPECT_EQ(pixels[1 * 8], 0);
    EXPECT_EQ(pixels[2 * 8], 9);
    EXPECT_EQ(pixels[7 * 8 + 3], 9);
    EXPECT_EQ(pixels[7 * 8 + 4], 0);

    // Half a pixel and a quarter; a triangle covers half of its square.
    std::fill_n(pixels, 64, uint8_t(0));
    const POINT small[] = {{56, 72}, {96, 72}, {96, 96}, {56, 96}};
    polygons.RenderPolygonSubpixel(&area, 4, small, 200, &target);
    EXPECT_EQ(pixels[2 * 8 + 1], 50);
    EXPECT_EQ(pixels[2 * 8 + 2], 100);
    EXPECT_EQ(pixels[3 * 8 + 1], 100);
    EXPECT_EQ(pixels[3 * 8 + 3], 200);
    std::fill_n(pixels, 64, uint8_t(0));
    const POINT triangle[] = {{32, 32}, {160, 32}, {32, 160}};
    polygons.RenderPolygonSubpixel(&area, 3, triangle, 255, &target);
    int sum = 0;
    for (const uint8_t pixel : pixels) sum += pixel;
    EXPECT_NEAR(sum, 255 * 32, 20);
}

TEST_F(Images, ColorTablesBecomePixels) {
    ImageRef image;
    ASSERT_EQ(images->NewImageDoc(kGrayMode, 2, 2, false, &image), kNoError);
    const uint8_t levels[] = {7, 8, 9, 7};
    FindChannel(image->channels[0].channel)->Write({0, 0, 2, 2}, levels, 2, 1);
    EXPECT_NE(host->ConvertImageTable(image), kNoError);
    image->colorTable = AllocateBlock(sizeof(ImageColorTable), kMovableZeroed);
    image->colorTable->transparentEntry = 9;
    image->colorTable->colors[256 + 8] = 200;
    ASSERT_EQ(host->ConvertImageTable(image), kNoError);
    EXPECT_EQ(image->mode, kRgbMode);
    EXPECT_EQ(FindChannel(image->channels[1].channel)->PixelAt(0, 1), 200);
    EXPECT_EQ(MaskChannelOf(image)->PixelAt(0, 1), 255);
    EXPECT_EQ(MaskChannelOf(image)->PixelAt(1, 0), 0);
    images->DisposeImageDoc(image);
}

#include "Platform/Host/Objects/Testing/OpenDocument.h"
#include "Platform/Windows/Gdi.h"

namespace {
class Offscreens : public OpenDocument {
protected:
    // A black square in the middle of a frame of 10 x 12 points that begins at (100, 200).
    static void DrawSquare(OffscreenRef offscreen) {
        const ObjectRef square = InsertShape(kObjKindRect, Rect(103, 204, 107, 208));
        ColorSpec black{};
        black.model = kModelRGB;
        host->SetObjectFill(square, kFillColor, &black, sizeof black, "");
        ASSERT_TRUE(host->LockOffscreen(offscreen));
        host->DrawObject(square);
        host->UnlockOffscreen(offscreen);
    }
};
} // namespace

TEST_F(Offscreens, TakeWhatTheViewDraws) {
    OffscreenRef offscreen;
    const FixedRect frame = Rect(100, 200, 110, 212);
    ASSERT_EQ(host->NewOffscreen(&frame, 24, &offscreen), kNoError);
    PSPixelMap map;
    host->GetOffscreenPixelMap(offscreen, &map);
    ASSERT_EQ(map.bounds.right, 12);
    for (int32_t row = 0; row < 10; ++row) memset(map.baseAddr - 2 + row * map.rowBytes, 200, 36);
    DrawSquare(offscreen);
    EXPECT_EQ(map.baseAddr[5 * map.rowBytes + 6 * 3], 0);
    EXPECT_EQ(map.baseAddr[5 * map.rowBytes + 1 * 3], 200);
    EXPECT_EQ(map.baseAddr[1 * map.rowBytes + 6 * 3], 200);
    host->DisposeOffscreen(offscreen);
    EXPECT_FALSE(host->LockOffscreen(offscreen));
}

TEST_F(Offscreens, DrawIntoPixelsOfTheCallers) {
    uint8_t gray[10 * 12];
    std::fill_n(gray, sizeof gray, uint8_t(99));
    const PSPixelMap map = {1, {0, 0, 10, 12}, kGrayMode, 12, 1, 1, gray};
    OffscreenRef offscreen;
    ASSERT_EQ(host->NewOffscreenForPixels(&map, &offscreen), kNoError);
    const RECT part = {2, 3, 4, 5};
    FillRect(host->GetOffscreenContext(offscreen), &part, HBRUSH(GetStockObject(WHITE_BRUSH)));
    ASSERT_TRUE(host->LockOffscreen(offscreen));
    host->UnlockOffscreen(offscreen);
    EXPECT_EQ(gray[3 * 12 + 2], 255);
    EXPECT_EQ(gray[3 * 12 + 4], 99);
}

#include "Platform/Windows/User/Icons.h"
#include "Platform/Windows/User/Testing/TestWindow.h"

static constexpr COLORREF kWhite = RGB(255, 255, 255), kRed = RGB(255, 0, 0), kFace = RGB(0xD4, 0xD0, 0xC8);

namespace {
// A bitmap to draw on, white at first.
class Canvas {
public:
    Canvas(int width, int height)
        : dc(CreateCompatibleDC({})), bitmap(CreateBitmap(width, height, 1, 32, nullptr)) {
        old = SelectObject(dc, bitmap);
        const RECT all{0, 0, width, height};
        FillRect(dc, &all, HBRUSH(GetStockObject(WHITE_BRUSH)));
    }
    ~Canvas() {
        SelectObject(dc, old);
        DeleteObject(bitmap);
        DeleteDC(dc);
    }
    Canvas(const Canvas&) = delete;
    operator HDC() const { return dc; }

private:
    HDC dc;
    HBITMAP bitmap;
    HGDIOBJ old;
};
} // namespace

TEST(Images, BitmapsFromResources) {
    const HBITMAP plain = LoadBitmapA(TestModule(), MAKEINTRESOURCEA(60));
    BITMAP size{};
    GetObjectA(plain, sizeof size, &size);
    EXPECT_EQ(size.bmWidth, 64);
    EXPECT_EQ(size.bmHeight, 16);
    const HBITMAP mapped = CreateMappedBitmap(TestModule(), 60, 0, nullptr, 0);
    const Canvas canvas(64, 16);
    for (const auto& [bitmap, corner] : {std::pair(plain, RGB(0xC0, 0xC0, 0xC0)), std::pair(mapped, kFace)}) {
        const HDC source = CreateCompatibleDC({});
        const HGDIOBJ old = SelectObject(source, bitmap);
        EXPECT_EQ(GetPixel(source, 0, 0), corner);
        EXPECT_EQ(GetPixel(source, 50, 2), kRed);
        SelectObject(source, old);
        DeleteDC(source);
        DeleteObject(bitmap);
    }
    EXPECT_FALSE(LoadBitmapA(TestModule(), MAKEINTRESOURCEA(61)));
}

TEST(Images, CursorsOfOwnMasks) {
    // Two columns of 16 pixels each: left black, and right inverting what is there.
    const uint16_t andMask[2] = {0xFF00, 0xFF00}, xorMask[2] = {0xFF00, 0x0000};
    const HCURSOR cursor = CreateCursor({}, 3, 1, 16, 2, andMask, xorMask);
    const Canvas canvas(16, 2);
    DrawIcon(canvas, 0, 0, cursor);
    EXPECT_EQ(GetPixel(canvas, 0, 0), 0u);
    EXPECT_EQ(GetPixel(canvas, 8, 0), 0u) << "inverted";
    EXPECT_EQ(GetPixel(canvas, 8, 1), kWhite) << "left as it is";
    EXPECT_EQ(user::FindIcon(cursor)->hotSpot.x, 3);
    const HCURSOR before = SetCursor(cursor);
    EXPECT_EQ(SetCursor(before), cursor);
    EXPECT_TRUE(DestroyCursor(cursor));
    EXPECT_FALSE(DestroyCursor(cursor));
}

TEST(Images, CursorsAndIconsFromResources) {
    const HCURSOR cursor = LoadCursorA(TestModule(), MAKEINTRESOURCEA(61));
    ASSERT_TRUE(cursor);
    EXPECT_EQ(LoadCursorA(TestModule(), MAKEINTRESOURCEA(61)), cursor);
    EXPECT_EQ(user::FindIcon(cursor)->hotSpot.x, 5);
    EXPECT_EQ(user::FindIcon(cursor)->hotSpot.y, 6);
    const Canvas canvas(32, 32);
    DrawIcon(canvas, 0, 0, cursor);
    EXPECT_EQ(GetPixel(canvas, 5, 6), 0u);
    EXPECT_EQ(GetPixel(canvas, 20, 20), kWhite) << "transparent";
    EXPECT_FALSE(LoadCursorA(TestModule(), MAKEINTRESOURCEA(62)));
    EXPECT_TRUE(LoadCursorA({}, IDC_WAIT));
    EXPECT_TRUE(LoadIconA({}, IDI_QUESTION));
}

TEST(Images, ImageLists) {
    const HIMAGELIST list = ImageList_LoadImageA(TestModule(), MAKEINTRESOURCEA(60), 16, 0,
                                                 RGB(0xC0, 0xC0, 0xC0), IMAGE_BITMAP, 0);
    const Canvas canvas(20, 20);
    EXPECT_TRUE(ImageList_Draw(list, 3, canvas, 2, 2, ILD_NORMAL));
    EXPECT_EQ(GetPixel(canvas, 4, 4), kRed);
    EXPECT_EQ(GetPixel(canvas, 2, 2), kWhite);
    EXPECT_FALSE(ImageList_Draw(list, 4, canvas, 0, 0, ILD_NORMAL));

    // Without a mask all of a picture is drawn.
    const HBITMAP bitmap = LoadBitmapA(TestModule(), MAKEINTRESOURCEA(60));
    EXPECT_EQ(ImageList_Add(list, bitmap, {}), 4);
    ImageList_Draw(list, 4, canvas, 0, 0, ILD_NORMAL);
    EXPECT_EQ(GetPixel(canvas, 0, 0), RGB(0xC0, 0xC0, 0xC0));
    DeleteObject(bitmap);
    EXPECT_TRUE(ImageList_Destroy(list));
    EXPECT_FALSE(ImageList_Destroy(list));
}

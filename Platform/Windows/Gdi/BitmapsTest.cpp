#include "Platform/Windows/Gdi/Testing/Canvas.h"
#include <algorithm>
#include <cstring>
#include <gtest/gtest.h>
#include <vector>

namespace {

// A context with a bitmap of its own.
class MemoryCanvas {
public:
    explicit MemoryCanvas(HBITMAP bitmap)
        : dc(CreateCompatibleDC({})), bitmap(bitmap), old(SelectObject(dc, bitmap)) {}
    ~MemoryCanvas() {
        SelectObject(dc, old);
        DeleteObject(bitmap);
        DeleteDC(dc);
    }
    MemoryCanvas(const MemoryCanvas&) = delete;

    const HDC dc;
    const HBITMAP bitmap;

private:
    const HGDIOBJ old;
};

struct Dib {
    BITMAPINFOHEADER header;
    RGBQUAD colors[256];

    Dib(int width, int height, int depth)
        : header{sizeof header, width, height, 1, WORD(depth), BI_RGB, 0, 0, 0, 0, 0}, colors{} {}
    const BITMAPINFO* Info() const { return reinterpret_cast<const BITMAPINFO*>(this); }
    BITMAPINFO* Info() { return reinterpret_cast<BITMAPINFO*>(this); }
};

TEST(Bitmaps, OperationsCombineByTheirFormulas) {
    const struct {
        DWORD code;
        uint32_t (*formula)(uint32_t p, uint32_t s, uint32_t d);
    } cases[] = {
        {SRCCOPY, [](uint32_t, uint32_t s, uint32_t) { return s; }},
        {SRCPAINT, [](uint32_t, uint32_t s, uint32_t d) { return s | d; }},
        {SRCAND, [](uint32_t, uint32_t s, uint32_t d) { return s & d; }},
        {SRCINVERT, [](uint32_t, uint32_t s, uint32_t d) { return s ^ d; }},
        {SRCERASE, [](uint32_t, uint32_t s, uint32_t d) { return s & ~d; }},
        {NOTSRCCOPY, [](uint32_t, uint32_t s, uint32_t) { return ~s; }},
        {NOTSRCERASE, [](uint32_t, uint32_t s, uint32_t d) { return ~(s | d); }},
        {MERGECOPY, [](uint32_t p, uint32_t s, uint32_t) { return p & s; }},
        {MERGEPAINT, [](uint32_t, uint32_t s, uint32_t d) { return ~s | d; }},
        {PATCOPY, [](uint32_t p, uint32_t, uint32_t) { return p; }},
        {PATPAINT, [](uint32_t p, uint32_t s, uint32_t d) { return p | ~s | d; }},
        {PATINVERT, [](uint32_t p, uint32_t, uint32_t d) { return p ^ d; }},
        {DSTINVERT, [](uint32_t, uint32_t, uint32_t d) { return ~d; }},
        {BLACKNESS, [](uint32_t, uint32_t, uint32_t) { return 0u; }},
        {WHITENESS, [](uint32_t, uint32_t, uint32_t) { return ~0u; }},
        {0xE20746, [](uint32_t p, uint32_t s, uint32_t d) { return (s & (p ^ d)) ^ d; }},
    };
    Canvas source(1, 1), target(1, 1);
    const uint32_t pattern = 0x3355AA;
    target.Use(CreateSolidBrush(RGB(0x33, 0x55, 0xAA)));
    for (const auto& test : cases) {
        source.surface->Row(0)[0] = 0x0F12C4;
        target.surface->Row(0)[0] = 0x5A71E8;
        EXPECT_TRUE(BitBlt(target.dc, 0, 0, 1, 1, source.dc, 0, 0, test.code));
        EXPECT_EQ(target.surface->Row(0)[0] & 0xFFFFFF, test.formula(pattern, 0x0F12C4, 0x5A71E8) & 0xFFFFFF)
            << std::hex << test.code;
    }
}

// As a sprite is drawn: its mask is black where the picture goes, and the picture black beside it.
TEST(Bitmaps, WhatAnOperationLeavesAsItIsStaysClear) {
    Canvas mask(2, 1), sprite(2, 1), target(2, 1);
    SetPixel(mask.dc, 1, 0, 0);
    SetPixel(sprite.dc, 0, 0, 0);
    SetPixel(sprite.dc, 1, 0, RGB(10, 20, 30));
    std::fill_n(target.surface->Row(0), 2, Surface::kClear);
    BitBlt(target.dc, 0, 0, 2, 1, mask.dc, 0, 0, SRCAND);
    BitBlt(target.dc, 0, 0, 2, 1, sprite.dc, 0, 0, SRCPAINT);
    EXPECT_EQ(target.surface->Row(0)[0], Surface::kClear);
    EXPECT_EQ(target.surface->Row(0)[1], 0xFF0A141Eu);
    for (int i = 0; i < 2; i++) BitBlt(target.dc, 0, 0, 2, 1, target.dc, 0, 0, DSTINVERT);
    EXPECT_EQ(target.surface->Row(0)[0], Surface::kClear) << "inverted twice";
    EXPECT_EQ(target.surface->Row(0)[1], 0xFF0A141Eu);
}

TEST(Bitmaps, MonochromeOnesTakeTheColoursOfWhereTheyGo) {
    const BYTE rows[] = {0b10100000, 0, 0b01000000, 0};
    const MemoryCanvas mask(CreateBitmap(3, 2, 1, 1, rows));
    Canvas canvas(3, 2);
    SetTextColor(canvas.dc, RGB(255, 0, 0));
    SetBkColor(canvas.dc, RGB(0, 0, 255));
    BitBlt(canvas.dc, 0, 0, 3, 2, mask.dc, 0, 0, SRCCOPY);
    EXPECT_EQ(canvas.Text(), "\nbrb\nrbr\n");

    // And back: the background colour of the source becomes 1, every other 0.
    SetPixel(canvas.dc, 1, 0, RGB(9, 9, 9));
    BitBlt(mask.dc, 0, 0, 3, 2, canvas.dc, 0, 0, NOTSRCCOPY);
    for (int x = 0; x < 3; x++) {
        EXPECT_EQ(GetPixel(mask.dc, x, 0) != 0, x == 1);
        EXPECT_EQ(GetPixel(mask.dc, x, 1) != 0, x != 1);
    }
}

TEST(Bitmaps, StretchingShrinksAndMirrors) {
    Canvas source(4, 1), target(8, 1);
    const auto fill = [&](std::initializer_list<COLORREF> colors) {
        int x = 0;
        for (COLORREF color : colors) SetPixel(source.dc, x++, 0, color);
    };
    const COLORREF black = 0, white = RGB(255, 255, 255), red = RGB(255, 0, 0), green = RGB(0, 255, 0);
    fill({black, red, green, white});
    StretchBlt(target.dc, 0, 0, 8, 1, source.dc, 0, 0, 4, 1, SRCCOPY);
    EXPECT_EQ(target.Text(), "\n##rrgg..\n");
    StretchBlt(target.dc, 7, 0, -4, 1, source.dc, 0, 0, 4, 1, SRCCOPY);
    EXPECT_EQ(target.Text(), "\n##r.gr#.\n");
    BitBlt(target.dc, 2, 0, 6, 1, target.dc, 0, 0, SRCCOPY);
    EXPECT_EQ(target.Text(), "\n####r.gr\n") << "overlapping parts";

    const struct {
        int mode;
        COLORREF first, second;
    } cases[] = {{BLACKONWHITE, black, green},
                 {WHITEONBLACK, red, white},
                 {HALFTONE, RGB(128, 0, 0), RGB(128, 255, 128)}};
    for (const auto& test : cases) {
        SetStretchBltMode(target.dc, test.mode);
        StretchBlt(target.dc, 0, 0, 2, 1, source.dc, 0, 0, 4, 1, SRCCOPY);
        EXPECT_EQ(GetPixel(target.dc, 0, 0), test.first) << "mode " << test.mode;
        EXPECT_EQ(GetPixel(target.dc, 1, 0), test.second) << "mode " << test.mode;
    }
}

TEST(Bitmaps, PicturesStandOnTheirLowestRow) {
    // Rows of red, green and blue, counted from the bits' first.
    const uint32_t bits[] = {0xFF0000, 0x00FF00, 0x0000FF};
    const Dib upwards(1, 3, 32), downwards(1, -3, 32);
    const struct {
        const char* name;
        void (*draw)(HDC dc, const void* bits, const BITMAPINFO* info);
        const char *upwards, *downwards;
    } cases[] = {
        {"whole",
         [](HDC dc, const void* bits, const BITMAPINFO* info) {
             EXPECT_EQ(StretchDIBits(dc, 0, 0, 1, 3, 0, 0, 1, 3, bits, info, DIB_RGB_COLORS, SRCCOPY), 3);
         },
         "\nb\ng\nr\n.\n", "\nr\ng\nb\n.\n"},
        {"a part, from the same corner as the rows",
         [](HDC dc, const void* bits, const BITMAPINFO* info) {
             StretchDIBits(dc, 0, 0, 1, 2, 0, 0, 1, 2, bits, info, DIB_RGB_COLORS, SRCCOPY);
         },
         "\ng\nr\n.\n.\n", "\nr\ng\n.\n.\n"},
        {"given in bands",
         [](HDC dc, const void* bits, const BITMAPINFO* info) {
             EXPECT_EQ(SetDIBitsToDevice(dc, 0, 1, 1, 3, 0, 0, 1, 5, static_cast<const uint32_t*>(bits) + 1,
                                         info, DIB_RGB_COLORS),
                       2);
         },
         "\n.\nb\ng\n.\n", "\n.\n.\ng\nb\n"},
    };
    for (const auto& test : cases) {
        Canvas first(1, 4), second(1, 4);
        test.draw(first.dc, bits, upwards.Info());
        test.draw(second.dc, bits, downwards.Info());
        EXPECT_EQ(first.Text(), test.upwards) << test.name;
        EXPECT_EQ(second.Text(), test.downwards) << test.name;
    }
}

TEST(Bitmaps, CompressedPicturesAreUnpacked) {
    // Two rows of 4: a run and single pixels, then a jump over two pixels. The last run is longer than the
    // row.
    const BYTE bits[] = {2, 1, 0, 3, 2, 1, 2, 0, 0, 0, 0, 2, 2, 0, 9, 2, 0, 1};
    Dib dib(4, 2, 8);
    dib.header.biCompression = BI_RLE8;
    dib.header.biSizeImage = sizeof bits;
    dib.colors[1] = {0, 0, 255, 0};
    dib.colors[2] = {255, 0, 0, 0};
    Canvas canvas(4, 2);
    StretchDIBits(canvas.dc, 0, 0, 4, 2, 0, 0, 4, 2, bits, dib.Info(), DIB_RGB_COLORS, SRCCOPY);
    EXPECT_EQ(canvas.Text(), "\n##bb\nrrbr\n");
}

TEST(Bitmaps, SectionsShareTheirBitsWithTheProgram) {
    for (int depth : {1, 4, 8, 16, 24, 32}) {
        Dib dib(5, 2, depth);
        dib.colors[1] = {255, 255, 255, 0};
        void* bits;
        const MemoryCanvas section(CreateDIBSection({}, dib.Info(), DIB_RGB_COLORS, &bits, {}, 0));
        ASSERT_TRUE(bits) << depth;
        const int stride = (5 * depth + 31) / 32 * 4;
        std::memset(bits, 0, size_t(stride) * 2);
        SetPixel(section.dc, 0, 1, RGB(255, 255, 255));
        EXPECT_NE(static_cast<BYTE*>(bits)[0], 0) << "the lowest row comes first, depth " << depth;
        EXPECT_EQ(GetPixel(section.dc, 0, 1), RGB(255, 255, 255));
        std::memcpy(static_cast<BYTE*>(bits) + stride, bits, size_t(stride));
        EXPECT_EQ(GetPixel(section.dc, 0, 0), RGB(255, 255, 255)) << "depth " << depth;
        EXPECT_EQ(GetPixel(section.dc, 1, 0), RGB(0, 0, 0)) << "depth " << depth;
        const RECT all{0, 0, 5, 2};
        const std::vector<BYTE> before(static_cast<BYTE*>(bits), static_cast<BYTE*>(bits) + stride * 2);
        InvertRect(section.dc, &all);
        EXPECT_NE(GetPixel(section.dc, 0, 0), RGB(255, 255, 255));
        InvertRect(section.dc, &all);
        EXPECT_EQ(std::memcmp(bits, before.data(), before.size()), 0) << "depth " << depth;
    }
}

TEST(Bitmaps, PatternsRepeat) {
    const struct {
        BITMAPINFOHEADER header;
        uint32_t rows[2][2];
    } pattern{{sizeof(BITMAPINFOHEADER), 2, 2, 1, 32, BI_RGB, 0, 0, 0, 0, 0},
              {{0xFFFFFF, 0xFF0000}, {0xFF0000, 0xFFFFFF}}};
    Canvas canvas(5, 3);
    canvas.Use(CreateDIBPatternBrushPt(&pattern, DIB_RGB_COLORS));
    PatBlt(canvas.dc, 0, 0, 5, 3, PATCOPY);
    EXPECT_EQ(canvas.Text(), "\nr.r.r\n.r.r.\nr.r.r\n");
}

TEST(Bitmaps, BadPicturesAreRefused) {
    Canvas canvas(4, 4);
    uint32_t bits[16] = {};
    const struct {
        int width, height, depth;
        DWORD compression;
    } cases[] = {{0, 4, 32, BI_RGB},
                 {-4, 4, 32, BI_RGB},
                 {4, 4, 7, BI_RGB},
                 {1 << 20, 1 << 20, 32, BI_RGB},
                 {4, 4, 24, BI_RLE8}};
    for (const auto& test : cases) {
        Dib dib(test.width, test.height, test.depth);
        dib.header.biCompression = test.compression;
        EXPECT_EQ(StretchDIBits(canvas.dc, 0, 0, 4, 4, 0, 0, 4, 4, bits, dib.Info(), DIB_RGB_COLORS, SRCCOPY),
                  0);
        EXPECT_FALSE(CreateDIBSection({}, dib.Info(), DIB_RGB_COLORS, nullptr, {}, 0));
    }
    EXPECT_FALSE(CreateBitmap(1 << 20, 1 << 20, 1, 32, nullptr));
}

TEST(Palettes, NameColours) {
    struct {
        LOGPALETTE log;
        PALETTEENTRY more;
    } entries{{0x300, 2, {{255, 0, 0, 0}}}, {0, 0, 255, 0}};
    const HPALETTE palette = CreatePalette(&entries.log);
    Canvas canvas(2, 1);
    const HPALETTE old = SelectPalette(canvas.dc, palette, FALSE);
    SetPixel(canvas.dc, 0, 0, 0x1000001);
    SetPixel(canvas.dc, 1, 0, 0x1000000);
    EXPECT_EQ(canvas.Text(), "\nbr\n");
    SelectPalette(canvas.dc, old, FALSE);
    DeleteObject(palette);
}

} // namespace

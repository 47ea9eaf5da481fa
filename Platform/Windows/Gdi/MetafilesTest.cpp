#include "Platform/Windows/Gdi/Testing/Canvas.h"
#include "Platform/Windows/Gdi/Testing/Objects.h"
#include <fstream>
#include <gtest/gtest.h>
#include <random>

namespace {

constexpr int kWidth = 384, kHeight = 144; // whole numbers of 0.01 mm: 10160 and 3810

template <class Object> void DrawWith(HDC dc, Object object, auto draw) {
    const HGDIOBJ old = SelectObject(dc, object);
    draw();
    SelectObject(dc, old);
    DeleteObject(object);
}

// Something of each kind of record.
void DrawScene(HDC dc) {
    DrawWith(dc, CreatePen(PS_SOLID, 3, RGB(255, 0, 0)), [&] { Rectangle(dc, 10, 10, 100, 60); });
    const LOGBRUSH crosses{BS_HATCHED, RGB(0, 0, 255), HS_CROSS};
    DrawWith(dc, CreateBrushIndirect(&crosses), [&] { Ellipse(dc, 110, 10, 200, 60); });
    DrawWith(dc, CreateSolidBrush(RGB(0, 255, 0)), [&] { RoundRect(dc, 210, 10, 290, 60, 20, 20); });
    const POINT corners[] = {{10, 80}, {60, 70}, {90, 120}, {20, 110}, {30, 90}, {70, 90}, {60, 100}};
    const int counts[] = {4, 3};
    PolyPolygon(dc, corners, counts, 2);
    DrawWith(dc, CreateFontA(-20, 0, 0, 0, FW_BOLD, 0, 0, 0, 0, 0, 0, 0, 0, "Times New Roman"), [&] {
        SetTextColor(dc, RGB(0, 100, 0));
        SetBkMode(dc, TRANSPARENT);
        TextOutA(dc, 110, 80, "Metafile", 8);
    });
    SaveDC(dc);
    IntersectClipRect(dc, 200, 70, 250, 120);
    for (int x = 190; x < 290; x += 5) {
        MoveToEx(dc, x, 65, nullptr);
        LineTo(dc, x, 130);
    }
    RestoreDC(dc, -1);
    const uint32_t pixels[] = {0xFF0000, 0x00FF00, 0x0000FF, 0xFFFF00};
    const BITMAPINFO info{{sizeof(BITMAPINFOHEADER), 2, 2, 1, 32, BI_RGB, 0, 0, 0, 0, 0}, {}};
    StretchDIBits(dc, 255, 70, 40, 40, 0, 0, 2, 2, pixels, &info, DIB_RGB_COLORS, SRCCOPY);
    const RECT bar{5, 125, 295, 130};
    InvertRect(dc, &bar);
    const HRGN region = RegionOfEllipse(100, 110, 140, 124);
    DrawWith(dc, CreateSolidBrush(RGB(0, 0, 255)), [&] { PaintRgn(dc, region); });
    SelectClipRgn(dc, region);
    Rectangle(dc, 0, 115, 300, 120);
    SelectClipRgn(dc, {});
    DeleteObject(region);
}

// How many pixels differ from the scene as it is drawn at once.
int CountDifferences(const Canvas& canvas) {
    Canvas drawn(kWidth, kHeight);
    DrawScene(drawn.dc);
    int differences = 0;
    for (int y = 0; y < kHeight; y++) {
        for (int x = 0; x < kWidth; x++)
            differences += canvas.surface->Pixel(x, y) != drawn.surface->Pixel(x, y);
    }
    return differences;
}

// Scene.wmf is what DrawScene draws, Clip.wmf a square of which a region shows the last quarter.
std::vector<BYTE> Stored(const std::string& name) {
    std::ifstream file("Platform/Windows/Gdi/Testing/" + name, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

// Plays it over the whole canvas; answers whether it is a metafile.
bool Play(const std::vector<BYTE>& bits, const METAFILEPICT& picture, Canvas& canvas) {
    const HENHMETAFILE metafile = SetWinMetaFileBits(UINT(bits.size()), bits.data(), {}, &picture);
    const RECT all{0, 0, canvas.surface->Width(), canvas.surface->Height()};
    PlayEnhMetaFile(canvas.dc, metafile, &all);
    return DeleteEnhMetaFile(metafile);
}

TEST(Metafiles, ShowWhatWasDrawn) {
    // Without a size the picture fills the screen, and comes back from there a little rounded.
    const struct {
        METAFILEPICT picture;
        int mostDifferences;
    } cases[] = {{{MM_ANISOTROPIC, 10160, 3810, {}}, 0}, {{MM_ANISOTROPIC, 0, 0, {}}, 300}};
    for (const auto& [picture, mostDifferences] : cases) {
        Canvas canvas(kWidth, kHeight);
        EXPECT_TRUE(Play(Stored("Scene.wmf"), picture, canvas));
        EXPECT_LE(CountDifferences(canvas), mostDifferences);
        EXPECT_EQ(GetTextColor(canvas.dc), RGB(0, 0, 0)) << "the context's own settings come back";
    }
}

TEST(Metafiles, ClipWhereTheyDraw) {
    Canvas canvas(100, 100);
    EXPECT_TRUE(Play(Stored("Clip.wmf"), {MM_ANISOTROPIC, 2646, 2646, {}}, canvas));
    EXPECT_EQ(canvas.Count(RGB(0, 0, 0)), 50 * 50);
}

// They come from documents of all sources: whatever they hold, nothing may be read outside them.
TEST(Metafiles, DamagedOnesDoNoHarm) {
    const std::vector<BYTE> sound = Stored("Scene.wmf");
    const size_t before = CountDrawingObjects();
    std::mt19937 random(7);
    int played = 0;
    for (int round = 0; round < 600; round++) {
        std::vector<BYTE> bits = sound;
        for (int change = 0; change < 4; change++) {
            const BYTE values[] = {0, 1, 0x7F, 0x80, 0xFF, BYTE(random())};
            bits[random() % bits.size()] = values[random() % std::size(values)];
        }
        Canvas canvas(50, 50);
        played += Play(bits, {MM_ANISOTROPIC, 10160, 3810, {}}, canvas);
    }
    EXPECT_GT(played, 200);
    EXPECT_EQ(CountDrawingObjects(), before);
}

} // namespace

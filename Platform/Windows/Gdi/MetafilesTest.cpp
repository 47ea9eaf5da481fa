#include "Platform/Windows/Gdi/EnhancedRecords.h"
#include "Platform/Windows/Gdi/Testing/Canvas.h"
#include <filesystem>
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
    DrawWith(dc, CreateHatchBrush(HS_CROSS, RGB(0, 0, 255)), [&] { Ellipse(dc, 110, 10, 200, 60); });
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
    const HRGN region = CreateEllipticRgn(100, 110, 140, 124);
    DrawWith(dc, CreateSolidBrush(RGB(0, 0, 255)), [&] { PaintRgn(dc, region); });
    SelectClipRgn(dc, region);
    Rectangle(dc, 0, 115, 300, 120);
    SelectClipRgn(dc, {});
    DeleteObject(region);
}

// What only enhanced metafiles can keep.
void DrawMore(HDC dc) {
    const LOGBRUSH red{BS_SOLID, RGB(255, 0, 0), 0};
    const DWORD dashes[] = {7, 4, 2};
    const POINT curve[] = {{310, 60}, {330, 0}, {360, 90}, {375, 20}};
    DrawWith(dc, ExtCreatePen(PS_GEOMETRIC | PS_USERSTYLE | PS_ENDCAP_FLAT, 5, &red, 3, dashes),
             [&] { PolyBezier(dc, curve, 4); });
    const BYTE rows[] = {0b10000000, 0, 0b01000000, 0};
    const HBITMAP pattern = CreateBitmap(2, 2, 1, 1, rows);
    BeginPath(dc);
    Ellipse(dc, 310, 70, 350, 100);
    MoveToEx(dc, 355, 70, nullptr);
    LineTo(dc, 380, 90);
    ArcTo(dc, 340, 80, 370, 110, 370, 95, 340, 95);
    CloseFigure(dc);
    EndPath(dc);
    DrawWith(dc, CreatePatternBrush(pattern), [&] { StrokeAndFillPath(dc); });
    const HDC memory = CreateCompatibleDC({});
    const HGDIOBJ old = SelectObject(memory, pattern);
    SetGraphicsMode(dc, GM_ADVANCED);
    const XFORM turned{2, 1, -1, 2, 320, 110};
    SetWorldTransform(dc, &turned);
    StretchBlt(dc, 0, 0, 10, 10, memory, 0, 0, 2, 2, SRCCOPY);
    Rectangle(dc, 12, -8, 20, 0);
    ModifyWorldTransform(dc, nullptr, MWT_IDENTITY);
    SelectObject(memory, old);
    DeleteDC(memory);
    DeleteObject(pattern);
}

// How many pixels differ from the scene as it is drawn at once.
int CountDifferences(const Canvas& canvas, bool withMore = false) {
    Canvas drawn(kWidth, kHeight);
    DrawScene(drawn.dc);
    if (withMore) DrawMore(drawn.dc);
    int differences = 0;
    for (int y = 0; y < kHeight; y++) {
        for (int x = 0; x < kWidth; x++)
            differences += canvas.surface->Pixel(x, y) != drawn.surface->Pixel(x, y);
    }
    return differences;
}

HENHMETAFILE RecordScene(const char* path = nullptr) {
    const RECT frame{0, 0, 10160, 3810};
    const HDC dc = CreateEnhMetaFileA({}, path, &frame, "Orvane 5\0Scene\0");
    DrawScene(dc);
    DrawMore(dc);
    return CloseEnhMetaFile(dc);
}

// Scene.wmf is what DrawScene draws, Clip.wmf a square of which a region shows the last quarter.
std::vector<BYTE> Stored(const std::string& name) {
    std::ifstream file("Platform/Windows/Gdi/Testing/" + name, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

HMETAFILE PlainOf(const std::vector<BYTE>& bits) {
    return SetMetaFileBitsEx(UINT(bits.size()), bits.data());
}

template <class Copy> std::vector<BYTE> BitsOf(Copy copy) {
    std::vector<BYTE> bits(copy(0, nullptr));
    copy(UINT(bits.size()), bits.data());
    return bits;
}

TEST(Metafiles, EnhancedPlaysWhatWasDrawn) {
    const HENHMETAFILE metafile = RecordScene();
    Canvas canvas(kWidth, kHeight);
    const RECT all{0, 0, kWidth, kHeight};
    EXPECT_TRUE(PlayEnhMetaFile(canvas.dc, metafile, &all));
    EXPECT_EQ(CountDifferences(canvas, true), 0);
    EXPECT_EQ(GetTextColor(canvas.dc), RGB(0, 0, 0)) << "the context's own settings come back";
    DeleteEnhMetaFile(metafile);
}

TEST(Metafiles, PlainPlaysWhatWasDrawn) {
    const HMETAFILE metafile = PlainOf(Stored("Scene.wmf"));
    Canvas canvas(kWidth, kHeight);
    SetMapMode(canvas.dc, MM_ANISOTROPIC);
    SetViewportExtEx(canvas.dc, kWidth, kHeight, nullptr);
    EXPECT_TRUE(PlayMetaFile(canvas.dc, metafile));
    EXPECT_EQ(CountDifferences(canvas), 0);
    DeleteMetaFile(metafile);
}

TEST(Metafiles, PlainClipsWhereItDraws) {
    const HMETAFILE metafile = PlainOf(Stored("Clip.wmf"));
    Canvas canvas(100, 100);
    SetMapMode(canvas.dc, MM_ANISOTROPIC);
    SetViewportExtEx(canvas.dc, 100, 100, nullptr);
    EXPECT_TRUE(PlayMetaFile(canvas.dc, metafile));
    EXPECT_EQ(canvas.Count(RGB(0, 0, 0)), 50 * 50);
    DeleteMetaFile(metafile);
}

TEST(Metafiles, PlainBecomesEnhanced) {
    const std::vector<BYTE> bits = Stored("Scene.wmf");
    // Without a size the picture fills the screen, and comes back from there a little rounded.
    const struct {
        METAFILEPICT picture;
        int mostDifferences;
    } cases[] = {{{MM_ANISOTROPIC, 10160, 3810, {}}, 0}, {{MM_ANISOTROPIC, 0, 0, {}}, 300}};
    for (const auto& [picture, mostDifferences] : cases) {
        const HENHMETAFILE metafile = SetWinMetaFileBits(UINT(bits.size()), bits.data(), {}, &picture);
        Canvas canvas(kWidth, kHeight);
        const RECT all{0, 0, kWidth, kHeight};
        EXPECT_TRUE(PlayEnhMetaFile(canvas.dc, metafile, &all));
        EXPECT_LE(CountDifferences(canvas), mostDifferences);
        EXPECT_EQ(GetEnhMetaFileDescriptionA(metafile, 0, nullptr), 0u);
        DeleteEnhMetaFile(metafile);
    }
}

TEST(Metafiles, EnhancedGoesThroughAFile) {
    const std::string path = std::filesystem::temp_directory_path() / "MetafilesTest.emf";
    const int before = CountDrawingObjects();
    DeleteEnhMetaFile(RecordScene(path.c_str()));
    const HENHMETAFILE read = GetEnhMetaFileA(path.c_str());
    std::filesystem::remove(path);
    ENHMETAHEADER header;
    ASSERT_EQ(GetEnhMetaFileHeader(read, sizeof header, &header), sizeof header);
    EXPECT_EQ(header.rclBounds.left, 5);
    EXPECT_EQ(header.rclBounds.right, 381);
    EXPECT_LE(header.nHandles, 3) << "places of deleted objects are used again";
    char description[20];
    EXPECT_EQ(GetEnhMetaFileDescriptionA(read, sizeof description, description), 16u);
    EXPECT_EQ(std::string(description, 15), std::string("Orvane 5\0Scene\0", 15));

    int records = 0;
    const auto count = [](HDC, HANDLETABLE*, const ENHMETARECORD*, int, LPARAM data) {
        return ++*reinterpret_cast<int*>(data);
    };
    EXPECT_TRUE(EnumEnhMetaFile({}, read, count, &records, nullptr));
    EXPECT_EQ(DWORD(records), header.nRecords);
    DeleteEnhMetaFile(read);
    EXPECT_EQ(CountDrawingObjects(), before);
}

TEST(Metafiles, EnhancedPlaysIntoAnother) {
    const HENHMETAFILE inner = RecordScene();
    const RECT frame{0, 0, 10000, 10000}, half{20, 10, 20 + kWidth / 2, 10 + kHeight / 2};
    const HDC dc = CreateEnhMetaFileA({}, nullptr, &frame, nullptr);
    PlayEnhMetaFile(dc, inner, &half);
    const HENHMETAFILE outer = CloseEnhMetaFile(dc);
    ENHMETAHEADER header;
    GetEnhMetaFileHeader(outer, sizeof header, &header);
    EXPECT_NEAR(header.rclBounds.left, 20 + 5 / 2, 2);
    EXPECT_NEAR(header.rclBounds.right, 20 + 381 / 2, 2);

    Canvas direct(200, 100), nested(200, 100);
    PlayEnhMetaFile(direct.dc, inner, &half);
    const RECT framePixels{0, 0, 378, 378};
    PlayEnhMetaFile(nested.dc, outer, &framePixels);
    EXPECT_NEAR(nested.Count(RGB(0, 255, 0)), direct.Count(RGB(0, 255, 0)), 60);
    DeleteEnhMetaFile(inner);
    DeleteEnhMetaFile(outer);
}

// Metafiles come from documents of all sources: whatever they hold, nothing may be read outside them.
TEST(Metafiles, DamagedOnesDoNoHarm) {
    const HENHMETAFILE enhanced = RecordScene();
    const std::vector<BYTE> sound[] = {
        BitsOf([&](UINT size, BYTE* to) { return GetEnhMetaFileBits(enhanced, size, to); }),
        Stored("Scene.wmf"),
    };
    DeleteEnhMetaFile(enhanced);
    const int before = CountDrawingObjects();
    std::mt19937 random(7);
    int played = 0;
    for (int round = 0; round < 600; round++) {
        std::vector<BYTE> bits = sound[round % 2];
        for (int change = 0; change < 4; change++) {
            const BYTE values[] = {0, 1, 0x7F, 0x80, 0xFF, BYTE(random())};
            bits[random() % bits.size()] = values[random() % std::size(values)];
        }
        Canvas canvas(50, 50);
        const RECT all{0, 0, 50, 50};
        if (round % 2 == 0) {
            const HENHMETAFILE damaged = SetEnhMetaFileBits(UINT(bits.size()), bits.data());
            played += bool(damaged);
            PlayEnhMetaFile(canvas.dc, damaged, &all);
            DeleteEnhMetaFile(damaged);
        } else {
            const HMETAFILE damaged = SetMetaFileBitsEx(UINT(bits.size()), bits.data());
            played += bool(damaged);
            PlayMetaFile(canvas.dc, damaged);
            DeleteMetaFile(damaged);
        }
    }
    EXPECT_GT(played, 300);
    EXPECT_EQ(CountDrawingObjects(), before);
}

} // namespace

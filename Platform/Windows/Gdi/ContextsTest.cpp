#include "Platform/Windows/Gdi/Testing/Canvas.h"
#include <gtest/gtest.h>

void PrintTo(const RECT& r, std::ostream* out) {
    *out << r.left << ' ' << r.top << ' ' << r.right << ' ' << r.bottom;
}
bool operator==(const RECT& a, const RECT& b) {
    return a.left == b.left && a.top == b.top && a.right == b.right && a.bottom == b.bottom;
}

namespace {

TEST(Contexts, ObjectsLiveAsLongAsTheyAreUsed) {
    const int before = CountDrawingObjects();
    const HDC dc = CreateCompatibleDC({});
    const HPEN pen = CreatePen(PS_SOLID, 1, RGB(1, 2, 3));
    const HGDIOBJ old = SelectObject(dc, pen);
    EXPECT_EQ(old, GetStockObject(BLACK_PEN));
    SaveDC(dc);
    SelectObject(dc, old);
    EXPECT_TRUE(DeleteObject(pen));
    LOGPEN log;
    EXPECT_EQ(GetObjectA(pen, sizeof log, &log), int(sizeof log)) << "the saved state still has it";
    EXPECT_FALSE(DeleteObject(pen));
    RestoreDC(dc, -1);
    EXPECT_EQ(SelectObject(dc, old), pen);
    EXPECT_EQ(GetObjectType(pen), 0u);
    EXPECT_TRUE(DeleteObject(old)) << "stock objects take it calmly";
    EXPECT_EQ(GetObjectType(old), DWORD(OBJ_PEN));
    EXPECT_TRUE(DeleteDC(dc));
    EXPECT_FALSE(DeleteDC(dc));
    EXPECT_EQ(CountDrawingObjects(), before);
}

TEST(Contexts, ABitmapIsInOneContextAtATime) {
    const HDC first = CreateCompatibleDC({}), second = CreateCompatibleDC({});
    const HBITMAP bitmap = CreateBitmap(4, 4, 1, 32, nullptr);
    const HGDIOBJ old = SelectObject(first, bitmap);
    EXPECT_TRUE(old);
    EXPECT_FALSE(SelectObject(second, bitmap));
    SelectObject(first, old);
    EXPECT_EQ(SelectObject(second, bitmap), old);
    DeleteDC(first);
    DeleteDC(second);
    DeleteObject(bitmap);
}

TEST(Contexts, RestoringDropsLaterStates) {
    Canvas canvas(10, 10);
    for (int i = 1; i <= 4; i++) {
        SetTextColor(canvas.dc, COLORREF(i));
        EXPECT_EQ(SaveDC(canvas.dc), i);
    }
    EXPECT_TRUE(RestoreDC(canvas.dc, 2));
    EXPECT_EQ(GetTextColor(canvas.dc), 2u);
    EXPECT_FALSE(RestoreDC(canvas.dc, 2));
    EXPECT_FALSE(RestoreDC(canvas.dc, -2));
    EXPECT_TRUE(RestoreDC(canvas.dc, -1));
    EXPECT_EQ(GetTextColor(canvas.dc), 1u);
}

TEST(Contexts, MappingModes) {
    const struct {
        int mode;
        POINT inch; // in the mode's units, up where y goes up
    } cases[] = {{MM_TEXT, {96, 96}},         {MM_LOMETRIC, {254, -254}},    {MM_HIMETRIC, {2540, -2540}},
                 {MM_LOENGLISH, {100, -100}}, {MM_HIENGLISH, {1000, -1000}}, {MM_TWIPS, {1440, -1440}}};
    Canvas canvas(10, 10);
    for (const auto& test : cases) {
        SetMapMode(canvas.dc, test.mode);
        POINT p = test.inch;
        LPtoDP(canvas.dc, &p, 1);
        EXPECT_EQ(p.x, 96) << "mode " << test.mode;
        EXPECT_EQ(p.y, 96) << "mode " << test.mode;
        DPtoLP(canvas.dc, &p, 1);
        EXPECT_EQ(p.y, test.inch.y) << "mode " << test.mode;
    }
    SetMapMode(canvas.dc, MM_ISOTROPIC);
    SetWindowExtEx(canvas.dc, 100, 100, nullptr);
    SetViewportExtEx(canvas.dc, 300, 200, nullptr);
    SIZE extent;
    GetViewportExtEx(canvas.dc, &extent);
    EXPECT_EQ(extent.cx, 200) << "both axes have one scale";
    EXPECT_EQ(extent.cy, 200);
    SetWindowOrgEx(canvas.dc, 10, 20, nullptr);
    SetViewportOrgEx(canvas.dc, 5, 5, nullptr);
    POINT p{11, 22};
    LPtoDP(canvas.dc, &p, 1);
    EXPECT_EQ(p.x, 7);
    EXPECT_EQ(p.y, 9);
}

TEST(Contexts, WorldTransformsTurnShapes) {
    Canvas canvas(20, 20);
    const XFORM quarter{0, 1, -1, 0, 15, 2};
    EXPECT_FALSE(SetWorldTransform(canvas.dc, &quarter));
    SetGraphicsMode(canvas.dc, GM_ADVANCED);
    EXPECT_TRUE(SetWorldTransform(canvas.dc, &quarter));
    Rectangle(canvas.dc, 0, 0, 10, 5);
    EXPECT_EQ(canvas.surface->Pixel(15, 2), 0u);
    EXPECT_EQ(canvas.surface->Pixel(10, 12), 0u);
    EXPECT_EQ(canvas.Count(0), 30);
    EXPECT_EQ(SetGraphicsMode(canvas.dc, GM_COMPATIBLE), 0) << "not while there is a transform";
}

TEST(Contexts, ClippingInAWindow) {
    // A window at (10, 5) of the surface, 20 wide and 10 high, whose right half is covered.
    Canvas canvas(40, 20);
    const HDC dc = NewSurfaceDC(canvas.surface, {10, 5}, {10, 5, 30, 15});
    const HRGN free = CreateRectRgn(10, 5, 20, 15);
    SetVisibleRegion(dc, free);
    DeleteObject(free);
    RECT box;
    EXPECT_EQ(GetClipBox(dc, &box), SIMPLEREGION);
    EXPECT_EQ(box, (RECT{0, 0, 10, 10}));
    EXPECT_EQ(ExcludeClipRect(dc, 2, 2, 4, 4), COMPLEXREGION);
    EXPECT_EQ(IntersectClipRect(dc, -5, 1, 100, 8), COMPLEXREGION);
    const RECT all{-100, -100, 100, 100};
    FillRect(dc, &all, HBRUSH(GetStockObject(BLACK_BRUSH)));
    EXPECT_EQ(canvas.Count(0), 10 * 7 - 4);
    EXPECT_EQ(canvas.surface->Pixel(10, 6), 0u);
    EXPECT_FALSE(PtVisible(dc, 3, 3));
    EXPECT_EQ(GetPixel(dc, 3, 3), CLR_INVALID);
    SelectClipRgn(dc, {});
    EXPECT_TRUE(PtVisible(dc, 3, 3));
    EXPECT_FALSE(PtVisible(dc, 12, 3));
    DeleteDC(dc);
}

TEST(Regions, Combine) {
    const HRGN a = CreateRectRgn(0, 0, 10, 10), b = CreateRectRgn(5, 5, 15, 15),
               result = CreateRectRgn(0, 0, 0, 0);
    const struct {
        int mode, complexity;
        bool onlyFirst, both, onlySecond;
    } cases[] = {{RGN_AND, SIMPLEREGION, false, true, false},
                 {RGN_OR, COMPLEXREGION, true, true, true},
                 {RGN_XOR, COMPLEXREGION, true, false, true},
                 {RGN_DIFF, COMPLEXREGION, true, false, false},
                 {RGN_COPY, SIMPLEREGION, true, true, false}};
    for (const auto& test : cases) {
        EXPECT_EQ(CombineRgn(result, a, b, test.mode), test.complexity) << "mode " << test.mode;
        EXPECT_EQ(PtInRegion(result, 1, 1), test.onlyFirst) << "mode " << test.mode;
        EXPECT_EQ(PtInRegion(result, 7, 7), test.both) << "mode " << test.mode;
        EXPECT_EQ(PtInRegion(result, 12, 12), test.onlySecond) << "mode " << test.mode;
    }
    CombineRgn(result, a, b, RGN_XOR);
    std::vector<char> data(GetRegionData(result, 0, nullptr));
    GetRegionData(result, DWORD(data.size()), reinterpret_cast<RGNDATA*>(data.data()));
    const HRGN copy = ExtCreateRegion(nullptr, DWORD(data.size()), reinterpret_cast<RGNDATA*>(data.data()));
    EXPECT_TRUE(EqualRgn(copy, result));
    for (HRGN region : {a, b, result, copy}) DeleteObject(region);
}

TEST(Regions, RoundOnesAreEvenOnAllSides) {
    const HRGN region = CreateEllipticRgn(2, 2, 12, 12);
    for (int i = 0; i < 14; i++) {
        for (int j = 0; j < 14; j++) {
            EXPECT_EQ(PtInRegion(region, i, j), PtInRegion(region, 13 - i, j)) << i << ", " << j;
            EXPECT_EQ(PtInRegion(region, i, j), PtInRegion(region, j, i)) << i << ", " << j;
        }
    }
    RECT box;
    GetRgnBox(region, &box);
    EXPECT_EQ(box, (RECT{2, 2, 12, 12}));
    DeleteObject(region);
}

} // namespace

#include "Platform/Windows/Gdi/Testing/Canvas.h"
#include "Platform/Windows/Gdi/Testing/Objects.h"
#include <gtest/gtest.h>

void PrintTo(const RECT& r, std::ostream* out) {
    *out << r.left << ' ' << r.top << ' ' << r.right << ' ' << r.bottom;
}
bool operator==(const RECT& a, const RECT& b) {
    return a.left == b.left && a.top == b.top && a.right == b.right && a.bottom == b.bottom;
}

namespace {

TEST(Contexts, ObjectsLiveAsLongAsTheyAreUsed) {
    const size_t before = CountDrawingObjects();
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
    POINT corner{100, 100};
    LPtoDP(canvas.dc, &corner, 1);
    EXPECT_EQ(corner.x, 200) << "both axes have one scale";
    EXPECT_EQ(corner.y, 200);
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
    EXPECT_FALSE(ModifyWorldTransform(canvas.dc, &quarter, MWT_LEFTMULTIPLY));
    SetGraphicsMode(canvas.dc, GM_ADVANCED);
    EXPECT_TRUE(ModifyWorldTransform(canvas.dc, &quarter, MWT_LEFTMULTIPLY));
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
    AimSurfaceDC(dc, canvas.surface, {10, 5}, gdi::Area(RECT{10, 5, 20, 15}));
    RECT box;
    EXPECT_EQ(GetClipBox(dc, &box), SIMPLEREGION);
    EXPECT_EQ(box, (RECT{0, 0, 10, 10}));
    EXPECT_EQ(ExcludeClipRect(dc, 2, 2, 4, 4), COMPLEXREGION);
    EXPECT_EQ(IntersectClipRect(dc, -5, 1, 100, 8), COMPLEXREGION);
    const RECT all{-100, -100, 100, 100};
    FillRect(dc, &all, HBRUSH(GetStockObject(BLACK_BRUSH)));
    EXPECT_EQ(canvas.Count(0), 10 * 7 - 4);
    EXPECT_EQ(canvas.surface->Pixel(10, 6), 0u);
    EXPECT_EQ(GetPixel(dc, 3, 3), CLR_INVALID);
    SelectClipRgn(dc, {});
    EXPECT_EQ(GetPixel(dc, 3, 3), RGB(255, 255, 255));
    EXPECT_EQ(GetPixel(dc, 12, 3), CLR_INVALID);
    DeleteDC(dc);
}

TEST(Regions, Combine) {
    const auto regionOf = [](const RECT& r) {
        const RGNDATA data{{sizeof(RGNDATAHEADER), RDH_RECTANGLES, 1, sizeof r, r}, {}};
        std::string bytes = gdi::BytesOf(data.rdh) + gdi::BytesOf(r);
        return ExtCreateRegion(nullptr, DWORD(bytes.size()), reinterpret_cast<RGNDATA*>(bytes.data()));
    };
    const HRGN a = regionOf({0, 0, 3, 1}), b = regionOf({2, 0, 5, 1}), result = regionOf({});
    const struct {
        int mode, complexity;
        const char* drawn;
    } cases[] = {{RGN_AND, SIMPLEREGION, "\n..#..\n"},
                 {RGN_OR, SIMPLEREGION, "\n#####\n"},
                 {RGN_XOR, COMPLEXREGION, "\n##.##\n"},
                 {RGN_DIFF, SIMPLEREGION, "\n##...\n"},
                 {RGN_COPY, SIMPLEREGION, "\n###..\n"}};
    for (const auto& test : cases) {
        EXPECT_EQ(CombineRgn(result, a, b, test.mode), test.complexity) << "mode " << test.mode;
        Canvas canvas(5, 1);
        InvertRgn(canvas.dc, result);
        EXPECT_EQ(canvas.Text(), test.drawn) << "mode " << test.mode;
    }
    for (const HRGN region : {a, b, result}) DeleteObject(region);
}

} // namespace

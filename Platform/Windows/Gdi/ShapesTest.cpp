#include "Platform/Windows/Gdi/Testing/Canvas.h"
#include "Platform/Windows/Gdi/Testing/Objects.h"
#include <algorithm>
#include <gtest/gtest.h>
#include <random>

namespace {

const HGDIOBJ kNoPen = GetStockObject(NULL_PEN), kNoBrush = GetStockObject(NULL_BRUSH);

TEST(Shapes, CoverTheRightPixels) {
    const struct {
        const char* name;
        void (*draw)(HDC dc);
        const char* expected;
    } cases[] = {
        {"a rectangle leaves out its right and bottom edge", [](HDC dc) { Rectangle(dc, 1, 1, 6, 5); }, R"(
........
.#####..
.#...#..
.#...#..
.#####..
........
)"},
        {"without a pen a shape is smaller by one",
         [](HDC dc) {
             SelectObject(dc, kNoPen);
             SelectObject(dc, GetStockObject(BLACK_BRUSH));
             Rectangle(dc, 1, 1, 6, 5);
         },
         R"(
........
.####...
.####...
.####...
........
........
)"},
        {"a line leaves out its last pixel, whichever way it goes",
         [](HDC dc) {
             MoveToEx(dc, 1, 1, nullptr);
             LineTo(dc, 5, 1);
             MoveToEx(dc, 5, 3, nullptr);
             LineTo(dc, 1, 3);
         },
         R"(
........
.####...
........
..####..
........
........
)"},
        {"a polygon has its left and upper edge",
         [](HDC dc) {
             SelectObject(dc, kNoPen);
             SelectObject(dc, GetStockObject(BLACK_BRUSH));
             const POINT corners[] = {{1, 1}, {6, 1}, {1, 6}};
             Polygon(dc, corners, 3);
         },
         R"(
........
.#####..
.####...
.###....
.##.....
.#......
)"},
        {"an even pen lies more to the left and above",
         [](HDC dc) {
             const LOGBRUSH black{BS_SOLID, 0, 0};
             const HPEN pen = ExtCreatePen(PS_GEOMETRIC | PS_ENDCAP_FLAT, 2, &black, 0, nullptr);
             SelectObject(dc, pen);
             DeleteObject(pen);
             MoveToEx(dc, 1, 3, nullptr);
             LineTo(dc, 7, 3);
         },
         R"(
........
........
.######.
.######.
........
........
)"},
        {"FrameRect and FillRect go by the brush alone",
         [](HDC dc) {
             const RECT outer{0, 0, 8, 6}, inner{2, 2, 6, 4};
             FrameRect(dc, &outer, HBRUSH(GetStockObject(BLACK_BRUSH)));
             FillRect(dc, &inner, HBRUSH(GetStockObject(BLACK_BRUSH)));
         },
         R"(
########
#......#
#.####.#
#.####.#
#......#
########
)"},
        {"a dotted line shows three pixels of six",
         [](HDC dc) {
             const HPEN pen = CreatePen(PS_DOT, 1, 0);
             SelectObject(dc, pen);
             DeleteObject(pen);
             MoveToEx(dc, 0, 1, nullptr);
             LineTo(dc, 8, 1);
         },
         R"(
........
###...##
........
........
........
........
)"},
    };
    for (const auto& test : cases) {
        Canvas canvas(8, 6);
        test.draw(canvas.dc);
        EXPECT_EQ(canvas.Text(), test.expected) << test.name;
    }
}

void DrawEverything(HDC dc) {
    const POINT curve[] = {{5, 90}, {40, -40}, {60, 140}, {95, 10}},
                zigzag[] = {{3, 3}, {90, 20}, {10, 50}, {90, 90}};
    const RECT box{20, 30, 70, 60};
    Rectangle(dc, 10, 10, 60, 50);
    Ellipse(dc, 30, 20, 90, 80);
    Pie(dc, 5, 5, 95, 95, 95, 50, 50, 0);
    PolyBezier(dc, curve, 4);
    Polygon(dc, zigzag, 4);
    InvertRect(dc, &box);
    const HRGN region = RegionOfEllipse(0, 40, 60, 100);
    InvertRgn(dc, region);
    DeleteObject(region);
}

TEST(Shapes, InvertingTwiceRestoresEveryPixel) {
    const struct {
        int mode, style, width;
    } cases[] = {
        {R2_NOT, PS_SOLID, 0}, {R2_XORPEN, PS_SOLID, 1}, {R2_XORPEN, PS_DOT, 1}, {R2_NOTXORPEN, PS_SOLID, 5}};
    for (const auto& test : cases) {
        Canvas canvas(100, 100);
        std::mt19937 random(1);
        for (int y = 0; y < 100; y++) {
            for (int x = 0; x < 100; x++) canvas.surface->Row(y)[x] = random() & 0xFFFFFF;
        }
        const std::vector<uint32_t> before(canvas.surface->Row(0), canvas.surface->Row(0) + 10000);
        canvas.Use(CreatePen(test.style, test.width, RGB(255, 200, 0)));
        const LOGBRUSH hatch{BS_HATCHED, RGB(10, 20, 30), HS_DIAGCROSS};
        canvas.Use(CreateBrushIndirect(&hatch));
        SetROP2(canvas.dc, test.mode);
        DrawEverything(canvas.dc);
        const std::vector<uint32_t> between(canvas.surface->Row(0), canvas.surface->Row(0) + 10000);
        DrawEverything(canvas.dc);
        const std::vector<uint32_t> after(canvas.surface->Row(0), canvas.surface->Row(0) + 10000);
        EXPECT_NE(between, before);
        EXPECT_EQ(after, before) << "mode " << test.mode << ", pen " << test.style << ", width "
                                 << test.width;
    }
}

TEST(Shapes, JoinedLinesDrawEachPixelOnce) {
    // A pixel that is inverted twice is white again. The lines only go down and to the right, and never
    // cross.
    std::mt19937 random(3);
    for (int round = 0; round < 50; round++) {
        std::vector<POINT> path{{0, 0}};
        while (path.back().x < 100 && path.back().y < 100) {
            path.push_back({path.back().x + int(random() % 9), path.back().y + int(random() % 9)});
        }
        Canvas drawn(120, 120), inverted(120, 120);
        SetROP2(inverted.dc, R2_NOT);
        for (HDC dc : {drawn.dc, inverted.dc}) Polyline(dc, path.data(), int(path.size()));
        ASSERT_EQ(inverted.Text(), drawn.Text()) << "round " << round;
    }
}

TEST(Shapes, FillModesDifferWhereFiguresOverlap) {
    for (const auto& [mode, isMiddleFilled] : {std::pair(ALTERNATE, false), {WINDING, true}}) {
        Canvas canvas(30, 30);
        SelectObject(canvas.dc, GetStockObject(BLACK_BRUSH));
        SetPolyFillMode(canvas.dc, mode);
        const POINT corners[] = {{0, 0}, {29, 0}, {29, 29}, {0, 29}, {10, 10}, {20, 10}, {20, 20}, {10, 20}};
        const int counts[] = {4, 4};
        PolyPolygon(canvas.dc, corners, counts, 2);
        EXPECT_EQ(GetPixel(canvas.dc, 15, 15) == 0, isMiddleFilled);
        EXPECT_EQ(GetPixel(canvas.dc, 5, 15), 0u);
    }
}

TEST(Shapes, SmoothEdgesKeepWholePixels) {
    Canvas sharp(40, 40), smooth(40, 40);
    SetAntialiasing(smooth.dc, true);
    for (Canvas* canvas : {&sharp, &smooth}) {
        canvas->Use(CreateSolidBrush(RGB(255, 0, 0)));
        Rectangle(canvas->dc, 3, 4, 20, 30);
        canvas->Use(CreatePen(PS_SOLID, 3, RGB(0, 0, 255)));
        MoveToEx(canvas->dc, 30, 5, nullptr);
        LineTo(canvas->dc, 30, 35);
    }
    EXPECT_EQ(smooth.Count(RGB(255, 0, 0)), sharp.Count(RGB(255, 0, 0)));
    EXPECT_EQ(smooth.surface->Pixel(31, 20), RGB(0, 0, 255));
    EXPECT_EQ(smooth.surface->Pixel(32, 20), RGB(255, 255, 255));
    MoveToEx(smooth.dc, 0, 0, nullptr);
    LineTo(smooth.dc, 39, 13);
    EXPECT_GT(smooth.Text().find('?'), 0u) << "slanted lines have pixels in between";

    const POINT chart[] = {{0, 36}, {8, 34}, {16, 34}, {24, 36}};
    smooth.Use(CreatePen(PS_SOLID, 1, 0));
    Polyline(smooth.dc, chart, 4);
    EXPECT_EQ(smooth.surface->Pixel(12, 34), 0u) << "level, however gentle the slopes beside it";
}

TEST(Shapes, SmoothLinesHaveTheirPlaceInTheMiddle) {
    constexpr int kSide = 40;
    const auto expectEvenSides = [](int width, POINT start) {
        Canvas canvas(kSide, kSide);
        SetAntialiasing(canvas.dc, true);
        canvas.Use(CreatePen(PS_SOLID, width, 0));
        MoveToEx(canvas.dc, start.x, start.y, nullptr);
        LineTo(canvas.dc, kSide - start.x, kSide - start.y);
        for (int y = 0; y < kSide; y++)
            for (int x = 0; x < kSide; x++)
                ASSERT_NEAR(GetRValue(canvas.surface->Pixel(x, y)),
                            GetRValue(canvas.surface->Pixel(kSide - 1 - x, kSide - 1 - y)), 3)
                    << "width " << width << ", pixel " << x << ", " << y;
    };
    for (const int width : {1, 3, 4, 5, 8, 11}) expectEvenSides(width, {10, 0});
    for (const int width : {2, 5, 8, 11}) expectEvenSides(width, {kSide / 2, 5});
}

// Such as those of letters, whose points lie close together at the corners.
TEST(Shapes, SmoothOutlinesOfCurvesHaveWholeCorners) {
    constexpr int kSide = 40;
    const LOGBRUSH black{BS_SOLID, 0, 0};
    for (const auto& [lean, bend] : {std::pair(0, 0), {5, 0}, {5, 8}}) {
        Canvas canvas(kSide, kSide);
        SetAntialiasing(canvas.dc, true);
        canvas.Use(ExtCreatePen(PS_GEOMETRIC | PS_JOIN_MITER, 3, &black, 0, nullptr));
        const int left = 10 - lean, right = 30 + lean;
        const POINT sides[] = {{30, 10},   {right, 30 - bend}, {right, 30}, {right, 30}, {left, 30},
                               {left, 30}, {left, 30 - bend},  {10, 10},    {10, 10}};
        BeginPath(canvas.dc);
        MoveToEx(canvas.dc, 10, 10, nullptr);
        LineTo(canvas.dc, 30, 10);
        PolyBezierTo(canvas.dc, sides, 9);
        CloseFigure(canvas.dc);
        EndPath(canvas.dc);
        StrokePath(canvas.dc);
        const std::string rows = canvas.Text();
        EXPECT_EQ(rows.find_first_not_of(".\n") / (kSide + 1), 9u) << rows;
        EXPECT_EQ(rows.find(std::string(20, '#')) / (kSide + 1), 9u) << rows;
    }
}

// Whether the straight pieces of a curve have a level one on top is a matter of chance.
TEST(Shapes, SmoothCurvesAreAsRoundAtTheTopAsAtTheBottom) {
    constexpr int kSide = 40, kMiddle = kSide / 2;
    for (int radius = 3; radius < 15; radius++) {
        Canvas canvas(kSide, kSide);
        SetAntialiasing(canvas.dc, true);
        const int left = kMiddle - radius, right = kMiddle + radius, up = kMiddle - radius * 4 / 3,
                  down = kMiddle + radius * 4 / 3;
        const POINT halves[] = {{left, up},    {right, up},  {right, kMiddle},
                                {right, down}, {left, down}, {left, kMiddle}};
        BeginPath(canvas.dc);
        MoveToEx(canvas.dc, left, kMiddle, nullptr);
        PolyBezierTo(canvas.dc, halves, 6);
        CloseFigure(canvas.dc);
        EndPath(canvas.dc);
        StrokePath(canvas.dc);
        for (int y = 0; y < kMiddle; y++)
            for (int x = 0; x < kSide; x++)
                ASSERT_NEAR(GetRValue(canvas.surface->Pixel(x, y)),
                            GetRValue(canvas.surface->Pixel(x, kSide - 1 - y)), 3)
                    << "radius " << radius << ", pixel " << x << ", " << y;
    }
}

std::vector<POINT> RandomCorners(std::mt19937& random, int side) {
    std::vector<POINT> corners(3 + random() % 6);
    for (POINT& corner : corners) corner = {int(random() % unsigned(side)), int(random() % unsigned(side))};
    return corners;
}

// Where pieces meet, smooth edges would show.
TEST(Shapes, WideStraightCurvesAreOnePiece) {
    std::mt19937 random(2);
    Canvas canvas(9, 9);
    const LOGBRUSH black{BS_SOLID, 0, 0};
    canvas.Use(ExtCreatePen(PS_GEOMETRIC | PS_ENDCAP_FLAT, 300, &black, 0, nullptr));
    for (int round = 0; round < 40; round++) {
        const std::vector<POINT> ends = RandomCorners(random, 5000);
        const POINT curve[] = {ends[0], ends[0], ends[1], ends[1]};
        BeginPath(canvas.dc);
        PolyBezier(canvas.dc, curve, 4);
        EndPath(canvas.dc);
        ASSERT_TRUE(WidenPath(canvas.dc));
        std::vector<POINT> points(size_t(GetPath(canvas.dc, nullptr, nullptr, 0)));
        std::vector<BYTE> types(points.size());
        GetPath(canvas.dc, points.data(), types.data(), int(points.size()));
        EXPECT_EQ(std::ranges::count(types, PT_MOVETO), 1) << "round " << round;
    }
}

TEST(Shapes, SmoothEdgesShowHowMuchIsCovered) {
    // Beside the same shape drawn sharply and sixteen times as large.
    constexpr int kSide = 30, kFiner = 16;
    std::mt19937 random(5);
    for (int round = 0; round < 40; round++) {
        Canvas smooth(kSide, kSide), fine(kSide * kFiner, kSide * kFiner);
        SetAntialiasing(smooth.dc, true);
        SetMapMode(smooth.dc, MM_ANISOTROPIC);
        SetWindowExtEx(smooth.dc, 2 * kFiner, 2 * kFiner, nullptr);
        SetViewportExtEx(smooth.dc, 1, 1, nullptr);
        std::vector<POINT> corners = RandomCorners(random, kSide * kFiner);
        for (HDC dc : {fine.dc, smooth.dc}) {
            SelectObject(dc, kNoPen);
            SelectObject(dc, GetStockObject(BLACK_BRUSH));
            SetPolyFillMode(dc, round % 2 ? WINDING : ALTERNATE);
            Polygon(dc, corners.data(), int(corners.size()));
            // A sharp pixel stands for its upper left corner, but shall stand for its middle here.
            for (POINT& corner : corners) corner = {2 * corner.x + 1, 2 * corner.y + 1};
        }
        for (int y = 0; y < kSide; y++) {
            for (int x = 0; x < kSide; x++) {
                int white = 0;
                for (int i = 0; i < kFiner * kFiner; i++)
                    white += fine.surface->Pixel(x * kFiner + i % kFiner, y * kFiner + i / kFiner) != 0;
                ASSERT_NEAR(GetRValue(smooth.surface->Pixel(x, y)), white * 255 / (kFiner * kFiner), 12)
                    << "round " << round << ", pixel " << x << ", " << y;
            }
        }
    }
}

TEST(Shapes, SmoothEdgesAreTheSameThroughAnyClip) {
    std::mt19937 random(7);
    for (int round = 0; round < 40; round++) {
        Canvas whole(60, 60), parts(60, 60);
        const std::vector<POINT> corners = RandomCorners(random, 90);
        for (Canvas* canvas : {&whole, &parts}) {
            SetAntialiasing(canvas->dc, true);
            canvas->Use(CreateSolidBrush(RGB(30, 60, 200)));
            canvas->Use(CreatePen(PS_SOLID, 3, RGB(200, 0, 0)));
        }
        Polygon(whole.dc, corners.data(), int(corners.size()));
        for (const RECT& part : {RECT{0, 0, 60, 17}, {0, 17, 23, 60}, {23, 17, 60, 60}}) {
            SelectClipRgn(parts.dc, nullptr);
            IntersectClipRect(parts.dc, part.left, part.top, part.right, part.bottom);
            Polygon(parts.dc, corners.data(), int(corners.size()));
        }
        ASSERT_TRUE(std::equal(whole.surface->Row(0), whole.surface->Row(60), parts.surface->Row(0)))
            << "round " << round;
    }
}

// Only what is seen of it is worth many lines.
TEST(Shapes, TheEdgeOfAHugeCircleLiesWhereItShould) {
    constexpr int kRadius = 1'000'000, kSide = 60;
    Canvas canvas(kSide, kSide);
    SetAntialiasing(canvas.dc, true);
    BeginPath(canvas.dc);
    Ellipse(canvas.dc, 30 - 2 * kRadius, 30 - kRadius, 31, 31 + kRadius);
    EndPath(canvas.dc);
    SelectObject(canvas.dc, GetStockObject(BLACK_BRUSH));
    FillPath(canvas.dc);
    for (int y = 0; y < kSide; ++y) {
        EXPECT_EQ(canvas.surface->Pixel(28, y), 0u) << y;
        EXPECT_EQ(canvas.surface->Pixel(32, y), RGB(255, 255, 255)) << y;
    }
}

TEST(Shapes, PathsTakeFiguresAndTexts) {
    Canvas canvas(60, 40);
    BeginPath(canvas.dc);
    Rectangle(canvas.dc, 0, 0, 11, 11);
    MoveToEx(canvas.dc, 20, 0, nullptr);
    LineTo(canvas.dc, 30, 0);
    LineTo(canvas.dc, 30, 10);
    CloseFigure(canvas.dc);
    EXPECT_EQ(canvas.Count(0), 0);
    ASSERT_TRUE(EndPath(canvas.dc));
    POINT points[7];
    BYTE types[7];
    ASSERT_EQ(GetPath(canvas.dc, points, types, 7), 7);
    EXPECT_EQ(types[4], PT_MOVETO);
    EXPECT_EQ(types[6], PT_LINETO | PT_CLOSEFIGURE);
    EXPECT_EQ(points[6].y, 10);
    const HRGN region = PathToRegion(canvas.dc);
    SelectObject(canvas.dc, GetStockObject(BLACK_BRUSH));
    PaintRgn(canvas.dc, region);
    EXPECT_EQ(GetPixel(canvas.dc, 5, 5), RGB(0, 0, 0));
    EXPECT_EQ(GetPixel(canvas.dc, 15, 5), RGB(255, 255, 255));
    EXPECT_EQ(GetPixel(canvas.dc, 29, 5), RGB(0, 0, 0));
    DeleteObject(region);
    EXPECT_FALSE(FillPath(canvas.dc)) << "the path was used up";
}

TEST(Shapes, DashesMayEndJustAtACorner) {
    Canvas canvas(24, 14);
    const LOGBRUSH black{BS_SOLID, 0, 0};
    const DWORD lengths[] = {4, 4};
    canvas.Use(ExtCreatePen(PS_GEOMETRIC | PS_USERSTYLE | PS_ENDCAP_FLAT, 2, &black, 2, lengths));
    BeginPath(canvas.dc);
    Rectangle(canvas.dc, 2, 2, 22, 12);
    EndPath(canvas.dc);
    ASSERT_TRUE(WidenPath(canvas.dc));
    POINT points[99];
    BYTE types[99];
    const int count = GetPath(canvas.dc, points, types, 99);
    EXPECT_GT(count, 0);
    for (int i = 0; i < count; ++i)
        EXPECT_TRUE(points[i].x >= 0 && points[i].x <= 23 && points[i].y >= 0 && points[i].y <= 13) << i;
}

TEST(Shapes, FloodingStopsAtBorders) {
    Canvas canvas(20, 20);
    Ellipse(canvas.dc, 2, 2, 18, 18);
    canvas.Use(CreateSolidBrush(RGB(0, 255, 0)));
    EXPECT_TRUE(ExtFloodFill(canvas.dc, 10, 10, RGB(255, 255, 255), FLOODFILLSURFACE));
    EXPECT_EQ(GetPixel(canvas.dc, 0, 0), RGB(255, 255, 255));
    const int inside = canvas.Count(RGB(0, 255, 0));
    EXPECT_GT(inside, 120);
    EXPECT_TRUE(ExtFloodFill(canvas.dc, 0, 0, RGB(0, 0, 0), FLOODFILLBORDER));
    EXPECT_EQ(canvas.Count(RGB(255, 255, 255)), 0);
    EXPECT_FALSE(ExtFloodFill(canvas.dc, 0, 0, RGB(0, 255, 0), FLOODFILLBORDER));
}

} // namespace

#include "Platform/Windows/Gdi/Testing/Canvas.h"
#include <benchmark/benchmark.h>
#include <cairo.h>
#include <numbers>
#include <random>

// Pages of 100,000 shapes, as a large drawing has them.
constexpr int kShapes = 100000;

static void DrawPage(benchmark::State& state, bool antialiased, void (*draw)(HDC dc, int x, int y)) {
    Canvas canvas(1200, 900);
    SetAntialiasing(canvas.dc, antialiased);
    for (auto _ : state) {
        std::mt19937 random(1);
        for (int i = 0; i < kShapes; i++) {
            const HBRUSH brush = CreateSolidBrush(random() & 0xFFFFFF);
            const HGDIOBJ old = SelectObject(canvas.dc, brush);
            draw(canvas.dc, int(random() % 1180), int(random() % 880));
            SelectObject(canvas.dc, old);
            DeleteObject(brush);
        }
    }
    state.SetItemsProcessed(int64_t(state.iterations()) * kShapes);
}

static void DrawPolygon(HDC dc, int x, int y) {
    const POINT corners[] = {{x, y}, {x + 20, y + 3}, {x + 15, y + 18}, {x + 8, y + 9}, {x + 2, y + 20}};
    Polygon(dc, corners, 5);
}
static void DrawEllipse(HDC dc, int x, int y) {
    Ellipse(dc, x, y, x + 20, y + 15);
}
static void DrawRectangle(HDC dc, int x, int y) {
    Rectangle(dc, x, y, x + 20, y + 15);
}
static void DrawWideLine(HDC dc, int x, int y) {
    static const HPEN pen = CreatePen(PS_SOLID, 3, RGB(0, 0, 200));
    const HGDIOBJ old = SelectObject(dc, pen);
    const POINT points[] = {{x, y}, {x + 20, y + 3}, {x + 15, y + 18}};
    Polyline(dc, points, 3);
    SelectObject(dc, old);
}
static void DrawWord(HDC dc, int x, int y) {
    TextOutA(dc, x, y, "Metafile", 8);
}

BENCHMARK_CAPTURE(DrawPage, Rectangles, false, DrawRectangle)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(DrawPage, Polygons, false, DrawPolygon)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(DrawPage, PolygonsSmooth, true, DrawPolygon)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(DrawPage, Ellipses, false, DrawEllipse)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(DrawPage, EllipsesSmooth, true, DrawEllipse)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(DrawPage, WideLines, false, DrawWideLine)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(DrawPage, Words, false, DrawWord)->Unit(benchmark::kMillisecond);

// An ellipse on a page of 4000 x 4000 pixels, beside Cairo's.
constexpr int kSide = 4000;

static void LargeEllipse(benchmark::State& state) {
    Canvas canvas(kSide, kSide);
    SetAntialiasing(canvas.dc, true);
    SelectObject(canvas.dc, GetStockObject(NULL_PEN));
    canvas.Use(CreateSolidBrush(RGB(0, 0, 200)));
    for (auto _ : state) Ellipse(canvas.dc, 0, 0, kSide, kSide * 3 / 4);
}
static void LargeEllipseInCairo(benchmark::State& state) {
    cairo_surface_t* surface = cairo_image_surface_create(CAIRO_FORMAT_RGB24, kSide, kSide);
    cairo_t* cairo = cairo_create(surface);
    cairo_scale(cairo, kSide / 2.0, kSide * 3 / 8.0);
    cairo_set_source_rgb(cairo, 0, 0, 0.8);
    for (auto _ : state) {
        cairo_arc(cairo, 1, 1, 1, 0, 2 * std::numbers::pi);
        cairo_fill(cairo);
    }
    cairo_destroy(cairo);
    cairo_surface_destroy(surface);
}
BENCHMARK(LargeEllipse)->Unit(benchmark::kMillisecond);
BENCHMARK(LargeEllipseInCairo)->Unit(benchmark::kMillisecond);

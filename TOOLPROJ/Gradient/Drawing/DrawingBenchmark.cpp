// A gradient of 4000 x 4000 pixels of each kind, through the host onto a surface, beside Cairo's.
#include "Core/API/Drawing.h"
#include "Core/API/GradientSuite.h"
#include "Platform/Host/Application.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/Gdi/Surface.h"

#include <benchmark/benchmark.h>
#include <cairo.h>

namespace {

constexpr int kSide = 4000;

void DrawGradient(benchmark::State& state) {
    Application application;
    application.LoadModules({MODULE_FOLDER "/Gradient.ZVT"});
    host->NewDocumentOfKind(kDocumentIllustration);
    const GradientSuite* suite = nullptr;
    host->GetBasicSuite()->AcquireSuite(GradientSuite::kName, GradientSuite::kVersion,
                                        reinterpret_cast<const void**>(&suite));
    ZVGradientColor stops[2] = {};
    host->MakeColorFromRGB({0xffff, 0, 0}, &stops[0].color);
    host->MakeColorFromRGB({0, 0, 0xffff}, &stops[1].color);
    const ZVFixedPoint points[] = {{0x7000, 0x6000}, {0x9000, 0xa000}};
    const ObjectRef object = host->NewObject();
    const FixedRect frame{0, 0, kSide * kFixedOne, kSide * kFixedOne};
    host->SetObjectKind(state.range(1) ? kObjKindOval : kObjKindRect, object);
    host->SetObjectFrame(object, &frame);
    host->AssignObjectPen(object, {});
    host->AssignObjectFill(object,
                           suite->MakeGradientFillFromStops(stops, 2, uint32_t(state.range(0)), points, 0));
    host->GetBasicSuite()->ReleaseSuite(GradientSuite::kName, GradientSuite::kVersion);

    const HDC context = NewSurfaceDC(std::make_shared<Surface>(kSide, kSide));
    SetAntialiasing(context, true);
    host->PushDrawingPort(context, 0, 1);
    while (state.KeepRunning()) host->DrawObject(object);
    host->PopDrawingPort(0);
    DeleteDC(context);
}
BENCHMARK(DrawGradient)
    ->ArgsProduct({{kGradientRadial, kGradientDirectional, kGradientShape, kGradientRectangular,
                    kGradientElliptical},
                   {0, 1}})
    ->ArgNames({"kind", "oval"})
    ->MeasureProcessCPUTime()
    ->MinTime(1)
    ->Unit(benchmark::kMillisecond);

void DrawWithCairo(benchmark::State& state) {
    cairo_surface_t* const surface = cairo_image_surface_create(CAIRO_FORMAT_RGB24, kSide, kSide);
    cairo_t* const cairo = cairo_create(surface);
    constexpr double middle = kSide / 2.0;
    cairo_pattern_t* const pattern =
        state.range(0) ? cairo_pattern_create_radial(middle, middle, 0, middle, middle, kSide)
                       : cairo_pattern_create_linear(0, 0, kSide, middle);
    cairo_pattern_add_color_stop_rgb(pattern, 0, 1, 0, 0);
    cairo_pattern_add_color_stop_rgb(pattern, 1, 0, 0, 1);
    cairo_set_source(cairo, pattern);
    while (state.KeepRunning()) cairo_paint(cairo);
    cairo_pattern_destroy(pattern);
    cairo_destroy(cairo);
    cairo_surface_destroy(surface);
}
BENCHMARK(DrawWithCairo)->DenseRange(0, 1)->ArgName("radial")->Unit(benchmark::kMillisecond);

} // namespace

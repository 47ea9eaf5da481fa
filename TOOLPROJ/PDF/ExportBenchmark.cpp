// Pages with very many paths, beside the host's drawing alone and Cairo's PDF surface; and the memory that an
// export of many pages takes.
#include "Core/API/Drawing.h"
#include "Platform/Host/Application.h"
#include "Platform/Host/Document/Views/Pages.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Output/Export/Formats.h"

#include <benchmark/benchmark.h>
#include <cairo-pdf.h>
#include <filesystem>
#include <malloc.h>
#include <random>

namespace {
const std::string kPath = std::filesystem::temp_directory_path() / "benchmark.pdf";

// Ovals and rectangles by turns, each with a line and a colour of its own.
void AddShapes(int64_t count) {
    static std::mt19937 random;
    for (int64_t i = 0; i < count; ++i) {
        const ObjectRef object = host->NewObject();
        host->SetObjectKind(i % 2 ? kObjKindOval : kObjKindRect, object);
        const auto points = [](int most) { return Fixed(random() % uint32_t(most << 16)); };
        const Fixed top = points(700), left = points(550);
        const FixedRect frame{top, left, top + kFixedOne + points(50), left + kFixedOne + points(50)};
        host->SetObjectFrame(object, &frame);
        ColorSpec color;
        host->MakeColorFromRGB({uint16_t(i % 16 * 4000), 30000, 50000}, &color);
        host->SetObjectFill(object, kFillColor, &color, sizeof color, nullptr);
        host->InsertObject(object);
    }
}

struct Drawing {
    explicit Drawing(int64_t shapes) {
        application.LoadModules({MODULE_FOLDER "/pdfwriter.ZVT"});
        host->NewDocumentOfKind(kDocumentIllustration);
        AddShapes(shapes);
    }
    ~Drawing() { std::filesystem::remove(kPath); }
    Application application;
};

void Export(benchmark::State& state) {
    const Drawing drawing(state.range(0));
    for (auto _ : state)
        if (!SaveFile(kPath, kExportPage, "reso=72").Succeeded()) state.SkipWithError("not written");
    state.counters["bytes"] = double(std::filesystem::file_size(kPath));
}

cairo_t* cairo;

template <bool kIsCurved> int32_t ToCairo(int32_t kind, const PathPoint* p, const int32_t* counts, int16_t) {
    if (!cairo) return 0;
    const auto use = [](const ViewInk& ink) {
        const uint16_t* rgb = ink.color.components;
        cairo_set_source_rgb(cairo, rgb[0] / 65535.0, rgb[1] / 65535.0, rgb[2] / 65535.0);
    };
    cairo_move_to(cairo, p[0].x, p[0].y);
    for (int32_t i = 1; i < counts[0]; i += kIsCurved ? 4 : 1)
        kIsCurved ? cairo_curve_to(cairo, p[i].x, p[i].y, p[i + 1].x, p[i + 1].y, p[i + 2].x, p[i + 2].y)
                  : cairo_line_to(cairo, p[i].x, p[i].y);
    cairo_close_path(cairo);
    use(hostGlobals->currentView->settings->fill);
    cairo_fill_preserve(cairo);
    use(hostGlobals->currentView->settings->pen);
    kind& kDrawFrame ? cairo_stroke(cairo) : cairo_new_path(cairo);
    return 0;
}

template <bool kWithCairo> void Draw(benchmark::State& state) {
    const Drawing drawing(state.range(0));
    ViewDrawProcs& procs = *host->BeginCustomDrawing();
    procs.DrawViewCurves = ToCairo<true>;
    procs.DrawViewPolygons = ToCairo<false>;
    for (auto _ : state) {
        cairo_surface_t* const surface = cairo_pdf_surface_create(kPath.c_str(), 612, 792);
        cairo = kWithCairo ? cairo_create(surface) : nullptr;
        DrawPage(*CurrentDocument()->currentPage);
        if (cairo) cairo_destroy(cairo);
        cairo_surface_destroy(surface);
    }
    state.counters["bytes"] = double(std::filesystem::file_size(kPath));
}

size_t HeapInUse() {
    const struct mallinfo2 heap = mallinfo2();
    return heap.uordblks + heap.hblkhd;
}

// The most that the heap has grown, looked at whenever an object was drawn or the file is written to.
void Memory(benchmark::State& state) {
    const Drawing drawing(0);
    const PageSuite& pages = *hostGlobals->hostServices->pages;
    for (int32_t page = 1; page <= state.range(0); ++page) {
        if (page > 1) pages.SetCurrentPage(pages.InsertPage(page - 1));
        AddShapes(1000);
    }
    static size_t most;
    static decltype(host->IsUserCancel) isUserCancel;
    static decltype(FileSystemSuite::WriteHostFile) write;
    isUserCancel = std::exchange(host->IsUserCancel, [] {
        static int calls = 0;
        if (++calls % 100 == 0) most = std::max(most, HeapInUse());
        return isUserCancel();
    });
    write = std::exchange(hostGlobals->hostServices->files->WriteHostFile,
                          [](HostFile* file, int32_t* count, const void* bytes) {
                              most = std::max(most, HeapInUse());
                              return write(file, count, bytes);
                          });
    SaveFile(kPath, kExportPage, "reso=72"); // the host makes its window for the first one
    const size_t before = most = HeapInUse();
    for (auto _ : state) SaveFile(kPath, kExportPage, "reso=72");
    state.counters["heap"] = double(most - before);
}

BENCHMARK(Export)->RangeMultiplier(10)->Range(1000, 100000)->Unit(benchmark::kMillisecond);
BENCHMARK(Draw<false>)->Name("DrawingAlone")->Arg(100000)->Unit(benchmark::kMillisecond);
BENCHMARK(Draw<true>)->Name("DrawingIntoCairo")->Arg(100000)->Unit(benchmark::kMillisecond);
BENCHMARK(Memory)->Arg(10)->Arg(200)->Iterations(1)->Unit(benchmark::kMillisecond);
} // namespace

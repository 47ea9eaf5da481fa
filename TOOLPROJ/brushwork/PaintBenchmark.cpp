// The tools on a picture of 24 megapixels, worked through scenes, and GraphicsMagick's flood fill beside
// them.
#include "Platform/Host/Application.h"
#include "Platform/Host/Ground/Undo/Undo.h"
#include "Program/Scenes/Player.h"
#include "TOOLPROJ/brushwork/Testing/Canvas.h"

#include <benchmark/benchmark.h>
#include <magick/api.h>

namespace {
constexpr int32_t kHeight = 4000, kWidth = 6000;

constexpr char kBrush100[] = "tool Paintbrush\nanswer 112=100\nin Brushes 103=\"New Brush...\"";
constexpr char kStroke[] = "down 60,60\nmove 1060,60\nmove 1060,1060\nup";

// A grainy ground with dark spots, around which a fill has to find its way.
int Spotted(int channel, int row, int column) {
    const int down = row % 200 - 100, across = column % 200 - 100;
    const int grain = int(uint32_t(row * 7919 + column * 31 + channel) * 2654435761u >> 29);
    return (down * down + across * across < 40 * 40 ? 30 : 180) + grain;
}

// The page is small, and so is the view that is drawn after each act.
void Tool(benchmark::State& state, const char* preparation, const char* work, int32_t height = kHeight,
          int32_t width = kWidth) {
    Application application;
    Player player;
    application.LoadModules({MODULE_FOLDER "/brushwork.ZVT"});
    player.Play("new 100,100\nmenu \"Palettes > Brushes\"", "");
    const ImageRef image = PaintOn(kRgbMode, height, width, Spotted);
    player.Play(preparation, "");
    for (auto _ : state) {
        player.Play(work, "");
        state.PauseTiming();
        if (work == kStroke && FindChannel(image->channels[0].channel)->PixelAt(1000, 1060) > 20)
            state.SkipWithError("nothing was painted");
        if (!Undo()) state.SkipWithError("nothing was done");
        state.ResumeTiming();
    }
    player.Play("new", "");
}

void GraphicsMagickFill(benchmark::State& state) {
    InitializeMagick(nullptr);
    ExceptionInfo exception;
    GetExceptionInfo(&exception);
    std::vector<uint8_t> pixels;
    for (int i = 0; i < 3 * kHeight * kWidth; ++i)
        pixels.push_back(uint8_t(Spotted(i % 3, i / 3 / kWidth, i / 3 % kWidth)));
    DrawInfo* black = CloneDrawInfo(nullptr, nullptr);
    for (auto _ : state) {
        state.PauseTiming();
        Image* image = ConstituteImage(kWidth, kHeight, "RGB", CharPixel, pixels.data(), &exception);
        image->fuzz = MaxRGB / 8.0;
        state.ResumeTiming();
        if (!ColorFloodfillImage(image, black, *GetImagePixels(image, 5, 5, 1, 1), 5, 5, FloodfillMethod))
            state.SkipWithError("the fill failed");
        state.PauseTiming();
        DestroyImage(image);
        state.ResumeTiming();
    }
    DestroyDrawInfo(black);
    DestroyExceptionInfo(&exception);
}

#define IN_MILLISECONDS ->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime()->Iterations(3)
BENCHMARK(GraphicsMagickFill) IN_MILLISECONDS;
BENCHMARK_CAPTURE(Tool, Bucket, "tool Bucket", "click 5,5") IN_MILLISECONDS;
BENCHMARK_CAPTURE(Tool, Wand, "tool Wand", "click 5,5") IN_MILLISECONDS;
BENCHMARK_CAPTURE(Tool, Blend, "tool Blend", "down 5,5\nup 5000,3000") IN_MILLISECONDS;
BENCHMARK_CAPTURE(Tool, RadialBlend, "tool Blend\nanswer Radial\noptions", "down 5,5\nup 5000,3000")
IN_MILLISECONDS;
BENCHMARK_CAPTURE(Tool, Expand16, "tool Wand\nclick 5,5", "answer 10=16\nmenu Expand...") IN_MILLISECONDS;
BENCHMARK_CAPTURE(Tool, Stroke, kBrush100, kStroke) IN_MILLISECONDS;
BENCHMARK_CAPTURE(Tool, StrokeOnSmallPicture, kBrush100, kStroke, 1200, 1200) IN_MILLISECONDS;
} // namespace

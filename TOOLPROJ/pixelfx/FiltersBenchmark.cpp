// The filters on a picture of 24 megapixels, and GraphicsMagick doing the same.
#include "Core/API/FilterParameters.h"
#include "Core/API/ImageDocs.h"
#include "Platform/Host/Application.h"
#include "Platform/Host/Document/Images/Filters/FilterRun.h"
#include "Platform/Host/Ground/Tables.h"

#include <benchmark/benchmark.h>
#include <magick/api.h>
#include <random>
#include <string>
#include <vector>

namespace {
constexpr int32_t kHeight = 4000, kWidth = 6000;

struct Setting {
    const char *name, *value;
};
struct Comparison {
    const char* name;
    int32_t filter; // its property list
    std::vector<Setting> settings;
    void (*magick)(Image* image); // null when it has nothing like it
};

// For what makes a new image.
template <auto change, auto... arguments> void Replaced(Image* image) {
    ExceptionInfo exception;
    GetExceptionInfo(&exception);
    DestroyImage(change(image, arguments..., &exception));
    DestroyExceptionInfo(&exception);
}

constexpr double kKernel[25] = {0, 0, 0, 0, 0, 0, 0, -5, 0, 0, 0, -5, 21, -5, 0, 0, 0, -5};

const Comparison kComparisons[] = {
    {"Invert", 16900, {}, [](Image* image) { NegateImage(image, false); }},
    {"Threshold", 16910, {{"level", "100"}}, [](Image* image) { ThresholdImage(image, 100 * MaxRGB / 255); }},
    {"Posterize", 16920, {{"levels", "5"}}, nullptr},
    {"Desaturate", 17200, {}, [](Image* image) { ModulateImage(image, "100,0,100"); }},
    {"Levels",
     17000,
     {{"black", "20"}, {"white", "230"}, {"gamma", "1.2"}},
     [](Image* image) { LevelImage(image, "8%,1.2,90%"); }},
    {"Curves", 17010, {{"curve", "0:0,64:90,255:255"}}, nullptr},
    {"HueSaturation",
     17100,
     {{"hue", "30"}, {"saturation", "20"}},
     [](Image* image) { ModulateImage(image, "100,110,117"); }},
    {"ColorBalance", 17030, {{"midtones-red", "20"}}, nullptr},
    {"ColorEqualization", 16550, {{"saturation-at-120", "50"}}, nullptr},
    {"Median", 16110, {{"radius", "2"}}, Replaced<MedianFilterImage, 2>},
    {"Despeckle", 16130, {}, Replaced<DespeckleImage>},
    {"AddNoise", 16100, {{"distribution", "gaussian"}}, Replaced<AddNoiseImage, GaussianNoise>},
    {"Emboss", 16420, {}, Replaced<EmbossImage, 1, 1>},
    {"TraceContour", 16410, {}, nullptr},
    {"Maximum", 16510, {{"radius", "4"}}, nullptr},
    {"Average", 16030, {{"radius", "4"}}, nullptr},
    {"Clouds", 16200, {}, nullptr},
    {"Fill", 16040, {{"opacity", "50"}}, nullptr},
    {"Blur", 16000, {}, nullptr},
    {"SharpenMore", 16310, {}, Replaced<SharpenImage, 1, 1>},
    {"GaussianBlur", 16020, {{"radius", "4"}}, Replaced<BlurImage, 0, 4>},
    {"UnsharpMask", 16330, {{"radius", "2"}}, Replaced<UnsharpMaskImage, 0, 2, 1, 0>},
    {"HighPass", 16530, {{"radius", "4"}}, nullptr},
    {"Custom", 16500, {}, Replaced<ConvolveImage, 5, kKernel>},
    {"MotionBlur", 18248, {{"direction", "30"}, {"distance", "40"}}, Replaced<MotionBlurImage, 20, 10, 30>},
    {"MotionBlurAcross", 18248, {{"distance", "40"}}, nullptr},
    {"MotionBlurUp", 18248, {{"direction", "90"}, {"distance", "40"}}, nullptr},
    {"RadialBlur", 18249, {}, nullptr},
    {"ZoomBlur", 18250, {}, nullptr},
    {"Offset", 16540, {{"horizontal", "1000"}, {"vertical", "700"}}, Replaced<RollImage, 1000, 700>},
    {"Solarize", 16400, {}, [](Image* image) { SolarizeImage(image, MaxRGB / 2); }},
    {"DeInterlace", 16600, {}, nullptr},
    {"Ripple", 18247, {}, nullptr},
    {"Spherize", 16430, {}, nullptr},
    {"Twirl", 17247, {}, Replaced<SwirlImage, 90>},
    {"Wheel", 16210, {}, nullptr},
};

// A smooth picture with some noise, as photographs are.
std::vector<uint8_t> MakePixels() {
    std::vector<uint8_t> pixels(size_t(kHeight) * kWidth * 3);
    std::minstd_rand random;
    size_t next = 0;
    for (int32_t row = 0; row < kHeight; ++row)
        for (int32_t column = 0; column < kWidth; ++column)
            for (const int32_t level : {row / 16, column / 24, (row + column) / 40})
                pixels[next++] = uint8_t(level + (random() >> 16) % 6);
    return pixels;
}

void RunFilter(benchmark::State& state, const Comparison& comparison) {
    Application application;
    application.LoadModules({MODULE_FOLDER "/pixelfx.ZVT"});
    constexpr OwnerCode kModule = FourCC("filt");
    AnyBlock parameters;
    for (const auto& [name, value] : comparison.settings) {
        FilterParameterChange change{comparison.filter, parameters, name, value, kNoError};
        application.Send(kModule, kMsgSetFilterParameter, &change);
        parameters = change.parameters;
    }
    PluginEntryRequest request{comparison.filter, nullptr};
    application.Send(kModule, kMsgGetPluginEntry, &request);

    const HostServices& services = *hostGlobals->hostServices;
    ImageRef image;
    services.imageDocs->NewImageDoc(kRgbMode, kHeight, kWidth, false, &image);
    const std::vector<uint8_t> pixels = MakePixels();
    const PixelRect all{0, 0, kHeight, kWidth};
    for (int32_t plane = 0; plane < 3; ++plane)
        services.channels->WriteChannelRect(image->channels[plane].channel, &all, pixels.data() + plane,
                                            3 * kWidth, 3);
    const DocumentRef document = OpenPaintDocument(image);
    EditPaintDocument(document);
    const auto filter = [&] {
        FilterSetup setup;
        setup.entry = reinterpret_cast<FilterEntry>(request.entry);
        setup.parameters = &parameters;
        FilterRun run(document, setup);
        if (run.Run() != kNoError) state.SkipWithError("the filter failed");
    };
    filter(); // the first run also waits for memory
    for (auto _ : state) filter();
    EditPaintDocument({});
    ClosePaintDocument(document);
    services.imageDocs->DisposeImageDoc(image);
}

void RunMagick(benchmark::State& state, const Comparison& comparison) {
    InitializeMagick(nullptr);
    ExceptionInfo exception;
    GetExceptionInfo(&exception);
    const std::vector<uint8_t> pixels = MakePixels();
    for (auto _ : state) {
        state.PauseTiming(); // a picture that was filtered already may be less work
        Image* image = ConstituteImage(kWidth, kHeight, "RGB", CharPixel, pixels.data(), &exception);
        state.ResumeTiming();
        comparison.magick(image);
        state.PauseTiming();
        DestroyImage(image);
        state.ResumeTiming();
    }
    DestroyExceptionInfo(&exception);
}

const bool registered = [] {
    for (const Comparison& comparison : kComparisons) {
        const std::string name = comparison.name;
        benchmark::RegisterBenchmark(name.c_str(), RunFilter, comparison)
            ->Unit(benchmark::kMillisecond)
            ->UseRealTime();
        if (comparison.magick)
            benchmark::RegisterBenchmark((name + "/GraphicsMagick").c_str(), RunMagick, comparison)
                ->Unit(benchmark::kMillisecond)
                ->UseRealTime();
    }
    return true;
}();
} // namespace

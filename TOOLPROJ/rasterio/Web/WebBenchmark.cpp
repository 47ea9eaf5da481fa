// A photograph of 12 megapixels from a PPM file to JPEG and GIF: through the Image IO suite, and with other
// programs. Each runs in a process of its own, whose time and memory are measured.
#include "Platform/Host/Application.h"
#include "TOOLPROJ/rasterio/Testing/Suites.h"

#include <benchmark/benchmark.h>
#include <chrono>
#include <filesystem>
#include <fstream>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {
constexpr int32_t kWidth = 4000, kHeight = 3000;

std::string Folder() {
    return std::filesystem::temp_directory_path() / "web-benchmark/";
}

std::string OutputOf(const std::string& command) {
    std::string output;
    FILE* pipe = popen(("cd " + Folder() + " && " + command).c_str(), "r");
    for (int c; (c = std::fgetc(pipe)) != EOF;) output += char(c);
    pclose(pipe);
    return output;
}

// With the grain that a camera would give it.
void MakePhotograph() {
    if (std::filesystem::create_directory(Folder()))
        OutputOf("gm convert " + std::filesystem::absolute("Samples/lake.jpg").string() +
                 " -resize 4000x3000! -operator All Noise-Gaussian 1% photo.ppm");
}

bool ExportWithModule(const std::string& name) {
    Application application;
    application.LoadModules({MODULE_FOLDER "/rasterio.ZVT"});
    ImageRef image;
    hostGlobals->hostServices->imageDocs->NewImageDoc(kRgbMode, kHeight, kWidth, false, &image);
    std::ifstream file(Folder() + "photo.ppm", std::ios::binary);
    std::string row(size_t(kWidth) * 3, 0);
    file.seekg(-int64_t(row.size()) * kHeight, std::ios::end);
    for (int32_t y = 0; y < kHeight; ++y) {
        file.read(row.data(), int64_t(row.size()));
        const PixelRect rect{y, 0, y + 1, kWidth};
        for (size_t i = 0; i < 3; ++i)
            hostGlobals->hostServices->channels->WriteChannelRect(image->channels[i].channel, &rect, &row[i],
                                                                  0, 3);
    }
    rusage before, after;
    getrusage(RUSAGE_SELF, &before);
    const auto start = std::chrono::steady_clock::now();
    const Status status = ExportToFile(
        image, name.ends_with("gif") ? GifRequest({.interlaced = 0}) : JpegRequest(), Folder() + name);
    getrusage(RUSAGE_SELF, &after);
    std::ofstream(Folder() + "suite")
        << std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count() << ' '
        << double(after.ru_maxrss - before.ru_maxrss) / 1000;
    return status == kNoError;
}

// Without a command it is the module's turn.
void Encode(benchmark::State& state, const std::string& name, const char* command) {
    MakePhotograph();
    if (name == "cjpeg.jpg") // takes the module's tables
        OutputOf("djpeg -verbose -verbose module.jpg 2>&1 >/dev/null | grep -A8 'Define Quant' | grep '^ ' "
                 ">tables");
    rusage usage{};
    for (auto _ : state) {
        const auto start = std::chrono::steady_clock::now();
        const pid_t child = fork();
        if (child == 0 && !command) _exit(ExportWithModule(name) ? 0 : 1);
        if (child == 0 && chdir(Folder().c_str()) == 0) execlp("sh", "sh", "-c", command, nullptr);
        int status;
        wait4(child, &status, 0, &usage);
        if (status != 0) return state.SkipWithError("not encoded");
        state.SetIterationTime(
            std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    }
    if (!command)
        std::ifstream(Folder() + "suite") >> state.counters["suite_ms"].value >>
            state.counters["suite_MB"].value;
    state.counters["peak_MB"] = double(usage.ru_maxrss) / 1000;
    state.counters["bytes"] = double(std::filesystem::file_size(Folder() + name));
    state.counters["dB"] =
        std::stod(OutputOf("gm compare -metric PSNR photo.ppm " + name + " | awk '/Total/ {print $2}'"));
}

#define ENCODE(label, name, command)                                                                         \
    BENCHMARK_CAPTURE(Encode, label, name, command)->UseManualTime()->Unit(benchmark::kMillisecond)
ENCODE(Jpeg_module, "module.jpg", nullptr);
ENCODE(Jpeg_cjpeg, "cjpeg.jpg", "cjpeg -optimize -qtables tables -quality 50 -outfile cjpeg.jpg photo.ppm");
ENCODE(Gif_module, "module.gif", nullptr);
ENCODE(Gif_recoded, "recoded.gif", "gifsicle -O3 module.gif -o recoded.gif");
ENCODE(Gif_pnmquant, "pnmquant.ppm", "pnmquant 256 photo.ppm >pnmquant.ppm 2>/dev/null");
ENCODE(Gif_GraphicsMagick, "gm.gif", "gm convert photo.ppm -colors 256 gm.gif");
} // namespace

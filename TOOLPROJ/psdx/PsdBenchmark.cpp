// Reading 24 megapixels in three layers, here and with ImageMagick. Memory is the peak, in megabytes.
#include "Platform/Host/Application.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Output/Export/Formats.h"

#include <benchmark/benchmark.h>
#include <cstdlib>
#include <filesystem>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {
const std::string& Sample() {
    static const std::string path = (std::filesystem::temp_directory_path() / "orvane-layers.psd").string();
    const std::string make =
        "convert Samples/lake.jpg -scale 6000x4000! -alpha set -depth 8 -duplicate 3 -compress RLE ";
    if (!std::filesystem::exists(path) && std::system((make + path).c_str()) != 0) std::abort();
    return path;
}

// In a process of its own, for the peak; the time is that of the processor.
void Measure(benchmark::State& state, void (*read)(const std::string& path)) {
    const std::string& path = Sample();
    for ([[maybe_unused]] auto each : state) {
        const pid_t child = fork();
        if (child == 0) read(path);
        int status = 0;
        rusage usage{};
        wait4(child, &status, 0, &usage);
        if (status != 0) state.SkipWithError("The file wasn't read.");
        state.SetIterationTime(double(usage.ru_utime.tv_sec + usage.ru_stime.tv_sec) +
                               double(usage.ru_utime.tv_usec + usage.ru_stime.tv_usec) / 1e6);
        state.counters["memory"] = double(usage.ru_maxrss) / 1024;
    }
}

void ReadHere(const std::string& path) {
    Application application;
    application.LoadModules({MODULE_FOLDER "/psdx.ZVT"});
    _exit(OpenFile(path).Succeeded() ? 0 : 1);
}

void ReadWithImageMagick(const std::string& path) {
    execlp("convert", "convert", (path + "[1-3]").c_str(), "null:", nullptr);
    _exit(1);
}

BENCHMARK_CAPTURE(Measure, Orvane, ReadHere)->UseManualTime()->Iterations(3)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Measure, ImageMagick, ReadWithImageMagick)
    ->UseManualTime()
    ->Iterations(3)
    ->Unit(benchmark::kMillisecond);
} // namespace

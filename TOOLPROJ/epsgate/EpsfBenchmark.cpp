// Placing a file of 100 megabytes: the time, and by how many times its size the peak of memory grows.
#include "Platform/Host/Application.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Output/Export/Formats.h"

#include <benchmark/benchmark.h>
#include <filesystem>
#include <fstream>
#include <sys/resource.h>

namespace {
double PeakBytes() {
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    return double(usage.ru_maxrss) * 1024;
}

void Place(benchmark::State& state) {
    const std::string path = (std::filesystem::temp_directory_path() / "orvane-large.eps").string();
    {
        std::ofstream file(path);
        file << "%!PS-Adobe-3.0 EPSF-3.0\n%%BoundingBox: 0 0 100 100\n%%EndComments\n";
        for (int i = 0; i < 4'000'000; ++i) file << "0 0 moveto 100 10 lineto\n";
    }
    Application application;
    application.LoadModules({MODULE_FOLDER "/epsgate.ZVT"});
    host->NewDocumentOfKind(kDocumentIllustration);
    const double before = PeakBytes();
    for ([[maybe_unused]] auto each : state)
        if (!PlaceFile(path).Succeeded()) state.SkipWithError("The file wasn't placed.");
    state.counters["sizes"] = (PeakBytes() - before) / double(std::filesystem::file_size(path));
    std::filesystem::remove(path);
}
BENCHMARK(Place)->Iterations(1)->Unit(benchmark::kMillisecond);
} // namespace

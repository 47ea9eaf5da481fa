// Reading PDF pages with ever more paths. The pages stay in the folder for temporary files, for other
// programs to be timed on.
#include "Platform/Host/Application.h"
#include "Platform/Host/Output/Export/Formats.h"

#include <benchmark/benchmark.h>
#include <filesystem>
#include <fstream>
#include <random>
#include <sstream>

namespace {
// Small curved shapes in many colours, filled and stroked by turns.
std::string WritePage(int64_t paths) {
    std::minstd_rand random;
    std::ostringstream content;
    for (int64_t i = 0; i < paths; ++i) {
        const auto x = random() % 590, y = random() % 770;
        for (int part = 0; part < 3; ++part) content << double(random() % 9) / 8 << ' ';
        content << (i % 2 ? "rg " : "RG ") << x << ' ' << y << " m " << x + 10 << ' ' << y << ' ' << x + 20
                << ' ' << y + 5 << ' ' << x + 15 << ' ' << y + 15 << " c " << x << ' ' << y + 18
                << (i % 2 ? " l f\n" : " l S\n");
    }
    const std::string objects[] = {"<</Type/Catalog/Pages 2 0 R>>", "<</Type/Pages/Count 1/Kids[3 0 R]>>",
                                   "<</Type/Page/Parent 2 0 R/MediaBox[0 0 612 792]/Contents 4 0 R>>",
                                   "<</Length " + std::to_string(content.view().size()) + ">>stream\n" +
                                       content.str() + "\nendstream"};
    const std::string path =
        std::filesystem::temp_directory_path() / ("paths-" + std::to_string(paths) + ".pdf");
    std::ofstream file(path);
    std::string table = "xref\n0 5\n0000000000 65535 f \n";
    file << "%PDF-1.4\n";
    for (size_t i = 0; i < std::size(objects); ++i) {
        table += std::to_string(10'000'000'000 + file.tellp()).substr(1) + " 00000 n \n";
        file << i + 1 << " 0 obj\n" << objects[i] << "\nendobj\n";
    }
    const auto tableAt = file.tellp();
    file << table << "trailer<</Root 1 0 R/Size 5>>\nstartxref\n" << tableAt << "\n%%EOF\n";
    return path;
}

void ReadPaths(benchmark::State& state) {
    const std::string path = WritePage(state.range(0));
    for (auto _ : state) {
        Application application;
        application.LoadModules({MODULE_FOLDER "/Import.ZVT"});
        if (!OpenFile(path).Succeeded()) state.SkipWithError("The page wasn't read.");
    }
    state.SetItemsProcessed(state.iterations() * state.range(0));
}
} // namespace

BENCHMARK(ReadPaths)->RangeMultiplier(10)->Range(1000, 100000)->Unit(benchmark::kMillisecond);

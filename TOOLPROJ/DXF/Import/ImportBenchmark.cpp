// Reading drawings of growing size.
#include "Platform/Host/Application.h"
#include "Platform/Host/Export/Formats.h"

#include <benchmark/benchmark.h>
#include <filesystem>
#include <fstream>
#include <string>

namespace {
std::string Group(int code, const std::string& value) {
    return std::to_string(code) + "\n" + value + "\n";
}
std::string Group(int code, double value) {
    return Group(code, std::to_string(value));
}

// Lines, arcs and triangles in rows, on 20 layers.
std::string WriteDrawing(int64_t count) {
    const std::string path = std::filesystem::temp_directory_path() / "benchmark.dxf";
    std::ofstream file(path);
    file << "0\nSECTION\n2\nHEADER\n9\n$EXTMAX\n10\n3000\n20\n4000\n0\nENDSEC\n0\nSECTION\n2\nENTITIES\n";
    for (int64_t index = 0; index < count; ++index) {
        const double x = double(index % 300) * 10, y = double(index / 300) * 10;
        const std::string layer = Group(8, "LAYER" + std::to_string(index % 20));
        if (index % 3 == 0)
            file << Group(0, "LINE") << layer << Group(10, x) << Group(20, y) << Group(11, x + 8)
                 << Group(21, y + 8);
        if (index % 3 == 1)
            file << Group(0, "ARC") << layer << Group(10, x) << Group(20, y) << Group(40, 4)
                 << Group(50, 30.0) << Group(51, 200.0);
        if (index % 3 == 2) {
            file << Group(0, "POLYLINE") << layer << Group(70, "1");
            for (const int corner : {0, 1, 2})
                file << Group(0, "VERTEX") << Group(10, x + 4 * corner) << Group(20, y + 8 * (corner % 2));
            file << Group(0, "SEQEND");
        }
    }
    file << "0\nENDSEC\n0\nEOF\n";
    return path;
}

void ReadDrawing(benchmark::State& state) {
    const std::string path = WriteDrawing(state.range(0));
    for (auto _ : state) {
        Application application;
        application.LoadModules({MODULE_FOLDER "/DXF.ZVT"});
        if (!OpenFile(path).Succeeded()) state.SkipWithError("not read");
    }
    state.SetItemsProcessed(state.iterations() * state.range(0));
    std::filesystem::remove(path);
}
BENCHMARK(ReadDrawing)->RangeMultiplier(10)->Range(1000, 100000)->Unit(benchmark::kMillisecond);
} // namespace

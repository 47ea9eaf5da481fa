// Reading drawings of growing size.
#include "Platform/Host/Application.h"
#include "Platform/Host/Output/Export/Formats.h"

#include <benchmark/benchmark.h>
#include <filesystem>
#include <fstream>
#include <string>
#include <sys/resource.h>

namespace {
std::string Group(int code, const std::string& value) {
    return std::to_string(code) + "\n" + value + "\n";
}
std::string Group(int code, double value) {
    return Group(code, std::to_string(value));
}

using Writer = void (*)(std::ostream& file, int64_t index, double x, double y);

// Lines, arcs and triangles by turns, on 20 layers.
void WriteShape(std::ostream& file, int64_t index, double x, double y) {
    const std::string layer = Group(8, "LAYER" + std::to_string(index % 20));
    if (index % 3 == 0)
        file << Group(0, "LINE") << layer << Group(10, x) << Group(20, y) << Group(11, x + 8)
             << Group(21, y + 8);
    if (index % 3 == 1)
        file << Group(0, "ARC") << layer << Group(10, x) << Group(20, y) << Group(40, 4) << Group(50, 30)
             << Group(51, 200);
    if (index % 3 == 2) {
        file << Group(0, "POLYLINE") << layer << Group(70, "1");
        for (const int corner : {0, 1, 2})
            file << Group(0, "VERTEX") << Group(10, x + 4 * corner) << Group(20, y + 8 * (corner % 2));
        file << Group(0, "SEQEND");
    }
}

void WriteText(std::ostream& file, int64_t index, double x, double y) {
    file << Group(0, "TEXT") << Group(8, "TEXTS") << Group(10, x) << Group(20, y) << Group(40, 5)
         << Group(1, std::to_string(index));
}

// Blocks are read anew for each insert.
void WriteInsert(std::ostream& file, int64_t, double x, double y) {
    file << Group(0, "INSERT") << Group(8, "PARTS") << Group(2, "PART") << Group(10, x) << Group(20, y);
}

std::string PartBlock() {
    return Group(0, "BLOCK") + Group(2, "PART") + Group(0, "LINE") + Group(11, 4.0) + Group(0, "CIRCLE") +
           Group(40, 3.0) + Group(0, "ENDBLK");
}

std::string Section(const std::string& name, const std::string& groups) {
    return Group(0, "SECTION") + Group(2, name) + groups + Group(0, "ENDSEC");
}

// A drawing of 3000 units, in rows.
std::string WriteDrawing(int64_t count, Writer write) {
    const std::string path = std::filesystem::temp_directory_path() / "benchmark.dxf";
    std::ofstream file(path);
    file << Section("HEADER", Group(9, "$EXTMAX") + Group(10, 3000.0) + Group(20, 4000.0))
         << Section("BLOCKS", PartBlock()) << Group(0, "SECTION") << Group(2, "ENTITIES");
    for (int64_t index = 0; index < count; ++index)
        write(file, index, double(index % 300) * 10, double(index / 300) * 10);
    file << Group(0, "ENDSEC") << Group(0, "EOF");
    return path;
}

// The most that the process has used so far.
double PeakMegabytes() {
    rusage usage;
    getrusage(RUSAGE_SELF, &usage);
    return double(usage.ru_maxrss) / 1024;
}

void ReadDrawing(benchmark::State& state, Writer write) {
    const std::string path = WriteDrawing(state.range(0), write);
    for (auto _ : state) {
        Application application;
        application.LoadModules({MODULE_FOLDER "/DXF.ZVT"});
        if (!OpenFile(path).Succeeded()) state.SkipWithError("not read");
    }
    state.SetItemsProcessed(state.iterations() * state.range(0));
    state.counters["peak_MB"] = PeakMegabytes();
    std::filesystem::remove(path);
}
#define READ(write)                                                                                          \
    BENCHMARK_CAPTURE(ReadDrawing, write, write)                                                             \
        ->RangeMultiplier(10)                                                                                \
        ->Range(1000, 100000)                                                                                \
        ->Unit(benchmark::kMillisecond)
READ(WriteShape);
READ(WriteText);
READ(WriteInsert);
} // namespace

// How the time of a cut grows, how it compares with Clipper's, and how many random cuts come out right.
#include "TOOLPROJ/Knife/Testing/RandomCuts.h"

#include <benchmark/benchmark.h>

using namespace knife;

namespace {

const std::vector<Point> kStroke = {{-20, 250}, {200, 330}, {400, 260}, {620, 340}};

std::vector<Point> WavyRing(int64_t count, double roughness) {
    std::mt19937 random(1);
    std::vector<Point> points;
    for (int i = 0; i < count; ++i) {
        const double turns = double(i) / double(count),
                     jitter = roughness * double(random() % 1000) / double(count);
        points.push_back(Point{300, 300} + Heading(turns) * (240 + 30 * Heading(9 * turns).y + jitter));
    }
    return points;
}

BezierPathSet SmoothPolygon(int64_t segments) {
    return Polygon(WavyRing(segments, 0));
}
BezierPathSet RoughPolygon(int64_t segments) {
    return Polygon(WavyRing(segments, 10));
}
BezierPathSet RoughCurve(int64_t segments) {
    return Spline(WavyRing(segments, 10), true);
}

// The stroke cuts off every tooth.
BezierPathSet Comb(int64_t segments) {
    std::vector<Point> points{{600, 600}, {0, 600}};
    for (int i = 0; i < segments - 2; ++i)
        points.push_back({600.0 * i / double(segments), i % 2 ? 100.0 : 500.0});
    return Polygon(points);
}

BezierPathSet Sieve(int64_t segments) {
    const int across = static_cast<int>(std::sqrt(segments / 4));
    const double step = 590.0 / across;
    BezierPathSet sieve = Square(0, 0, 600);
    for (int i = 0; i < across * across; ++i)
        sieve = std::move(sieve) + Square(5 + i % across * step, 5 + i / across * step, step / 2);
    return sieve;
}

void Knife(benchmark::State& state, BezierPathSet (*make)(int64_t)) {
    const BezierPathSet shape = make(state.range()), stroke = Spline(kStroke, false);
    for (auto _ : state) {
        const Cut cut = CutOutline(shape, stroke);
        if (cut.pieces.empty()) state.SkipWithError("not cut");
    }
}

// Both sides of the stroke, which takes two operations.
void Clipper(benchmark::State& state, BezierPathSet (*make)(int64_t)) {
    const ClipperLib::Paths shape = ToClipper(make(state.range()), kFlatness);
    ClipperLib::Paths side = ToClipper(Spline(kStroke, false), 0.1);
    const ClipperLib::Path around = ToClipper(Polyline({{620, 700}, {-20, 700}}), 1).front();
    side.front().insert(side.front().end(), around.begin(), around.end());
    for (auto _ : state)
        for (const auto operation : {ClipperLib::ctIntersection, ClipperLib::ctDifference})
            benchmark::DoNotOptimize(Clip(operation, shape, side));
}

void Survey(benchmark::State& state) {
    RandomCuts cases(1);
    for (auto _ : state) {
        const RandomCut next = cases.Next();
        const Cut cut = CutOutline(next.shape, next.stroke);
        const bool isWrong = cut.code == kEngineDone && !CheckPieces(next, cut.pieces).empty();
        state.counters["wrong"] += isWrong;
        state.counters["moved"] += cut.attempts > 1;
        state.counters["refused"] += cut.code != kEngineDone;
        state.counters["cut"] += !cut.pieces.empty();
    }
}

void Sizes(benchmark::internal::Benchmark* benchmark) {
    benchmark->Arg(2000)->Arg(20000)->Unit(benchmark::kMillisecond);
}

BENCHMARK_CAPTURE(Knife, smooth, SmoothPolygon)->Apply(Sizes);
BENCHMARK_CAPTURE(Clipper, smooth, SmoothPolygon)->Apply(Sizes);
BENCHMARK_CAPTURE(Knife, rough, RoughPolygon)->Apply(Sizes);
BENCHMARK_CAPTURE(Clipper, rough, RoughPolygon)->Apply(Sizes);
BENCHMARK_CAPTURE(Knife, curve, RoughCurve)->Apply(Sizes);
BENCHMARK_CAPTURE(Knife, comb, Comb)->Apply(Sizes);
BENCHMARK_CAPTURE(Knife, sieve, Sieve)->Apply(Sizes);
BENCHMARK(Survey)->Iterations(10000)->Unit(benchmark::kMillisecond);

} // namespace

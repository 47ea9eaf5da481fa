#include "Platform/Host/Ground/Blocks/Heap.h"

#include <benchmark/benchmark.h>
#include <cstdlib>
#include <cstring>
#include <vector>

static void* Plain(int64_t size) {
    return std::malloc(size_t(size));
}

// Blocks of one size that live a while, as records and tiles do.
template <class Block, Block Allocate(int64_t), void Free(Block)>
static void MakeAndFree(benchmark::State& state) {
    std::vector<Block> blocks(1000);
    size_t next = 0;
    for (auto _ : state) {
        Free(blocks[next]);
        blocks[next] = Allocate(state.range(0));
        benchmark::DoNotOptimize(blocks[next]);
        next = next * 7 % 997 + 1;
    }
    for (const Block& block : blocks) Free(block);
}
static void Dispose(AnyBlock block) {
    heap::Dispose(block);
}
BENCHMARK(MakeAndFree<AnyBlock, heap::New, Dispose>)->Name("Blocks")->Arg(40)->Arg(16384)->Arg(200000);
BENCHMARK(MakeAndFree<void*, Plain, std::free>)->Name("malloc")->Arg(40)->Arg(16384)->Arg(200000);

// A table that gets one entry at a time.
static void GrowEntryByEntry(benchmark::State& state) {
    for (auto _ : state) {
        AnyBlock table = heap::New(0);
        for (int64_t count = 1; count <= state.range(0); ++count) table = heap::Resize(table, count * 8);
        heap::Dispose(table);
    }
    state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(GrowEntryByEntry)->Arg(1000)->Arg(1000000);

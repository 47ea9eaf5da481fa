// Work on a page with very many objects. Time per object must not grow with their number.
#include "Platform/Host/BuildTables.h"
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Documents/Documents.h"
#include "Platform/Host/Document/Objects/Model.h"
#include "Platform/Host/Document/Objects/ObjectAttributes.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Selection.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"

#include <benchmark/benchmark.h>

namespace {
std::vector<ObjectRef> Fill(int64_t count) {
    BuildTables();
    NewDocumentOfKind(kDocumentIllustration);
    std::vector<ObjectRef> objects;
    for (int64_t i = 0; i < count; ++i) {
        const ObjectRef object = NewObject();
        SetObjectKind(kObjKindRect, object);
        const Fixed at = Fixed(i % 500) * kFixedOne;
        const FixedRect frame{at, at, at + kFixedOne, at + kFixedOne};
        SetObjectFrame(object, &frame);
        ColorSpec color;
        MakeColorFromRGB({uint16_t(i % 100), 0, 0}, &color);
        SetObjectFill(object, kFillColor, &color, sizeof(color), "");
        InsertObject(object);
        objects.push_back(object);
    }
    return objects;
}

void Make(benchmark::State& state) {
    for (auto _ : state) {
        Fill(state.range(0));
        state.PauseTiming();
        ResetHostState();
        state.ResumeTiming();
    }
    state.SetItemsProcessed(state.iterations() * state.range(0));
}

template <class Work> void OnEach(benchmark::State& state, Work work) {
    const std::vector<ObjectRef> objects = Fill(state.range(0));
    for (auto _ : state)
        for (const ObjectRef object : objects) work(object);
    state.SetItemsProcessed(state.iterations() * state.range(0));
    ResetHostState();
}

void Move(benchmark::State& state) {
    OnEach(state, [](ObjectRef object) { MoveObjectBy(object, 1, 1); });
}
void FindAndRestack(benchmark::State& state) {
    OnEach(state, [](ObjectRef object) {
        host->SetObjectStackIndex(object, host->GetObjectStackIndex(object) / 2);
    });
}

void SelectGroupAndDelete(benchmark::State& state) {
    for (auto _ : state) {
        state.PauseTiming();
        const std::vector<ObjectRef> objects = Fill(state.range(0));
        state.ResumeTiming();
        for (const ObjectRef object : objects) AddToSelection(object);
        DeselectAll();
        const ObjectRef group = NewGroupObject();
        for (const ObjectRef object : objects) InsertGroupMember(group, object, -1);
        for (const ObjectRef object : objects) AddToSelection(object);
        for (const ObjectRef object : objects) DisposeObject(object);
        state.PauseTiming();
        ResetHostState();
        state.ResumeTiming();
    }
    state.SetItemsProcessed(state.iterations() * state.range(0));
}
} // namespace

BENCHMARK(Make)->Arg(1000)->Arg(100000)->Unit(benchmark::kMillisecond);
BENCHMARK(Move)->Arg(1000)->Arg(100000)->Unit(benchmark::kMillisecond);
BENCHMARK(FindAndRestack)->Arg(1000)->Arg(100000)->Unit(benchmark::kMillisecond);
BENCHMARK(SelectGroupAndDelete)->Arg(1000)->Arg(100000)->Unit(benchmark::kMillisecond);

// Documents with very many objects and two links for every five of them. Time per object must not grow with
// their number.
#include "Platform/Host/BuildTables.h"
#include "Platform/Host/Document/Documents/Documents.h"
#include "Platform/Host/Document/Links/Links.h"
#include "Platform/Host/Document/Objects/Model.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Selection.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Output/Export/Formats.h"

#include <benchmark/benchmark.h>
#include <filesystem>
#include <unistd.h>

namespace {
constexpr OwnerCode kOwner = FourCC("test");

// Half of the links meet in one object, and one more link holds all objects: the hard cases of both sides.
class LargeDocument {
public:
    explicit LargeDocument(benchmark::State& state) : state(state) {
        BuildTables();
        NewDocumentOfKind(kDocumentIllustration);
        std::vector<ObjectRef> objects;
        for (int64_t i = 0; i < state.range(0); ++i) {
            const ObjectRef object = objects.emplace_back(NewObject());
            SetObjectKind(kObjKindRect, object);
            const Fixed v = Fixed(i / 1000) * 2 * kFixedOne, h = Fixed(i % 1000) * 2 * kFixedOne;
            const FixedRect frame{v, h, v + kFixedOne, h + kFixedOne};
            SetObjectFrame(object, &frame);
        }
        for (size_t i = 1; i <= objects.size() * 2 / 5; ++i) {
            const ObjectRef ends[] = {objects[i % 2 ? 0 : i], objects[objects.size() - i]};
            NewObjectLink(2, ends, kOwner, kLinkMessages, nullptr, 0);
        }
        NewObjectLink(int32_t(objects.size()), objects.data(), kOwner, kLinkMessages, nullptr, 1);
        Check(SaveFile(path));
    }
    ~LargeDocument() {
        state.SetItemsProcessed(state.iterations() * state.range(0));
        std::filesystem::remove(path);
        ResetHostState();
    }
    void Check(const FileOutcome& outcome) const {
        if (!outcome.Succeeded()) state.SkipWithError(outcome.message.c_str());
    }

    const std::string path =
        std::filesystem::temp_directory_path() / ("large-" + std::to_string(getpid()) + ".orvane");

private:
    benchmark::State& state;
};

void Save(benchmark::State& state) {
    const LargeDocument document(state);
    for (auto _ : state) document.Check(SaveFile(document.path));
}

void OpenAndClose(benchmark::State& state) {
    const LargeDocument document(state);
    for (auto _ : state) {
        document.Check(OpenFile(document.path));
        CloseDocument(CurrentDocument()->reference);
    }
}

// The object in which the links meet.
void Pick(benchmark::State& state) {
    const LargeDocument document(state);
    document.Check(OpenFile(document.path));
    const ShortPoint point = DocumentToViewPoint({-3 * kFixedOne, 0});
    for (auto _ : state) {
        const ObjectRef object = FindObjectAtPoint(point);
        if (CountObjectLinks(object) < state.range(0) / 5) state.SkipWithError("Another was picked.");
        SelectObject(object, nullptr, false);
    }
}
} // namespace

BENCHMARK(Save)->Arg(10000)->Arg(100000)->Arg(400000)->Unit(benchmark::kMillisecond);
BENCHMARK(OpenAndClose)->Arg(10000)->Arg(100000)->Arg(400000)->Unit(benchmark::kMillisecond);
BENCHMARK(Pick)->Arg(10000)->Arg(100000)->Arg(400000)->Unit(benchmark::kMillisecond);

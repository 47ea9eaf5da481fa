#include "Platform/Host/Document/Images/Filters/Filters.h"

#include "Core/API/FilterParameters.h"
#include "Platform/Host/Document/Images/PaintDocuments.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tools/Modules.h"
#include "Platform/Host/Ground/Tools/PropertyLists.h"

#include <map>

namespace {
// The parameter blocks that filters made, by their property lists. They live on until the host ends.
struct FilterMemory {
    std::map<int32_t, AnyBlock> parameters;
};

// The block of a run that is repeated. Not all settings are recorded, and the kept block may hold those of a
// dialog that was cancelled: in a new one the filter begins with what was confirmed last.
struct RepeatedParameters {
    ~RepeatedParameters() { DisposeBlock(block); }
    AnyBlock block{};
};

Status SetParameters(const PropertyList& list, const FilterOptions& options, AnyBlock& block) {
    for (const auto& [name, value] : options.parameters) {
        FilterParameterChange change{list.id, block, name.c_str(), value.c_str(), kBadParameter};
        CallTool(list.toolIndex, nullptr, kMsgSetFilterParameter, &change);
        block = change.parameters;
        if (change.status != kNoError) return change.status;
    }
    return kNoError;
}
} // namespace

Status RunFilter(PluginRef filter, DocumentRef document, const FilterOptions& options, FilterValues* recorded,
                 ReplacedPixels& replaced) {
    const PropertyList* list = FindPropertyList(filter);
    const PaintDocument* painted = FindPaintDocument(document);
    if (!list || !painted) return kBadParameter;
    if (!list->Supports(painted->info.mode)) return kWrongImageMode;

    FilterSetup setup;
    setup.entry = reinterpret_cast<FilterEntry>(GetPluginEntry(*list));
    if (!setup.entry) return kBadParameter;
    RepeatedParameters repeated;
    setup.parameters =
        options.recorded.empty() ? &State<FilterMemory>().parameters[filter.value] : &repeated.block;
    setup.withDialog = options.withDialog;
    setup.values = options.recorded;
    setup.viewer = options.viewer;
    setup.progress = options.progress ? options.progress : [](int32_t, int32_t) { return !IsUserCancel(); };
    Status status = SetParameters(*list, options, *setup.parameters);
    if (status != kNoError) return status;

    // Filters ask for the document that is being edited.
    const DocumentRef edited = GetPaintEditDocument();
    EditPaintDocument(document);
    {
        FilterRun run(document, setup);
        status = run.Run(&replaced);
        if (recorded) *recorded = run.Recorded();
    }
    EditPaintDocument(edited);
    return status;
}

Status RunFilter(PluginRef filter, ImageRef image, const FilterOptions& options, FilterValues* recorded) {
    ReplacedPixels replaced;
    const DocumentRef document = OpenPaintDocument(image);
    const Status status = RunFilter(filter, document, options, recorded, replaced);
    ClosePaintDocument(document);
    return status;
}

void ShowAboutFilter(PluginRef filter) {
    const PropertyList* list = FindPropertyList(filter);
    const auto entry = list ? reinterpret_cast<FilterEntry>(GetPluginEntry(*list)) : nullptr;
    if (!entry) return;
    FilterRecord record{};
    void* data = nullptr;
    Status status = kNoError;
    entry(kFilterSelectorAbout, &record, &data, &status);
}

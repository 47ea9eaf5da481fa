#include "TOOLPROJ/DXF/Import/Layers.h"

#include "Core/API/ZVTOOL.h"
#include "Platform/Windows/Kernel/CodePages.h"
#include "TOOLPROJ/DXF/Import/TextCodes.h"

#include <algorithm>
#include <strings.h>

namespace {
const PageSuite& Pages() {
    return *hostGlobals->hostServices->pages;
}

void Check(Status status) {
    if (status != kNoError) throw DxfFailure{status};
}

// A new document has an empty layer for the first one. The layers of other documents are the user's.
bool CanTakeCurrentLayer() {
    return dxfDrawing.layers.empty() && !dxfDrawing.isIntoDocument &&
           Pages().CountLayerObjects(Pages().GetCurrentLayer()) == 0;
}

void MakeCurrent(int32_t index) {
    if (index == dxfDrawing.currentLayer) return;
    Check(Pages().SetCurrentLayer(dxfDrawing.layers[size_t(index)].layer));
    dxfDrawing.currentLayer = index;
}
} // namespace

void AddDxfLayer(DxfLayerEntry entry) {
    const PageRef page = Pages().GetCurrentPage();
    entry.isNew = !CanTakeCurrentLayer();
    entry.layer = entry.isNew ? Pages().NewPageLayer(page, Pages().CountPageLayers(page) + 1)
                              : Pages().GetCurrentLayer();
    if (!entry.layer) throw DxfFailure{kOutOfMemory};
    const bool hasCodes = entry.name.find("\\U+") != std::string::npos;
    const bool isWestern = dxfDrawing.stream.codePage != 0; // and not in the machine's own code page
    const std::string name = hasCodes    ? ToUTF8(DecodeDxfText(entry.name))
                             : isWestern ? NameToUTF8(entry.name)
                                         : entry.name;
    Check(Pages().SetLayerName(entry.layer, name.c_str()));
    dxfDrawing.layerColor = entry.color;
    const auto index = int32_t(dxfDrawing.layers.size());
    dxfDrawing.layerNames.emplace(entry.name, index);
    dxfDrawing.layers.push_back(std::move(entry));
    MakeCurrent(index);
}

bool IsDxfDefpoints(const std::string& layerName) {
    return strcasecmp(layerName.c_str(), "DEFPOINTS") == 0;
}

void SelectDxfLayer(const std::string& name) {
    if (name.empty()) {
        if (dxfDrawing.currentLayer < 0) SelectDxfLayer("0");
        return;
    }
    const auto found = dxfDrawing.layerNames.find(name);
    if (found == dxfDrawing.layerNames.end()) {
        DxfLayerEntry entry;
        entry.name = name;
        AddDxfLayer(std::move(entry));
        return;
    }
    MakeCurrent(found->second);
    dxfDrawing.layerColor = dxfDrawing.layers[size_t(found->second)].color;
}

KeptDxfLayer::KeptDxfLayer() : layer(dxfDrawing.currentLayer), color(dxfDrawing.layerColor) {}

KeptDxfLayer::~KeptDxfLayer() {
    dxfDrawing.layerColor = color;
    if (layer < 0 || layer == dxfDrawing.currentLayer) return;
    dxfDrawing.currentLayer = layer;
    Pages().SetCurrentLayer(dxfDrawing.layers[size_t(layer)].layer);
}

bool IsHiddenBesideOther(ObjectRef object, ObjectRef other) {
    const LayerRef layer = Pages().GetObjectLayer(object);
    if (layer == Pages().GetObjectLayer(other)) return false;
    const auto entry = std::ranges::find(dxfDrawing.layers, layer, &DxfLayerEntry::layer);
    return entry != dxfDrawing.layers.end() && !entry->isVisible;
}

void HideDxfLayers() {
    const PageRef page = Pages().GetCurrentPage();
    for (const DxfLayerEntry& entry : dxfDrawing.layers)
        if (!entry.isVisible) Check(Pages().SetLayerVisibleOnPage(page, entry.layer, false));
}

void RemoveDxfLayers() {
    const PageRef page = Pages().GetCurrentPage();
    for (; !dxfDrawing.layers.empty(); dxfDrawing.layers.pop_back()) {
        const DxfLayerEntry& entry = dxfDrawing.layers.back();
        if (entry.isNew && Pages().RemovePageLayer(page, entry.layer) != kNoError) return;
    }
}

int16_t FindDxfLineType(std::string_view name) {
    const auto& types = dxfDrawing.lineTypes;
    const auto found = std::ranges::find(types, name, &DxfLineTypeEntry::name);
    return found == types.end() ? int16_t(-1) : int16_t(found - types.begin());
}

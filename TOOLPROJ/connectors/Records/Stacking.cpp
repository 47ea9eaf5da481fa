#include "TOOLPROJ/connectors/Records/Stacking.h"

#include "TOOLPROJ/connectors/Records/LinkStore.h"
#include "TOOLPROJ/connectors/Records/Record.h"
#include "TOOLPROJ/kits/drafting/Tools.h"

#include <algorithm>
#include <utility>

namespace connectors {

namespace {

bool IsFilled(ObjectRef object) {
    const int16_t kind = host->GetObjectKind(object);
    if (kind <= kObjKindBezier) return host->IsAttributeVisible(host->GetObjectFill(object));
    return kind != kObjKindGroup && !IsConnector(object);
}

ObjectRef OutermostOf(ObjectRef object) {
    const ObjectRef group = host->GetOutermostGroup(object);
    return group == kNoObject ? object : group;
}

// The stacking index of the uppermost ground on which the object lies as a whole; 0 for none.
int32_t GroundOf(ObjectRef object, LayerRef layer) {
    const PageSuite& pages = *hostGlobals->hostServices->pages;
    const FixedRect bounds = PlacedBoundsOf(object);
    const auto isGround = [&](ObjectRef each) {
        return each != object && IsWithin(bounds, PlacedBoundsOf(each)) && IsFilled(each);
    };
    int32_t index = host->GetObjectStackIndex(OutermostOf(object));
    while (index > 0 && std::ranges::none_of(ObjectsWithin(pages.GetNthLayerObject(layer, index)), isGround))
        --index;
    return index;
}

struct Places {
    int32_t lowestObject = INT32_MAX, highestGround = 0;
};

// On the line's layer.
Places PlacesAround(const ConnectorRecord& record) {
    const PageSuite& pages = *hostGlobals->hostServices->pages;
    const LayerRef layer = pages.GetObjectLayer(record.lineObject);
    Places places;
    for (const ObjectRef attached : {record.startObject, record.endObject}) {
        if (!attached || pages.GetObjectLayer(attached) != layer) continue;
        places.lowestObject = std::min(places.lowestObject, host->GetObjectStackIndex(OutermostOf(attached)));
        places.highestGround = std::max(places.highestGround, GroundOf(attached, layer));
    }
    return places;
}

struct KeptPlace {
    ObjectRef line;
    int32_t index;
};

int32_t ExchangePlaces(UndoRef step, UndoAction action, void*) {
    if (action != kUndoStep && action != kRedoStep) return 0;
    auto& kept = *static_cast<KeptPlace*>(host->GetUndoStepData(step));
    const int32_t index = host->GetObjectStackIndex(kept.line);
    host->SetObjectStackIndex(kept.line, std::exchange(kept.index, index));
    return 0;
}

} // namespace

void StackNewLine(const ConnectorRecord& record) {
    const ObjectRef line = record.lineObject;
    const auto [lowestObject, highestGround] = PlacesAround(record);
    const int32_t index = std::min(host->GetObjectStackIndex(line), lowestObject);
    host->SetObjectStackIndex(line, std::max(index, highestGround + 1));
}

void RaiseAboveGrounds(ObjectRef line) {
    if (host->GetEnclosingGroup(line) != kNoObject) return;
    const int32_t index = host->GetObjectStackIndex(line),
                  ground = PlacesAround(RecordOf(line)).highestGround;
    UndoRef step;
    if (index > ground || host->NewUndoStep(&step, ExchangePlaces, sizeof(KeptPlace), kToolCodeConnectors))
        return;
    *static_cast<KeptPlace*>(host->GetUndoStepData(step)) = {line, index};
    host->SetObjectStackIndex(line, ground); // which makes room below
    host->CommitUndoStep(step, kNoError);
}

} // namespace connectors

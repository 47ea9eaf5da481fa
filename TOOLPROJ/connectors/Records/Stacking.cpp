#include "TOOLPROJ/connectors/Records/Stacking.h"

#include "TOOLPROJ/connectors/Records/LinkStore.h"
#include "TOOLPROJ/connectors/Records/Record.h"
#include "TOOLPROJ/kits/drafting/Tools.h"

#include <algorithm>
#include <utility>
#include <vector>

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

struct HeldEnd {
    ObjectRef object;
    ZVFixedPoint point;
};

// Those on the line's layer.
std::vector<HeldEnd> HeldEnds(const ConnectorRecord& record) {
    const auto layerOf = hostGlobals->hostServices->pages->GetObjectLayer;
    std::vector<HeldEnd> ends;
    for (const HeldEnd& end :
         {HeldEnd{record.startObject, record.startPoint}, HeldEnd{record.endObject, record.endPoint}})
        if (end.object && layerOf(end.object) == layerOf(record.lineObject)) ends.push_back(end);
    return ends;
}

// Something larger than the object, on which the end lies. Boxes that only overlap are none.
bool IsGroundOf(const HeldEnd& end, ObjectRef object) {
    FixedRect bounds = PlacedBoundsOf(object);
    const ZVFixedPoint room = SizeOf(bounds), size = SizeOf(PlacedBoundsOf(end.object));
    host->InsetFixedRect(&bounds, kFixedOne, kFixedOne); // not what only touches
    return room.v > size.v && room.h > size.h && host->PointInFixedRect(&end.point, &bounds) &&
           IsFilled(object);
}

// The stacking index of the uppermost object that would hide an end from below what it holds on to, or else
// `lowest`.
int32_t HighestGround(const ConnectorRecord& record, int32_t lowest) {
    const PageSuite& pages = *hostGlobals->hostServices->pages;
    const LayerRef layer = pages.GetObjectLayer(record.lineObject);
    for (const HeldEnd& end : HeldEnds(record))
        for (int32_t index = host->GetObjectStackIndex(OutermostOf(end.object)); index > lowest; --index) {
            const std::vector<ObjectRef> objects = ObjectsWithin(pages.GetNthLayerObject(layer, index));
            if (std::any_of(objects.begin(), std::ranges::find(objects, end.object),
                            [&](ObjectRef each) { return IsGroundOf(end, each); }))
                lowest = index;
        }
    return lowest;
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
    int32_t index = host->GetObjectStackIndex(record.lineObject);
    for (const HeldEnd& end : HeldEnds(record))
        index = std::min(index, host->GetObjectStackIndex(OutermostOf(end.object)));
    host->SetObjectStackIndex(record.lineObject, std::max(index, HighestGround(record, 0) + 1));
}

void RaiseAboveGrounds(ObjectRef line) {
    if (host->GetEnclosingGroup(line) != kNoObject) return;
    const int32_t index = host->GetObjectStackIndex(line), ground = HighestGround(RecordOf(line), index);
    UndoRef step;
    if (ground == index || host->NewUndoStep(&step, ExchangePlaces, sizeof(KeptPlace), kToolCodeConnectors))
        return;
    *static_cast<KeptPlace*>(host->GetUndoStepData(step)) = {line, index};
    host->SetObjectStackIndex(line, ground); // which makes room below
    host->CommitUndoStep(step, kNoError);
}

} // namespace connectors

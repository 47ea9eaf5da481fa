#include "TOOLPROJ/textkit/Module/Module.h"

#include "TOOLPROJ/kits/owners/Owned.h"

#include <algorithm>
#include <span>

namespace textkit {

ModuleState state;

namespace {

constexpr int32_t kFlowBarSetting = 0;

std::span<const ObjectRef> ObjectsOfCall(ListenerRef call) {
    return {static_cast<const ObjectRef*>(host->GetListenerData(call)),
            size_t(host->GetListenerDataSize(call)) / sizeof(ObjectRef)};
}

bool IsInObjectList(ListenerRef call, ObjectRef object) {
    return std::ranges::count(ObjectsOfCall(call), object) > 0;
}

bool StorePreference(OwnerCode type, int32_t id, const void* data, int32_t size) {
    PrefResourceRef entry = host->GetPrefResource(type, id);
    if (!entry) entry = host->NewPrefResource(type, id);
    if (!entry) return false;
    if (host->SetPrefResourceSize(entry, size) != kNoError) {
        host->RemovePrefResource(entry);
        return false;
    }
    host->MoveBytes(data, host->GetPrefResourcePtr(entry), size);
    return true;
}

} // namespace

void WaitingObjects::Add(ObjectRef object, ListenerProc procedure, int32_t priority) {
    if (!pending)
        pending = host->PostDeferredCall(host->NewHandler(procedure), &object, sizeof object, priority);
    else if (!IsInObjectList(pending, object))
        host->AppendDeferredCallData(pending, &object, sizeof object);
}

std::vector<ObjectRef> WaitingObjects::Take(ListenerRef call) {
    pending = {};
    const std::span<const ObjectRef> objects = ObjectsOfCall(call);
    return {objects.begin(), objects.end()};
}

bool FlowBarsShown() {
    const PrefResourceRef entry = host->GetPrefResource(kToolCodeTextkit, kFlowBarSetting);
    const auto* stored = entry ? static_cast<const uint8_t*>(host->GetPrefResourcePtr(entry)) : nullptr;
    return !stored || *stored;
}

void SetFlowBarsShown(bool areShown) {
    const uint8_t value = areShown;
    StorePreference(kToolCodeTextkit, kFlowBarSetting, &value, sizeof value);
}

std::vector<ObjectRef> MembersOf(ObjectRef group) {
    std::vector<ObjectRef> members;
    for (int32_t i = 0, count = host->CountMembers(group); i < count; i++)
        members.push_back(host->GetMember(group, i));
    return members;
}

Status KeepObjects(int16_t operation, const std::vector<ObjectRef>& objects) {
    const OwnedObjectList list(host->NewObjectList());
    if (!list) return kOutOfMemory;
    for (const ObjectRef object : objects)
        if (const Status status = host->AddToObjectList(list.Get(), object)) return status;
    return host->ApplyObjectOperation(operation, list.Get());
}

ListenerRef StartTracking(ListenerProc procedure, const void* data, int32_t size) {
    OwnerCode code = kToolCodeTextkit;
    host->SendToolEvent(kMsgTrackerCancel, &code);
    const ListenerRef tracker = host->NewTracker(procedure, size);
    if (!tracker) return {};
    host->MoveBytes(data, host->GetListenerData(tracker), size);
    if (host->StartTracker(tracker)) return tracker;
    host->DisposeListener(tracker);
    return {};
}

void EndTracking(ListenerRef tracker) {
    host->StopTracker(tracker);
    host->DisposeListener(tracker);
    host->SetStandardCursor();
}

} // namespace textkit

#include "TOOLPROJ/Find/Objects/Inks.h"

#include "Core/API/HostServices.h"
#include "TOOLPROJ/Find/Records.h"
#include "TOOLPROJ/kits/owners/Owned.h"

#include <algorithm>
#include <vector>

namespace {
std::vector<AttributeRef> held;

bool HasInks(const ObjectCriteria& set) {
    return set.penInk || set.fillInk || set.stroke;
}

// A set's attributes travel on a rectangle, which the host knows how to save. Empty for a set without any.
OwnedBlock<char> SavedInks(ObjectCriteria set) {
    OwnedBlock<char> saved;
    if (!HasInks(set)) return saved;
    const FixedRect frame{};
    const OwnedObject carrier(
        hostGlobals->hostServices->objects->NewShapeObject(kObjKindRect, &frame, nullptr));
    host->AssignObjectPen(carrier.Get(), set.penInk);
    host->AssignObjectFill(carrier.Get(), set.fillInk);
    host->AssignObjectLineStyle(carrier.Get(), set.stroke);
    host->SerializeObject(carrier.Get(), saved.Receive());
    return saved;
}

void TakeInks(AnyBlock saved, int32_t number) {
    const OwnedObject carrier(saved ? host->DeserializeObject(saved) : kNoObject);
    ObjectCriteria& set = GetCriteriaList().entries[number];
    set.penInk = set.fillInk = set.stroke = {};
    if (!carrier) return;
    set.penInk = HoldAttribute(host->GetObjectPen(carrier.Get()));
    set.fillInk = HoldAttribute(host->GetObjectFill(carrier.Get()));
    set.stroke = HoldAttribute(host->GetObjectLineStyle(carrier.Get()));
}
} // namespace

AttributeRef HoldAttribute(AttributeRef attribute) {
    if (attribute && std::ranges::find(held, attribute) == held.end())
        host->RetainAttribute(held.emplace_back(attribute));
    return attribute;
}

void ReleaseHeldAttributes() {
    std::ranges::for_each(std::exchange(held, {}), host->ReleaseAttribute);
}

void MeasureCriteriaInks(DocumentDataParams& params) {
    if (params.recordId != kCriteriaRecord) return;
    const ObjectCriteriaList& list = GetCriteriaList();
    if (std::none_of(list.entries + 1, list.entries + list.count + 1, HasInks)) return;
    for (int32_t n = 1; n <= list.count; ++n)
        params.size += int32_t(sizeof(int32_t)) + SavedInks(list.entries[n]).Size();
    params.answered = 1;
}

// For each set a size, and a saved object of that size.
void WriteCriteriaInks(DocumentDataParams& params) {
    params.answered = 1;
    for (int32_t n = 1; n <= GetCriteriaList().count; ++n) {
        const OwnedBlock<char> saved = SavedInks(GetCriteriaList().entries[n]);
        if (host->WriteStreamLong(params.stream, saved.Size())) return;
        if (saved && host->WriteStreamBytes(params.stream, saved, uint32_t(saved.Size()))) return;
    }
    params.succeeded = 1;
}

void ReadCriteriaInks(DocumentDataParams& params) {
    if (params.recordId != kCriteriaRecord) return;
    params.answered = 1;
    for (int32_t n = 1, left = params.size; n <= GetCriteriaList().count && left > 0; ++n) {
        int32_t size = 0;
        OwnedBlock<char> saved;
        if (host->ReadStreamLongInRange(params.stream, &size, 0, left)) return;
        if (size && (saved.Allocate(size) || host->ReadStreamBytes(params.stream, saved, uint32_t(size))))
            return;
        left -= int32_t(sizeof size) + size;
        TakeInks(saved.Get(), n);
    }
    params.succeeded = 1;
}

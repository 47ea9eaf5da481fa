#include "Platform/Host/Document/Objects/Table.h"

#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Objects/Followers.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/State.h"

#include <algorithm>
#include <deque>
#include <new>

namespace {
constexpr int32_t kPageSize = 512;
constexpr int32_t kFirstReference = 2; // 1 is the selection

// Free references rest for a while before they name another object, so that one that a module still holds
// names nothing.
constexpr size_t kRestingReferences = 4096;

struct ObjectTable {
    std::vector<std::unique_ptr<Object[]>> pages;
    int32_t limit = kFirstReference;
    std::deque<int32_t> unused;

    Object& At(int32_t value) { return pages[size_t(value / kPageSize)][size_t(value % kPageSize)]; }
    ~ObjectTable() {
        for (int32_t value = kFirstReference; value < limit; ++value)
            if (At(value).reference) DisposeBlock(At(value).data);
    }
};

int32_t NewReference(ObjectTable& table) {
    if (table.unused.size() > kRestingReferences) {
        const int32_t value = table.unused.front();
        table.unused.pop_front();
        return value;
    }
    if (table.limit / kPageSize == int32_t(table.pages.size()))
        table.pages.push_back(std::make_unique<Object[]>(kPageSize));
    return table.limit++;
}

} // namespace

Object* FindObject(ObjectRef reference) {
    ObjectTable& table = State<ObjectTable>();
    if (reference.value < kFirstReference || reference.value >= table.limit) return nullptr;
    Object& object = table.At(reference.value);
    return object.reference ? &object : nullptr;
}

Object* MakeObject(int16_t kind) try {
    Document* document = CurrentDocument();
    if (!document) return nullptr;
    ObjectTable& table = State<ObjectTable>();
    const int32_t value = NewReference(table);
    Object& object = table.At(value);
    object = {};
    object.reference = {value};
    object.header.kind = kind;
    object.document = document;
    document->record.objectLimit = table.limit;
    return &object;
} catch (const std::bad_alloc&) {
    return nullptr;
}

void FreeObject(Object& object) {
    if (object.IsSelected()) object.document->selection.Remove(object);
    if (OrderOf(object)) LiftObject(object);
    if (object.members)
        while (Object* member = object.members->At(object.members->Count() - 1)) FreeObject(*member);
    TellFollowers(&Follower::ObjectFreed, object);
    FreeState(object);
    State<ObjectTable>().unused.push_back(object.reference.value);
    object = {};
}

void FreeObjectsOf(const Document& document) {
    ObjectTable& table = State<ObjectTable>();
    for (int32_t value = kFirstReference; value < table.limit; ++value)
        if (Object& object = table.At(value); object.reference && object.document == &document)
            FreeObject(object);
}

void ForEachObjectAnywhere(const std::function<void(const Object&)>& visit) {
    ObjectTable& table = State<ObjectTable>();
    for (int32_t value = kFirstReference; value < table.limit; ++value)
        if (const Object& object = table.At(value); object.reference) visit(object);
}

ObjectRef CopyPart(const ObjectState& state, ObjectRef ObjectExtras::*part) {
    const Object* own = state.extras ? FindObject((*state.extras).*part) : nullptr;
    std::vector<ObjectPair> pairs;
    const Object* copy = own ? CopyObject(*own, pairs) : nullptr;
    return copy ? copy->reference : kNoObject;
}

bool CopyState(const ObjectState& state, ObjectState& copy) {
    copy.header = state.header;
    std::copy_n(state.values, 2, copy.values);
    copy.owner = state.owner;
    bool isWhole = true;
    for (const AttributeRef attribute : {copy.header.fill, copy.header.pen, copy.header.lineStyle})
        if (attribute) RetainAttribute(attribute);
    if (state.extras) {
        copy.extras = std::make_unique<ObjectExtras>(*state.extras);
        copy.extras->links.clear();
        if (copy.extras->style) RetainAttribute(copy.extras->style);
        for (const auto part : kObjectParts) {
            (*copy.extras).*part = CopyPart(state, part);
            isWhole = isWhole && ((*copy.extras).*part != kNoObject || !FindObject((*state.extras).*part));
        }
    }
    if (state.contents) copy.contents = state.contents->Copy();
    return isWhole && (!state.data || StoreData(copy, state.data, state.dataSize));
}

void FreeState(ObjectState& state) {
    for (AttributeRef* attribute : {&state.header.fill, &state.header.pen, &state.header.lineStyle})
        SetAttribute(*attribute, {});
    if (state.extras) {
        SetAttribute(state.extras->style, {});
        for (const auto part : kObjectParts)
            if (Object* own = FindObject((*state.extras).*part)) FreeObject(*own);
    }
    if (state.data && state.owner) NoteNamesGone();
    DisposeBlock(state.data);
    state = {};
}

Object* CopyObject(const Object& object, std::vector<ObjectPair>& pairs) {
    Object* copy = MakeObject(object.header.kind);
    if (!copy) return nullptr;
    pairs.push_back({object.reference, copy->reference});
    bool isWhole = CopyState(object, *copy);
    copy->boundsAreStale = object.boundsAreStale;
    if (copy->extras) copy->extras->next = kNoObject;
    if (object.members) {
        copy->members = std::make_unique<ObjectOrder>();
        for (const Object& member : *object.members) {
            Object* copiedMember = isWhole ? CopyObject(member, pairs) : nullptr;
            isWhole = copiedMember;
            if (!isWhole) break;
            copiedMember->group = copy;
            copy->members->Insert(copy->members->Count(), *copiedMember);
        }
    }
    if (isWhole) return copy;
    FreeObject(*copy);
    return nullptr;
}

ObjectExtras& ExtrasOf(Object& object) {
    if (!object.extras) object.extras = std::make_unique<ObjectExtras>();
    return *object.extras;
}

ObjectOrder* OrderOf(const Object& object) {
    return object.place.Order();
}

void PlaceObject(Object& object, ObjectOrder& order, Object* group, int32_t index) {
    order.Insert(index, object);
    object.group = group;
    if (!group) return;
    if (const auto around = PlacedMatrix(*group))
        if (const auto back = Inverse(ToAffine(*around))) ApplyTransformation(object, *back);
    NoteBoundsChanged(object);
}

void LiftObject(Object& object) {
    NoteBoundsChanged(object);
    if (object.group)
        if (const auto around = PlacedMatrix(*object.group)) {
            object.group = nullptr;
            ApplyTransformation(object, ToAffine(*around));
        }
    object.group = nullptr;
    OrderOf(object)->Remove(object);
}

void ListObjects(const ObjectOrder& order, bool isDeep, std::vector<ObjectRef>& list) {
    for (const Object& object : order) {
        list.push_back(object.reference);
        if (isDeep && object.members) ListObjects(*object.members, true, list);
    }
}

int32_t VisitObjects(const std::vector<ObjectRef>& list, int16_t kind, ObjectVisitor visit, void* data) {
    for (const ObjectRef reference : list) {
        const Object* object = FindObject(reference);
        if (!object || (kind && object->header.kind != kind)) continue;
        if (const int32_t result = visit(reference, data)) return result;
    }
    return 0;
}

bool IsInside(const Object& object, const Object& group) {
    for (const Object* around = &object; around; around = around->group)
        if (around == &group) return true;
    return false;
}

bool StoreData(ObjectState& object, const void* data, int32_t size) {
    AnyBlock block = nullptr;
    if (size > 0) {
        if (NewBlock(&block, size) != kNoError) return false;
        if (data)
            std::copy_n(static_cast<const uint8_t*>(data), size,
                        static_cast<uint8_t*>(static_cast<void*>(block)));
    }
    DisposeBlock(object.data);
    object.data = block;
    object.dataSize = size;
    return true;
}

void SetAttribute(AttributeRef& slot, AttributeRef attribute) {
    if (attribute) RetainAttribute(attribute);
    if (slot) ReleaseAttribute(slot);
    slot = attribute;
}

// Making, copying and deleting objects, and their data.
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Objects/Changes.h"
#include "Platform/Host/Document/Objects/Documents.h"
#include "Platform/Host/Document/Objects/Followers.h"
#include "Platform/Host/Document/Objects/ObjectAttributes.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Parts.h"
#include "Platform/Host/Document/Objects/Table.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/Tools/Tools.h"

#include <algorithm>
#include <unordered_map>

ObjectRef NewObject() {
    Object* object = MakeNewObject(0);
    if (!object) return kNoObject;
    if (Layer* layer = object->document->currentLayer)
        PlaceObject(*object, layer->objects, nullptr, layer->objects.Count());
    return object->reference;
}

static void FreeMembers(Object& object) {
    if (!object.members) return;
    while (Object* member = object.members->At(object.members->Count() - 1)) FreeObject(*member);
    object.members = nullptr;
}

Status SetObjectKind(int16_t kind, ObjectRef reference) {
    Object* object = FindObject(reference);
    if (!object) return kBadParameter;
    FreeMembers(*object);
    object->contents = nullptr;
    // Lines and paths have points from the beginning, if only none that show.
    const int32_t size = kind == kObjKindLine                                ? int32_t(sizeof(LineData))
                         : kind == kObjKindPolygon || kind == kObjKindBezier ? int32_t(sizeof(PointList))
                                                                             : 0;
    if (!StoreData(*object, nullptr, size)) return kOutOfMemory;
    std::fill_n(static_cast<uint8_t*>(object->data), size, uint8_t(0));
    if (kind == kObjKindGroup || kind == kObjKindComposite) object->members = std::make_unique<ObjectOrder>();
    object->header.kind = kind;
    if (kind == kObjKindText) { // nothing but its characters shows, unless a frame is asked for
        AssignObjectFill(reference, {});
        AssignObjectPen(reference, {});
        AssignObjectLineStyle(reference, {});
    }
    return kNoError;
}

ObjectRef NewGroupObject() {
    const Object* group = MakeNewObject(kObjKindGroup);
    return group ? group->reference : kNoObject;
}

int16_t InsertObject(ObjectRef reference) {
    Object* object = FindObject(reference);
    if (!object) return -1;
    if (!OrderOf(*object)) {
        Layer* layer = object->document->currentLayer;
        if (!layer) return -1;
        PlaceObject(*object, layer->objects, nullptr, layer->objects.Count());
        InvalidateObject(reference, false);
        NoteDocumentChange();
    }
    const auto isShown = [&](Follower* follower) { return follower->ObjectInserted(*object); };
    return std::ranges::all_of(Followers(), isShown) ? 0 : -1;
}

void DisposeObject(ObjectRef reference) {
    Object* object = FindObject(reference);
    if (!object) return;
    if (object->undoUses > 0) {
        if (OrderOf(*object)) Withdraw(*object);
        object->isWithdrawn = true;
        return;
    }
    TellFollowers(&Follower::ObjectLeaves, *object, true);
    if (OrderOf(*object)) InvalidateObject(reference, true);
    TellFollowers(&Follower::ObjectGone, *object);
    object = FindObject(reference);
    if (!object) return; // somebody who was told has deleted it
    const bool wasSelected = object->IsSelected();
    FreeObject(*object);
    if (wasSelected) SendNotification(kNotifySelectionChanged, nullptr);
}

// A clip path that was copied along clips the copies.
static void ClipByCopies(const std::vector<ObjectPair>& pairs) {
    std::unordered_map<int32_t, ObjectRef> clips;
    for (const auto& [original, copy] : pairs)
        if (IsClippingPath(original)) clips[original.value] = copy;
    if (clips.empty()) return;
    for (const auto& [original, copy] : pairs)
        if (const auto clip = clips.find(GetClipPathObject(original).value); clip != clips.end())
            SetClipPathObject(copy, clip->second);
}

static ObjectRef DuplicateObject(ObjectRef reference) {
    const Object* object = FindObject(reference);
    if (!object) return kNoObject;
    std::vector<ObjectPair> pairs;
    Object* copy = CopyObject(*object, pairs);
    if (!copy) return kNoObject;
    ClipByCopies(pairs);
    TellFollowers(&Follower::ObjectsCopied, pairs);
    return copy->reference;
}

void* GetObjectData(ObjectRef reference) {
    const Object* object = FindObject(reference);
    return object ? static_cast<void*>(object->data) : nullptr;
}

Status GetObjectDataSize(ObjectRef reference, int32_t* size) {
    const Object* object = FindObject(reference);
    *size = object ? object->dataSize : 0;
    return object ? kNoError : kBadParameter;
}

int32_t SetObjectPrivateData(ObjectRef reference, const void* data, int32_t size) {
    Object* object = FindObject(reference);
    if (!object) return kBadParameter;
    if (size < 0) return kBadParameter;
    // Data that is locked stays where it is.
    if (object->locks > 0) {
        if (size != object->dataSize) return kBadParameter;
        if (size > 0 && data != object->data)
            std::copy_n(static_cast<const uint8_t*>(data), size, &object->data[0]);
    } else if (!StoreData(*object, data, size)) {
        return kOutOfMemory;
    }
    MeasureData(*object);
    return 0;
}

static int32_t ResizeObjectData(ObjectRef reference, int32_t size) {
    Object* object = FindObject(reference);
    if (!object) return kBadParameter;
    if (size < 0) return kBadParameter;
    if (object->locks > 0 && size != object->dataSize) return kBadParameter;
    AnyBlock block = object->data;
    if (ResizeBlock(&block, size) != kNoError) return kOutOfMemory;
    object->data = block;
    if (size > object->dataSize)
        std::fill_n(&object->data[object->dataSize], size - object->dataSize, uint8_t(0));
    object->dataSize = size;
    return 0;
}

static void* LockObject(ObjectRef reference) {
    Object* object = FindObject(reference);
    if (!object) return nullptr;
    ++object->locks;
    return object->data;
}

static void UnlockObject(ObjectRef reference) {
    if (Object* object = FindObject(reference); object && object->locks > 0) --object->locks;
}

int32_t ForEachObject(ObjectVisitor visit, void* data, int16_t kind) {
    const Document* document = CurrentDocument();
    if (!document) return 0;
    std::vector<ObjectRef> all;
    for (const auto& layer : document->layers) ListObjects(layer->objects, true, all);
    return VisitObjects(all, kind, visit, data);
}

Object* MakeNewObject(int16_t kind) {
    Object* object = MakeObject(0);
    if (!object) return nullptr;
    // Each comes with a reference, which the object keeps.
    object->header.fill = GetCurrentFill();
    object->header.pen = GetCurrentPen();
    object->header.lineStyle = GetCurrentLineStyle();
    if (!kind || SetObjectKind(kind, object->reference) == kNoError) return object;
    FreeObject(*object);
    return nullptr;
}

void BuildMaking(ObjectProcs& procs) {
    procs.NewObject = NewObject;
    procs.SetObjectKind = SetObjectKind;
    procs.NewGroupObject = NewGroupObject;
    procs.InsertObject = InsertObject;
    procs.DisposeObject = DisposeObject;
    procs.DuplicateObject = DuplicateObject;
    procs.GetObjectData = GetObjectData;
    procs.GetObjectDataSize = GetObjectDataSize;
    procs.SetObjectPrivateData = SetObjectPrivateData;
    procs.ResizeObjectData = ResizeObjectData;
    procs.LockObject = LockObject;
    procs.UnlockObject = UnlockObject;
    procs.ForEachObject = ForEachObject;
}

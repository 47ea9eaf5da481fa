// What is asked about objects, and their names and flags.
#include "Core/API/ToolData.h"
#include "Platform/Host/Document/Objects/Changes.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Parts.h"
#include "Platform/Host/Document/Objects/Table.h"

#include <algorithm>
#include <string_view>
#include <utility>

int16_t GetObjectKind(ObjectRef reference) {
    if (reference == kSelection) return kObjKindGroup;
    const Object* object = FindObject(reference);
    return object ? object->header.kind : int16_t(0);
}

static void ChangeObjectKind(ObjectRef reference, int16_t kind) {
    Object* object = FindObject(reference);
    if (!object) return;
    if (OrderOf(*object)) InvalidateObject(reference, true);
    object->header.kind = kind;
    if ((kind == kObjKindGroup || kind == kObjKindComposite) && !object->members)
        object->members = std::make_unique<ObjectOrder>();
}

int32_t GetObjectInfo(ObjectRef reference, int32_t property) {
    const Object* object = FindObject(reference);
    if (!object) return 0;
    const ObjectExtras* extras = object->extras.get();
    switch (property) {
    case kInfoDataSize:
        return object->dataSize;
    case kInfoOwner:
        return int32_t(object->owner);
    case kInfoFirst:
        return object->values[0];
    case kInfoSecond:
        return object->values[1];
    case kInfoRotationV:
        return extras ? extras->rotationOffset.v : 0;
    case kInfoRotationH:
        return extras ? extras->rotationOffset.h : 0;
    case kInfoStyle:
        return extras ? extras->style.value : 0;
    case kInfoStyleMask:
        return extras ? int32_t(extras->styleMask) : 0;
    case kInfoToolDataSize:
        return extras ? int32_t(extras->toolData.size()) : 0;
    default:
        return 0;
    }
}

void SetObjectInfo(ObjectRef reference, int32_t value, int32_t property) {
    Object* object = FindObject(reference);
    if (!object) return;
    switch (property) {
    case kInfoOwner:
        object->owner = OwnerCode(value);
        break;
    case kInfoFirst:
        object->values[0] = value;
        break;
    case kInfoSecond:
        object->values[1] = value;
        break;
    case kInfoRotationV:
        ExtrasOf(*object).rotationOffset.v = value;
        break;
    case kInfoRotationH:
        ExtrasOf(*object).rotationOffset.h = value;
        break;
    case kInfoStyle:
        SetObjectStyle(reference, {value});
        break;
    case kInfoStyleMask:
        ExtrasOf(*object).styleMask = uint32_t(value);
        break;
    default:
        break;
    }
}

static ObjectHeader* GetObjectHeader(ObjectRef reference) {
    Object* object = FindObject(reference);
    if (!object) return nullptr;
    LocalBounds(*object); // brings those of a group up to date
    return &object->header;
}

uint32_t GetObjectFlags(ObjectRef reference) {
    const Object* object = FindObject(reference);
    return object ? object->header.flags : 0;
}

void SetObjectFlags(ObjectRef reference, uint32_t flags) {
    if (Object* object = FindObject(reference)) object->header.flags = flags;
}

static bool GetObjectName(ObjectRef reference, char* name, int32_t size) {
    const Object* object = FindObject(reference);
    const std::string_view text = object && object->extras ? std::string_view(object->extras->name) : "";
    if (size > 0) name[text.copy(name, size_t(size - 1))] = 0;
    return !text.empty();
}

static void SetObjectName(ObjectRef reference, const char* name) {
    if (Object* object = FindObject(reference)) ExtrasOf(*object).name = name;
}

static bool HasLockedPart(const Object& object) {
    if (object.header.flags & kObjectLocked) return true;
    if (!object.members) return false;
    return std::any_of(object.members->begin(), object.members->end(), HasLockedPart);
}

bool IsObjectLocked(ObjectRef reference) {
    if (reference == kSelection) {
        const Document* document = CurrentDocument();
        return document && std::any_of(document->selection.begin(), document->selection.end(), HasLockedPart);
    }
    const Object* object = FindObject(reference);
    return object && HasLockedPart(*object);
}

bool IsObjectEditLocked(ObjectRef reference) {
    if (IsObjectLocked(reference)) return true;
    const Object* object = FindObject(reference);
    if (!object) return false;
    for (const Object* group = object->group; group; group = group->group)
        if (group->header.flags & kObjectLocked) return true;
    const Layer* layer = LayerOf(*object);
    return layer && layer->isLocked;
}

bool IsObjectShown(ObjectRef reference) {
    const Object* object = FindObject(reference);
    if (!object) return false;
    for (const Object* around = object; around; around = around->group)
        if (!IsDrawn(*around)) return false;
    const Layer* layer = LayerOf(*object);
    const Page* page = object->document->currentPage;
    return layer && std::ranges::any_of(page->layers, [&](const PageLayer& shown) {
               return shown.layer == layer && shown.isVisible;
           });
}

static bool IsObjectSelectable(ObjectRef reference) {
    const Object* object = FindObject(reference);
    return object && IsObjectShown(reference) && !(object->header.flags & kObjectNotSelectable);
}

static bool IsCompositeObject(ObjectRef reference) {
    const Object* object = FindObject(reference);
    return object && PlainKind(*object) == kObjKindComposite;
}

bool IsClippingPath(ObjectRef reference) {
    const Object* object = FindObject(reference);
    return object && object->extras && object->extras->isClipPath;
}

Status SetClipPathObject(ObjectRef reference, ObjectRef path) {
    Object* object = FindObject(reference);
    Object* clip = FindObject(path);
    if (!object || clip == object || (!clip && path != kNoObject)) return kBadParameter;
    ObjectExtras& extras = ExtrasOf(*object);
    if (path != kNoObject && path == extras.clip) return kNoError;
    if (Object* own = FindObject(std::exchange(extras.clip, kNoObject))) FreeObject(*own);
    extras.clipPath = path;
    if (clip) ExtrasOf(*clip).isClipPath = true;
    return kNoError;
}

ObjectRef GetClipPathObject(ObjectRef reference) {
    const Object* object = FindObject(reference);
    if (!object || !object->extras) return kNoObject;
    for (const ObjectRef path : {object->extras->clip, object->extras->clipPath})
        if (const Object* clip = FindObject(path); clip && !clip->isWithdrawn) return path;
    return kNoObject;
}

bool IsRasterObject(ObjectRef reference) {
    const Object* object = FindObject(reference);
    return object && PlainKind(*object) == kObjKindTool && object->owner == kOwnerPaint;
}

// Lenses and live effects are objects of modules that the system doesn't have.
static bool IsOwnedBy(ObjectRef reference, OwnerCode owner) {
    const Object* object = FindObject(reference);
    return object && PlainKind(*object) == kObjKindTool && object->owner == owner;
}
static bool IsLensObject(ObjectRef reference) {
    return IsOwnedBy(reference, FourCC("lens"));
}
static bool IsLiveEffectObject(ObjectRef reference) {
    return IsOwnedBy(reference, FourCC("live"));
}

static int32_t GetObjectStackIndex(ObjectRef reference) {
    const Object* object = FindObject(reference);
    const ObjectOrder* order = object ? OrderOf(*object) : nullptr;
    return order ? order->IndexOf(*object) + 1 : 0;
}

static void SetObjectStackIndex(ObjectRef reference, int32_t position) {
    Object* object = FindObject(reference);
    ObjectOrder* order = object ? OrderOf(*object) : nullptr;
    if (!order) return;
    order->Remove(*object);
    order->Insert(std::max(position, 1) - 1, *object);
    InvalidateObject(reference, false);
}

bool IsDrawn(const Object& object) {
    return object.header.kind <= kObjKindGroup && !(object.header.flags & kObjectEdited);
}

void BuildProperties(ObjectProcs& procs) {
    procs.GetObjectKind = GetObjectKind;
    procs.ChangeObjectKind = ChangeObjectKind;
    procs.GetObjectInfo = GetObjectInfo;
    procs.SetObjectInfo = SetObjectInfo;
    procs.GetObjectHeader = GetObjectHeader;
    procs.GetObjectFlags = GetObjectFlags;
    procs.SetObjectFlags = SetObjectFlags;
    procs.GetObjectName = GetObjectName;
    procs.SetObjectName = SetObjectName;
    procs.IsObjectLocked = IsObjectLocked;
    procs.IsObjectEditLocked = IsObjectEditLocked;
    procs.IsObjectShown = IsObjectShown;
    procs.IsObjectSelectable = IsObjectSelectable;
    procs.IsCompositeObject = IsCompositeObject;
    procs.IsClippingPath = IsClippingPath;
    procs.IsRasterObject = IsRasterObject;
    procs.IsLensObject = IsLensObject;
    procs.IsLiveEffectObject = IsLiveEffectObject;
    procs.SetClipPathObject = SetClipPathObject;
    procs.GetClipPathObject = GetClipPathObject;
    procs.GetObjectStackIndex = GetObjectStackIndex;
    procs.SetObjectStackIndex = SetObjectStackIndex;
}

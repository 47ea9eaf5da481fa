#include "Core/API/Objects.h"

#include "Platform/Host/Document/Objects/Parts.h"
#include "Platform/Host/Document/Objects/Table.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Suites.h"

namespace {
ObjectRef NewShapeObject(int16_t kind, const FixedRect* frame, const ObjectPlace* place) {
    Object* object = MakeNewObject(kind);
    if (!object) return kNoObject;
    SetFrame(*object, *frame);
    const ObjectRef reference = object->reference;
    if (!place || hostGlobals->hostServices->pages->InsertObjectAtPlace(place, reference) == kNoError)
        return reference;
    host->DisposeObject(reference);
    return kNoObject;
}

ObjectRef NewMaskObject(ObjectRef, const FixedRect* bounds) {
    return NewShapeObject(kObjKindRect, bounds, nullptr);
}

Status AttachMaskObject(ObjectRef reference, ObjectRef mask) {
    Object* object = FindObject(reference);
    if (!object || !FindObject(mask)) return kBadParameter;
    hostGlobals->hostServices->attributes->RemoveMaskObject(reference);
    ExtrasOf(*object).mask = mask;
    host->InvalidateObject(reference, false);
    return kNoError;
}

ObjectRef GetMaskObject(ObjectRef reference) {
    const Object* object = FindObject(reference);
    return object && object->extras ? object->extras->mask : kNoObject;
}

void RemoveMaskObject(ObjectRef reference) {
    const ObjectRef mask = GetMaskObject(reference);
    if (mask == kNoObject) return;
    FindObject(reference)->extras->mask = kNoObject;
    host->DisposeObject(mask);
    host->InvalidateObject(reference, false);
}

// Nothing is kept that depends on it; the object is drawn anew.
Status RefreshTransparency(ObjectRef reference, int16_t) {
    if (!FindObject(reference)) return kBadParameter;
    host->InvalidateObject(reference, false);
    return kNoError;
}
} // namespace

void BuildObjects(HostProcs& procs) {
    BuildMaking(procs);
    BuildProperties(procs);
    BuildChanges(procs);
    BuildToolObjects(procs);
    BuildSaving(procs);
    BuildGeometry(procs);
    BuildGroups(procs);
    BuildSelection(procs);
    BuildPictures(procs);

    auto& objects = HostSuite<ObjectSuite>("KTR ZV Object Suite", 1);
    objects.NewShapeObject = NewShapeObject;
    hostGlobals->hostServices->objects = &objects;

    auto& attributes = HostSuite<ObjectAttributeSuite>("KTR ZV ObjectAttribute Suite", 1);
    attributes.NewMaskObject = NewMaskObject;
    attributes.AttachMaskObject = AttachMaskObject;
    attributes.RemoveMaskObject = RemoveMaskObject;
    attributes.GetMaskObject = GetMaskObject;
    attributes.RefreshTransparency = RefreshTransparency;
    hostGlobals->hostServices->attributes = &attributes;
}

#include "Platform/Host/Document/Objects/Objects.h"

#include "Core/API/Objects.h"

#include "Platform/Host/Document/Objects/Changes.h"
#include "Platform/Host/Document/Objects/OwnersData.h"
#include "Platform/Host/Document/Objects/Parts.h"
#include "Platform/Host/Document/Objects/Table.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Suites.h"

static ObjectRef NewMaskObject(ObjectRef, const FixedRect* bounds) {
    Object* const mask = MakeNewObject(kObjKindRect);
    if (!mask) return kNoObject;
    SetFrame(*mask, *bounds);
    return mask->reference;
}

static Status AttachMaskObject(ObjectRef reference, ObjectRef mask) {
    Object* object = FindObject(reference);
    if (!object || !FindObject(mask)) return kBadParameter;
    RemoveMaskObject(reference);
    ExtrasOf(*object).mask = mask;
    InvalidateObject(reference, false);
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
    DisposeObject(mask);
    InvalidateObject(reference, false);
}

// Nothing is kept that depends on it; the object is drawn anew.
static Status RefreshTransparency(ObjectRef reference, int16_t) {
    if (!FindObject(reference)) return kBadParameter;
    InvalidateObject(reference, false);
    return kNoError;
}

void BuildObjects(HostProcs& procs) {
    BuildOpenDocuments(procs);
    BuildDocumentSuite();
    BuildMaking(procs);
    BuildProperties(procs);
    BuildObjectAttributes(procs);
    BuildCurrentPaint(procs);
    BuildObjectStyles(procs);
    BuildChanges(procs);
    BuildToolObjects(procs);
    BuildOwnersData(procs);
    BuildGeometry(procs);
    BuildGroups(procs);
    BuildSelection(procs);
    BuildPictures(procs);

    auto& attributes = HostSuite<ObjectAttributeSuite>("KTR ZV ObjectAttribute Suite", 1);
    attributes.NewMaskObject = NewMaskObject;
    attributes.AttachMaskObject = AttachMaskObject;
    attributes.RemoveMaskObject = RemoveMaskObject;
    attributes.GetMaskObject = GetMaskObject;
    attributes.RefreshTransparency = RefreshTransparency;
    hostGlobals->hostServices->attributes = &attributes;
}

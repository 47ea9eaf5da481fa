// Objects that modules own.
#include "Core/API/ObjectMessages.h"
#include "Core/API/Tools.h"
#include "Platform/Host/Document/Objects/Distortion.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Outlines.h"
#include "Platform/Host/Document/Objects/Owners.h"
#include "Platform/Host/Document/Objects/Parts.h"
#include "Platform/Host/Document/Objects/Table.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/Tools/Modules.h"

#include <algorithm>
#include <utility>

int32_t SendObjectMessage(ObjectRef reference, uint32_t message, void* params) {
    const Object* object = FindObject(reference);
    if (!object || PlainKind(*object) != kObjKindTool || object->owner == kOwnerPaint) return 0;
    const int16_t tool = FindToolIndex(object->owner);
    return tool < 0 ? 0 : CallTool(tool, nullptr, message, params);
}

static ObjectRef MakePathCopy(ObjectRef reference) {
    const Object* object = FindObject(reference);
    PathDescription outline;
    if (!object || GetObjectOutline(reference, true, &outline) != kNoError) return kNoObject;
    ObjectRef path = kNoObject;
    const ObjectHeader& header = object->header;
    NewPathObject(&outline, header.fill, header.pen, header.lineStyle, &path);
    DisposeBlock(outline.pointCounts);
    DisposeBlock(outline.points);
    return path;
}

static bool HasObjectToolData(ObjectRef reference) {
    const Object* object = FindObject(reference);
    return object && object->extras && object->extras->toolDataOwner;
}

static Status AttachToolData(ObjectRef reference, OwnerCode owner, const void* data, int32_t size) {
    Object* object = FindObject(reference);
    if (!object || size < 0) return kBadParameter;
    ObjectExtras& extras = ExtrasOf(*object);
    const auto* const bytes = static_cast<const uint8_t*>(data);
    extras.toolData.assign(bytes, bytes + size);
    extras.toolDataOwner = owner;
    Distort(*object);
    return kNoError;
}

// The data is found by its object.
static ToolDataRef GetObjectToolData(ObjectRef reference) {
    return {HasObjectToolData(reference) ? reference.value : 0};
}

static ObjectExtras* FindToolData(ToolDataRef data) {
    const Object* object = FindObject({data.value});
    return object ? object->extras.get() : nullptr;
}

static OwnerCode GetToolDataOwner(ToolDataRef data) {
    const ObjectExtras* extras = FindToolData(data);
    return extras ? extras->toolDataOwner : 0;
}

static void* GetToolDataPointer(ToolDataRef data) {
    ObjectExtras* extras = FindToolData(data);
    return extras ? extras->toolData.data() : nullptr;
}

static ObjectRef RemoveToolData(ObjectRef reference) {
    if (!HasObjectToolData(reference)) return kNoObject;
    ObjectExtras& extras = *FindObject(reference)->extras;
    extras.toolDataOwner = 0;
    extras.toolData.clear();
    ForgetUndistortedPoints(*FindObject(reference));
    return std::exchange(extras.next, kNoObject);
}

int16_t OwnerModuleOf(ObjectRef object) {
    if (HasObjectToolData(object)) return FindToolIndex(GetToolDataOwner(GetObjectToolData(object)));
    return GetObjectKind(object) == kObjKindTool ? FindToolIndex(OwnerCode(GetObjectInfo(object, kInfoOwner)))
                                                 : int16_t(-1);
}

bool AskOwnerToEdit(ObjectRef object) {
    const int16_t owner = OwnerModuleOf(object);
    EditObjectParams params{object};
    return owner >= 0 && CallTool(owner, nullptr, kMsgEditObject, &params) != -1;
}

void BuildToolObjects(ObjectProcs& procs) {
    procs.SendObjectMessage = SendObjectMessage;
    procs.MakePathCopy = MakePathCopy;
    procs.HasObjectToolData = HasObjectToolData;
    procs.AttachToolData = AttachToolData;
    procs.GetObjectToolData = GetObjectToolData;
    procs.GetToolDataOwner = GetToolDataOwner;
    procs.GetToolDataPointer = GetToolDataPointer;
    procs.RemoveToolData = RemoveToolData;
    BuildDistortion();
}

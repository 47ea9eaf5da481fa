// Objects that modules own, and turning objects into paths.
#include "Core/API/Drawing.h"
#include "Core/API/ObjectMessages.h"
#include "Core/API/Tools.h"
#include "Platform/Host/Document/Objects/Distortion.h"
#include "Platform/Host/Document/Objects/Outlines.h"
#include "Platform/Host/Document/Objects/Owners.h"
#include "Platform/Host/Document/Objects/Parts.h"
#include "Platform/Host/Document/Objects/Table.h"
#include "Platform/Host/Ground/Tables.h"

#include <algorithm>
#include <utility>

namespace {
int32_t SendObjectMessage(ObjectRef reference, uint32_t message, void* params) {
    const Object* object = FindObject(reference);
    if (!object || PlainKind(*object) != kObjKindTool || object->owner == kOwnerPaint) return 0;
    const int16_t tool = host->FindToolIndex(object->owner);
    return tool < 0 ? 0 : host->CallTool(tool, nullptr, message, params);
}

// The new object takes the place and the attributes of the old one, which stays.
Status ExpandToolObject(ObjectRef reference, ObjectRef* plain) {
    ConvertObjectParams params{reference, kNoObject, false};
    host->SendObjectMessage(reference, kMsgConvertObject, &params);
    *plain = params.result;
    return params.wasAnswered && FindObject(params.result) ? kNoError : Status(-1);
}

ObjectRef MakePathCopy(ObjectRef reference) {
    const Object* object = FindObject(reference);
    PathDescription outline;
    if (!object || host->GetObjectOutline(reference, true, &outline) != kNoError) return kNoObject;
    ObjectRef path = kNoObject;
    const ObjectHeader& header = object->header;
    host->NewPathObject(&outline, header.fill, header.pen, header.lineStyle, &path);
    host->DisposeBlock(outline.pointCounts);
    host->DisposeBlock(outline.points);
    return path;
}

ObjectRef ConvertShape(ObjectRef shape) {
    const ObjectRef path = host->MakePathCopy(shape);
    if (path == kNoObject) return path;
    Object& made = *FindObject(path);
    host->SendNotification(kNotifyPathConverted, &made.data);
    made.dataSize = host->GetBlockSize(made.data);
    MeasureData(made);
    return path;
}

ObjectRef ConvertEach(const std::vector<ObjectRef>& objects) {
    const ObjectRef group = host->NewGroupObject();
    if (group == kNoObject) return kNoObject;
    for (const ObjectRef object : objects)
        if (const ObjectRef path = host->ConvertToPaths(object); path != kNoObject)
            hostGlobals->hostServices->groups->InsertGroupMember(group, path, -1);
    if (host->CountMembers(group) > 0) return group;
    host->DisposeObject(group);
    return kNoObject;
}

// The shapes that it draws: of a text the letters, one path for each run.
ObjectRef ConvertDrawing(ObjectRef object) {
    const RecordingRef recording = host->NewRecording();
    const ObjectDrawProcs& drawing = *hostGlobals->currentView->objectProcs;
    ObjectDrawState state;
    host->StartRecording(recording);
    host->PortSetCaptureMode(1);
    drawing.BeginObjectDrawing(object, &state);
    host->DrawObjectWithFlags(kDrawFrameAndFill, object);
    drawing.EndObjectDrawing(kDrawFrameAndFill, object, &state);
    host->PortSetCaptureMode(0);
    host->EndRecording(recording);

    int32_t count = 0;
    const Block<ObjectRef> recorded = host->RecordingToObjects(recording, &count);
    const ObjectRef* const first = recorded;
    const std::vector<ObjectRef> shapes(first, first + count);
    host->DisposeBlock(recorded);
    const ObjectRef paths = count == 1 ? ConvertShape(shapes[0]) : ConvertEach(shapes);
    std::ranges::for_each(shapes, host->DisposeObject);
    return paths;
}

ObjectRef ConvertToPaths(ObjectRef reference) {
    const Object* object = FindObject(reference);
    if (!object) return kNoObject;
    const int16_t kind = PlainKind(*object);
    if (kind == kObjKindText) return ConvertDrawing(reference);
    if (kind != kObjKindGroup) {
        const ObjectRef path = ConvertShape(reference);
        return path == kNoObject && kind == kObjKindTool ? ConvertDrawing(reference) : path;
    }
    std::vector<ObjectRef> members;
    ListObjects(*object->members, false, members);
    return ConvertEach(members);
}

bool HasObjectToolData(ObjectRef reference) {
    const Object* object = FindObject(reference);
    return object && object->extras && object->extras->toolDataOwner;
}

Status AttachToolData(ObjectRef reference, OwnerCode owner, const void* data, int32_t size) {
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
ToolDataRef GetObjectToolData(ObjectRef reference) {
    return {host->HasObjectToolData(reference) ? reference.value : 0};
}

ObjectExtras* FindToolData(ToolDataRef data) {
    const Object* object = FindObject({data.value});
    return object ? object->extras.get() : nullptr;
}

OwnerCode GetToolDataOwner(ToolDataRef data) {
    const ObjectExtras* extras = FindToolData(data);
    return extras ? extras->toolDataOwner : 0;
}

void* GetToolDataPointer(ToolDataRef data) {
    ObjectExtras* extras = FindToolData(data);
    return extras ? extras->toolData.data() : nullptr;
}

ObjectRef RemoveToolData(ObjectRef reference) {
    if (!host->HasObjectToolData(reference)) return kNoObject;
    ObjectExtras& extras = *FindObject(reference)->extras;
    extras.toolDataOwner = 0;
    extras.toolData.clear();
    ForgetUndistortedPoints(*FindObject(reference));
    return std::exchange(extras.next, kNoObject);
}
} // namespace

int16_t OwnerModuleOf(ObjectRef object) {
    if (host->HasObjectToolData(object))
        return host->FindToolIndex(host->GetToolDataOwner(host->GetObjectToolData(object)));
    return host->GetObjectKind(object) == kObjKindTool
               ? host->FindToolIndex(OwnerCode(host->GetObjectInfo(object, kInfoOwner)))
               : int16_t(-1);
}

void BuildToolObjects(ObjectProcs& procs) {
    procs.SendObjectMessage = SendObjectMessage;
    procs.ExpandToolObject = ExpandToolObject;
    procs.MakePathCopy = MakePathCopy;
    procs.ConvertToPaths = ConvertToPaths;
    procs.HasObjectToolData = HasObjectToolData;
    procs.AttachToolData = AttachToolData;
    procs.GetObjectToolData = GetObjectToolData;
    procs.GetToolDataOwner = GetToolDataOwner;
    procs.GetToolDataPointer = GetToolDataPointer;
    procs.RemoveToolData = RemoveToolData;
    BuildDistortion();
}

// Turning objects into paths; what has no outline is drawn into a recording for that.
#include "Core/API/Drawing.h"
#include "Core/API/ObjectMessages.h"
#include "Core/API/Tools.h"
#include "Platform/Host/Document/Objects/Table.h"
#include "Platform/Host/Document/Views/Procs.h"

#include <algorithm>

namespace {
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
} // namespace

void BuildPathConversion(ObjectProcs& procs) {
    procs.ConvertToPaths = ConvertToPaths;
}

#include "TOOLPROJ/Knife/Tool/Places.h"

#include "TOOLPROJ/Knife/Tool/Options.h"

namespace knife {

namespace {

const PageSuite& Pages() {
    return *hostGlobals->hostServices->pages;
}

// The step's data is the place of the piece, which names the piece.
int32_t PieceUndoHandler(UndoRef step, UndoAction action, void* params) {
    const ObjectPlace& place = *static_cast<ObjectPlace*>(host->GetUndoStepData(step));
    switch (action) {
    case kUndoStep:
        host->MarkObjectChanged(place.object, 0);
        return Pages().TakeObjectFromPlace(&place);
    case kRedoStep:
        if (const Status status = Pages().InsertObjectAtPlace(&place, place.object)) return status;
        host->MarkObjectChanged(place.object, 0);
        return kNoError;
    case kDiscardUndoneStep:
        host->DisposeObject(place.object);
        return kNoError;
    case kStepRefersTo:
        if (auto& query = *static_cast<UndoQuery*>(params); query.object == place.object) query.answer = 1;
        return kNoError;
    default:
        return kNoError;
    }
}

Status AddToLayer(ObjectRef object, ObjectPlace place) {
    UndoRef step;
    if (const Status status = host->NewUndoStep(&step, PieceUndoHandler, sizeof place, kToolCodeKnife))
        return status;
    place.object = object;
    *static_cast<ObjectPlace*>(host->GetUndoStepData(step)) = place;
    return host->CommitUndoStep(step, Pages().InsertObjectAtPlace(&place, object));
}

Status AddToGroup(ObjectRef object, const Place& place) {
    const Status status =
        hostGlobals->hostServices->groups->InsertGroupMember(place.group, object, place.position);
    if (status != kNoError) return status;
    host->RecordObjectCreation(object);
    host->InvalidateObject(host->GetOutermostGroup(object), true);
    return kNoError;
}

} // namespace

Place PlaceOf(ObjectRef object) {
    Place place{{}, host->GetEnclosingGroup(object), host->GetObjectStackIndex(object)};
    Pages().FindObjectPlace(Pages().GetCurrentPage(), object, &place.onLayer);
    return place;
}

Status AddAtPlace(OwnedObject object, const Place& place) {
    const Status status =
        place.group == kNoObject ? AddToLayer(object.Get(), place.onLayer) : AddToGroup(object.Get(), place);
    if (status == kNoError) (void)object.Release();
    return status;
}

Status DeleteCutObject(ObjectRef object) {
    // Leaving a turned group and coming back rounds a member's matrix; undo is to restore it exactly.
    const ObjectRef group = host->GetEnclosingGroup(object);
    if (Matrix turn; group != kNoObject && host->GetObjectMatrix(group, &turn)) {
        const OwnedObjectList list(host->NewObjectList());
        if (!list) return kOutOfMemory;
        if (const Status status = host->AddToObjectList(list.Get(), object)) return status;
        if (const Status status = host->ApplyObjectOperation(kOperationTransform, list.Get())) return status;
    }
    return host->DeleteObject(object);
}

} // namespace knife

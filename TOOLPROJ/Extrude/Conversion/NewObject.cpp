#include "TOOLPROJ/Extrude/Conversion/NewObject.h"

#include "Core/API/HostServices.h"
#include "Core/API/ObjectHeirs.h"
#include "TOOLPROJ/Extrude/Record/ExtrudedObject.h"
#include "TOOLPROJ/Extrude/Sessions/EditSession.h"
#include "TOOLPROJ/Extrude/Sessions/Undo.h"
#include "TOOLPROJ/kits/tools/AcquiredSuite.h"

namespace extrude {
Status CreateExtrudedObject(const Solid& solid, ObjectRef source, OwnedObject& made) {
    made.Reset(host->NewObject());
    if (!made) return kOutOfMemory;
    const ObjectRef object = made.Get();
    host->SetObjectKind(kObjKindTool, object);
    host->SetObjectInfo(object, int32_t(kToolCodeExtrude), kInfoOwner);
    if (source != kNoObject) {
        host->AssignObjectFill(object, host->GetObjectFill(source));
        host->AssignObjectPen(object, host->GetObjectPen(source));
    }
    host->AssignObjectLineStyle(object, {});
    const std::vector<uint8_t> record = WriteSolid(solid);
    if (host->SetObjectPrivateData(object, record.data(), int32_t(record.size())) < 0) return kOutOfMemory;
    FitFrameToSolid(object);
    return kNoError;
}

Status PutInPlaceOf(ObjectRef old, OwnedObject made) {
    constexpr Status kNotRecorded = -1;
    const PageSuite& pages = *hostGlobals->hostServices->pages;
    const ObjectRef object = made.Get();
    pages.MoveObjectToLayer(object, pages.GetObjectLayer(old));
    host->SetObjectStackIndex(object, host->GetObjectStackIndex(old) + 1);
    if (!host->RecordObjectCreation(object)) return kNotRecorded;
    host->NoteNewObject(made.Release());
    AcquiredSuite<HeirSuite>(HeirSuite::kName)->PassOnBelongings(old, &object, 1);
    if (host->GetClipPathObject(object) != kNoObject) { // within it the solid would look flat
        host->SetClipPathObject(object, kNoObject);
        host->ReportObjectOperation(object, kOperationGeometry);
    }
    host->DeselectAll();
    if (const Status status = host->DeleteObject(old)) return status;
    return CommitUndoData(kUndoEnter, object) && EnterEditSession(object) ? kNoError : kNotRecorded;
}
} // namespace extrude

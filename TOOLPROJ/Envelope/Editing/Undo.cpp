#include "TOOLPROJ/Envelope/Editing/Undo.h"

#include "TOOLPROJ/Envelope/Editing/EditMode.h"
#include "TOOLPROJ/Envelope/Module.h"
#include "TOOLPROJ/kits/owners/Owned.h"
#include "TOOLPROJ/kits/owners/Undo.h"

namespace envelope {

namespace {

enum UndoKind : int32_t { kEditCurve = 0x1000065, kEnterEnvelope, kExitEnvelope, kEnvelope };

struct UndoData {
    UndoKind kind;
    ObjectRef object;
    bool isEdited = false;
};

void UndoRedoEnvelope(const UndoData& data, bool undoes) {
    host->DeselectAll();
    ExitEnvelopeEdit();
    if (!undoes && data.isEdited) EnterEnvelopeEdit(data.object);
}

uint8_t UndoHandler(ListenerRef entry, void*, uint32_t message, void*) {
    if (message != kMsgUndo && message != kMsgRedo) return 0;
    const UndoData data = *static_cast<const UndoData*>(host->GetListenerData(entry));
    const bool undoes = message == kMsgUndo;
    if (data.kind == kEditCurve)
        ShowStoredOutline(data.object);
    else if (data.kind == kEnvelope)
        UndoRedoEnvelope(data, undoes);
    else if (undoes == (data.kind == kExitEnvelope))
        EnterEnvelopeEdit(data.object);
    else
        ExitEnvelopeEdit();
    return 1;
}

void MakeUndoEntry(const UndoData& data, TextId undoText) {
    UndoableChange change(LoadResString(undoText), LoadResString(undoText + 1));
    const ListenerRef entry = host->AddUndoEntry(host->NewHandler(UndoHandler), kToolCodeEnvelope);
    Status status = host->ResizeListenerData(entry, sizeof data);
    if (status == kNoError) {
        *static_cast<UndoData*>(host->GetListenerData(entry)) = data;
        status = host->CommitUndoEntry(entry, kToolCodeEnvelope);
    }
    if (status != kNoError) host->DisposeListener(entry);
    change.End();
}

} // namespace

void RecordEnterUndo(ObjectRef object) {
    MakeUndoEntry({kEnterEnvelope, object}, kTextUndoEnter);
}

void RecordExitUndo(ObjectRef object) {
    MakeUndoEntry({kExitEnvelope, object}, kTextUndoExit);
}

void RecordEnvelopeUndo(ObjectRef object, bool isEdited) {
    MakeUndoEntry({kEnvelope, object, isEdited}, kTextUndoEnvelope);
}

// The host keeps the object with its record. An entry stands on either side, so that the edit path follows
// when that has been exchanged, in undo as in redo.
void RecordEditCurveUndo(ObjectRef object, const std::function<void()>& work) {
    const UndoGroup group;
    MakeUndoEntry({kEditCurve, object}, kTextUndoEditCurve);
    const OwnedObjectList list(host->NewObjectList());
    if (list && host->AddToObjectList(list.Get(), object) == kNoError)
        host->ApplyObjectOperation(kOperationGeometry, list.Get());
    work();
    MakeUndoEntry({kEditCurve, object}, kTextUndoEditCurve);
    host->MarkObjectChanged(object, kOperationGeometry);
}

} // namespace envelope

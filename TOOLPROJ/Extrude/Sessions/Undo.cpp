#include "TOOLPROJ/Extrude/Sessions/Undo.h"

#include "TOOLPROJ/Extrude/Palette/Palette.h"
#include "TOOLPROJ/Extrude/Record/ExtrudedObject.h"
#include "TOOLPROJ/Extrude/Sessions/EditSession.h"

#include <utility>

namespace extrude {
namespace {
struct Snapshot {
    ExtrudedObjectRecord header;
    RevolutionParameters revolution;
    FixedRect frame;
    AttributeRef fill, pen; // with a reference each
};

struct Entry {
    EntryKind kind;
    ObjectRef object;
    Snapshot kept;
};

Snapshot Take(ObjectRef object) {
    const RevolutionParameters* revolution = RevolutionOf(object);
    const Snapshot snapshot{*RecordOf(object), revolution ? *revolution : RevolutionParameters(),
                            FrameOf(object), host->GetObjectFill(object), host->GetObjectPen(object)};
    host->RetainAttribute(snapshot.fill);
    host->RetainAttribute(snapshot.pen);
    return snapshot;
}

void Drop(const Snapshot& snapshot) {
    host->ReleaseAttribute(snapshot.fill);
    host->ReleaseAttribute(snapshot.pen);
}

void Restore(ObjectRef object, const Snapshot& snapshot) {
    const SolidChange change(object);
    *RecordOf(object) = snapshot.header;
    if (RevolutionParameters* revolution = RevolutionOf(object)) *revolution = snapshot.revolution;
    host->SetObjectFrame(object, &snapshot.frame);
    host->AssignObjectFill(object, snapshot.fill);
    host->AssignObjectPen(object, snapshot.pen);
}

void Exchange(Entry& entry, bool isUndo) {
    if (!RecordOf(entry.object)) return;
    const EntryKind entering = isUndo ? kUndoExit : kUndoEnter, leaving = isUndo ? kUndoEnter : kUndoExit;
    const Snapshot present = Take(entry.object);
    if (entry.kind == leaving) ExitEditSession();
    Restore(entry.object, entry.kept);
    Drop(std::exchange(entry.kept, present));
    if (entry.kind == entering) EnterEditSession(entry.object);
    RefreshExtrudePalette(false);
}

uint8_t ExtrudeUndoHandler(ListenerRef listener, void*, uint32_t message, void*) {
    auto* entry = static_cast<Entry*>(host->GetListenerData(listener));
    if (message == kMsgUndo || message == kMsgRedo) Exchange(*entry, message == kMsgUndo);
    if (message == kMsgHandlerDispose && entry) Drop(entry->kept);
    return 1;
}
} // namespace

bool CommitUndoData(EntryKind kind, ObjectRef object) {
    if (!RecordOf(object)) return false;
    const HandlerRef handler = host->NewHandler(ExtrudeUndoHandler);
    const ListenerRef listener = host->AddUndoEntry(handler, kToolCodeExtrude);
    if (!listener) {
        host->DisposeHandler(handler);
        return false;
    }
    if (host->ResizeListenerData(listener, sizeof(Entry)) == kNoError) {
        As<Entry>(host->GetListenerData(listener)) = {kind, object, Take(object)};
        if (host->CommitUndoEntry(listener, kToolCodeExtrude) == kNoError) return true;
    }
    host->DisposeListener(listener);
    return false;
}
} // namespace extrude

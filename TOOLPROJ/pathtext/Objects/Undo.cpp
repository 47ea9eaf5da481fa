#include "TOOLPROJ/pathtext/Objects/Undo.h"

#include "TOOLPROJ/pathtext/Chains/Chain.h"
#include "TOOLPROJ/pathtext/Editing/Editor.h"
#include "TOOLPROJ/pathtext/Objects/PathLink.h"

namespace pathtext {

namespace {
struct UndoEntry {
    std::function<void(bool undoes)> action;
    std::shared_ptr<const Caret> caret;
};

uint8_t TakeUndoMessage(ListenerRef entry, void*, uint32_t message, void* params) {
    auto* const* data = static_cast<UndoEntry**>(host->GetListenerData(entry));
    if (message == kMsgUndo || message == kMsgRedo) {
        (*data)->action(message == kMsgUndo);
    } else if (message == kMsgUndoCountReferences) {
        if ((*data)->caret) CountAttributes(*(*data)->caret, *static_cast<const AttributeCensus*>(params));
    } else if (message == kMsgHandlerDispose) {
        if (data) delete *data;
        host->DisposeHandler(host->GetListenerHandler(entry));
    }
    return message == kMsgUndo || message == kMsgRedo || message == kMsgDropDone || message == kMsgDropUndone;
}

void EditAgain(ObjectRef object, const Caret& caret, bool undoes) {
    if (!IsEdited(object)) {
        AbortCurveTextEditing();
        if (!BeginCurveTextEditing(object)) return;
    }
    CurveEditState& edit = *ToolState().edit;
    static_cast<Caret&>(edit) = caret;
    edit.cameBackAt = host->GetEditStamp().words[0];
    edit.wasUndone = undoes;
}

void RecordEditMode(bool begins) {
    if (!ToolState().edit) return;
    const auto caret = std::make_shared<const Caret>(*ToolState().edit);
    RecordUndoEntry(
        [begins, object = ToolState().editedObject, caret](bool undoes) {
            undoes == begins ? AbortCurveTextEditing() : EditAgain(object, *caret, undoes);
        },
        caret);
}

class LinkChange {
public:
    LinkChange(LinkKind kind, std::vector<Members> before, std::vector<Members> after)
        : kind(kind), before(std::move(before)), after(std::move(after)) {}
    LinkChange(const LinkChange&) = delete;

    // The hidden objects that only this change could bring back go with it.
    ~LinkChange() {
        for (const auto* links : {&before, &after})
            for (const Members& members : *links)
                for (const ObjectRef object : members)
                    if (IsSetAside(object) && Find(object) == kNoLink &&
                        IsPathText(object) == (kind == LinkKind::kChain))
                        host->DisposeObject(object);
    }

    void Apply(bool undoes) const {
        for (const Members& members : undoes ? after : before)
            if (const LinkRef link = Find(members.front()); link != kNoLink) host->RemoveObjectLink(link);
        for (const Members& members : undoes ? before : after)
            kind == LinkKind::kPath ? NewPathLink(members) : NewChainLink(members);
    }

private:
    LinkRef Find(ObjectRef object) const {
        return kind == LinkKind::kPath ? FindPathLink(object) : FindChainLink(object);
    }

    LinkKind kind;
    std::vector<Members> before, after;
};
} // namespace

CurveChange::CurveChange(TextId undoText) {
    FollowUndo();
    if (undoText) host->SetUndoTexts(LoadResString(undoText), LoadResString(undoText + 1));
}

CurveChange::~CurveChange() {
    RunRelayoutQueue();
    StoreWorkingCopyBack();
}

bool IsUndoRunning() {
    return hostGlobals->internalTextChange;
}

void RecordUndoEntry(std::function<void(bool undoes)> action, std::shared_ptr<const Caret> caret) {
    if (hostGlobals->internalChangeFlag) return;
    const ListenerRef entry = host->AddUndoEntry(host->NewHandler(TakeUndoMessage), kToolCodePathtext);
    if (!entry) return;
    if (host->ResizeListenerData(entry, sizeof(void*)) == kNoError) {
        *static_cast<UndoEntry**>(host->GetListenerData(entry)) =
            new UndoEntry{std::move(action), std::move(caret)};
        if (host->CommitUndoEntry(entry, kToolCodePathtext) == kNoError) return;
    }
    host->DisposeListener(entry);
}

void RecordObjectStateUndo(ObjectRef object) {
    if (hostGlobals->internalChangeFlag) return;
    if (IsEdited(object)) StoreWorkingCopyBack();
    const OwnedObjectList list(host->NewObjectList());
    if (list && host->AddToObjectList(list.Get(), object) == kNoError)
        host->ApplyObjectOperation(kOperationText, list.Get());
}

void RecordChainStateUndo(ObjectRef object) {
    std::ranges::for_each(MembersWith(object), RecordObjectStateUndo);
}

void RecordEditStateUndo() {
    const CurveToolState& state = ToolState();
    RecordChainStateUndo(state.editedObject);
    const auto caret = std::make_shared<Caret>(*state.edit);
    RecordUndoEntry(
        [object = state.editedObject, caret](bool undoes) mutable {
            const CurveToolState& now = ToolState();
            const ObjectRef edited = now.edit ? now.editedObject : object;
            const Caret present = now.edit ? Caret(*now.edit) : *caret;
            EditAgain(std::exchange(object, edited), std::exchange(*caret, present), undoes);
        },
        caret);
}

void RecordEditBegin() {
    RecordEditMode(true);
}

void RecordEditEnd() {
    RecordEditMode(false);
}

void Relink(LinkKind kind, const std::vector<Members>& before, const std::vector<Members>& after) {
    const auto change = std::make_shared<LinkChange>(kind, before, after);
    change->Apply(false);
    RecordUndoEntry([change](bool undoes) { change->Apply(undoes); });
}

} // namespace pathtext

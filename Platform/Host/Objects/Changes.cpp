// Changes of objects: keeping them for undo, telling others, redrawing.
#include "Core/API/Tools.h"
#include "Core/API/Undo.h"
#include "Platform/Host/Links/Reports.h"
#include "Platform/Host/Objects/Parts.h"
#include "Platform/Host/Objects/Table.h"
#include "Platform/Host/State.h"
#include "Platform/Host/Tables.h"

#include <algorithm>
#include <map>
#include <utility>

namespace {
// An object that was made or deleted, and where it lies when it is there.
struct KeptPlace {
    ObjectRef object;
    ObjectRef group;
    Layer* layer = nullptr;
    int32_t index = 0;
};

struct KeptState {
    ObjectRef object;
    ObjectState state{};
};

struct KeptChange {
    std::vector<KeptPlace> places; // kOperationNew and kOperationDelete
    std::vector<KeptState> states; // all others
    ~KeptChange() {
        for (KeptState& kept : states) FreeState(kept.state);
    }
};

struct KeptChanges {
    std::map<int32_t, KeptChange> all;
    int32_t latest = 0;
};

void ReportPresence(Object& object) {
    LinkMessageParams params{};
    params.isReal = 1;
    params.object = object.reference;
    params.isPresent = !object.isWithdrawn;
    params.other = kNoObject;
    ReportChange(object, kMsgLinkedObjectRemoved, params);
}

KeptPlace PlaceOf(const Object& object) {
    if (!OrderOf(object)) return {object.reference, kNoObject};
    const ObjectRef group = object.group ? object.group->reference : kNoObject;
    return {object.reference, group, LayerOf(object), OrderOf(object)->IndexOf(object)};
}

// Those of one layer or group in their order, so that each finds its place when all come back.
void NotePlaces(KeptChange& change) {
    for (KeptPlace& place : change.places)
        if (const Object* object = FindObject(place.object)) place = PlaceOf(*object);
    std::ranges::stable_sort(change.places, {}, &KeptPlace::index);
}

void PutBack(Object& object, const KeptPlace& place) {
    const auto& layers = object.document->layers;
    const bool hasLayer =
        std::ranges::any_of(layers, [&](const auto& layer) { return layer.get() == place.layer; });
    Object* group = FindObject(place.group);
    if (group && group->members)
        PlaceObject(object, *group->members, group, place.index);
    else
        PlaceObject(object, (hasLayer ? place.layer : object.document->currentLayer)->objects, nullptr,
                    place.index);
    object.isWithdrawn = false;
    host->InvalidateObject(object.reference, true);
    ReportPresence(object);
}

void ExchangeStates(KeptState& kept) {
    Object* object = FindObject(kept.object);
    if (!object) return;
    host->InvalidateObject(kept.object, true);
    std::swap(static_cast<ObjectState&>(*object), kept.state);
    // Links aren't part of the change.
    std::vector<LinkRef> links;
    if (kept.state.extras) links = std::exchange(kept.state.extras->links, {});
    if (object->extras || !links.empty()) ExtrasOf(*object).links = std::move(links);
    NoteBoundsChanged(*object);
    host->InvalidateObject(kept.object, true);
}

// Undo and redo are the same: what is there goes, and what isn't comes back.
void Exchange(KeptChange& change) {
    const auto isThere = [](const KeptPlace& place) {
        const Object* object = FindObject(place.object);
        return object && OrderOf(*object);
    };
    if (std::ranges::any_of(change.places, isThere)) {
        NotePlaces(change);
        for (const KeptPlace& place : change.places)
            if (isThere(place)) Withdraw(*FindObject(place.object));
    } else {
        for (const KeptPlace& place : change.places)
            if (Object* object = FindObject(place.object)) PutBack(*object, place);
    }
    std::ranges::for_each(change.states, ExchangeStates);
    host->NoteDocumentChange();
}

void Discard(KeptChange& change) {
    for (const KeptPlace& place : change.places)
        if (Object* object = FindObject(place.object))
            if (--object->undoUses == 0 && object->isWithdrawn) {
                object->isWithdrawn = false;
                host->DisposeObject(place.object);
            }
}

int32_t UndoChange(UndoRef step, UndoAction action, void* params) {
    auto& all = State<KeptChanges>().all;
    const auto found = all.find(*static_cast<const int32_t*>(host->GetUndoStepData(step)));
    if (found == all.end()) return 0;
    KeptChange& change = found->second;
    switch (action) {
    case kUndoStep:
    case kRedoStep:
        Exchange(change);
        break;
    case kDiscardDoneStep:
    case kDiscardUndoneStep:
        Discard(change);
        all.erase(found);
        break;
    case kStepRefersTo: {
        auto* const query = static_cast<UndoQuery*>(params);
        const auto isAsked = [&](const auto& kept) { return kept.object == query->object; };
        if (std::ranges::any_of(change.places, isAsked) || std::ranges::any_of(change.states, isAsked))
            query->answer = 1;
        break;
    }
    }
    return 0;
}

void KeepState(const Object& object, KeptChange& change) {
    change.states.push_back({object.reference});
    CopyState(object, change.states.back().state);
    if (object.members)
        for (const Object& member : *object.members) KeepState(member, change);
}

Status Keep(int16_t operation, const std::vector<ObjectRef>& objects) {
    if (objects.empty()) return kNoError;
    UndoRef step;
    if (const Status status = host->NewUndoStep(&step, UndoChange, sizeof(int32_t), 0)) return status;
    KeptChanges& changes = State<KeptChanges>();
    *static_cast<int32_t*>(host->GetUndoStepData(step)) = ++changes.latest;
    KeptChange& change = changes.all[changes.latest];
    for (const ObjectRef reference : objects) {
        Object* object = FindObject(reference);
        if (!object) continue;
        if (operation == kOperationNew || operation == kOperationDelete) {
            change.places.push_back({reference, kNoObject});
            ++object->undoUses;
        } else {
            KeepState(*object, change);
        }
    }
    NotePlaces(change);
    return host->CommitUndoStep(step, kNoError);
}

std::vector<ObjectRef> ObjectsOf(const ObjectList* list) {
    std::vector<ObjectRef> objects;
    const int32_t count = list ? host->CountObjectListItems(list) : host->CountMembers(kSelection);
    for (int32_t i = 0; i < count; ++i)
        objects.push_back(list ? host->GetObjectListItem(list, i + 1) : host->GetMember(kSelection, i));
    return objects;
}

Status ApplyObjectOperation(int16_t operation, ObjectList* list) {
    ObjectListOperationParams params{false, operation, list};
    host->SendNotification(kNotifyObjectListOperation, &params);
    return Keep(operation, ObjectsOf(list));
}

Status DeleteObject(ObjectRef reference) {
    Object* object = FindObject(reference);
    if (!object || !OrderOf(*object)) return kBadParameter;
    if (const Status status = Keep(kOperationDelete, {reference})) return status;
    Withdraw(*object);
    host->NoteDocumentChange();
    return kNoError;
}

void RecalculateObject(ObjectRef reference, bool redraws) {
    if (reference == kSelection) {
        host->UpdateGroupBounds(kSelection);
    } else if (Object* object = FindObject(reference)) {
        if (object->members) object->boundsAreStale = true;
        NoteBoundsChanged(*object);
    }
    if (redraws) host->InvalidateObject(reference, false);
}

void ReportObjectOperation(ObjectRef reference, int16_t operation) {
    Object* object = FindObject(reference);
    if (!object) return;
    LinkMessageParams params{};
    params.isReal = 1;
    params.object = reference;
    params.operation = operation;
    ReportChange(*object,
                 operation == kOperationGeometry ? kMsgLinkedObjectEdited : kMsgLinkedObjectOperation,
                 params);
}

void MarkObjectChanged(ObjectRef reference, int16_t operation) {
    host->ReportObjectOperation(reference, operation);
    host->NoteDocumentChange();
}

void NotifyObjectChange(ObjectRef reference, bool isBefore) {
    host->InvalidateObject(reference, true);
    if (isBefore) return;
    host->RecalculateObject(reference, true);
    host->NoteDocumentChange();
}

void NoteNewObject(ObjectRef reference) {
    host->RecalculateObject(reference, true);
    if (Object* object = FindObject(reference)) ReportChange(*object, kMsgLinkedObjectChanged);
}

void SetEdited(ObjectRef reference, bool isEdited) {
    Object* object = FindObject(reference);
    if (!object) return;
    object->header.flags =
        isEdited ? object->header.flags | kObjectEdited : object->header.flags & ~kObjectEdited;
}

void BeginObjectEdit(ObjectRef reference) {
    host->InvalidateObject(reference, true);
    SetEdited(reference, true);
}

void EndObjectEdit(ObjectRef reference, bool redraws) {
    SetEdited(reference, false);
    host->RecalculateObject(reference, redraws);
}

void PrepareObjectForEditing(ObjectRef reference) {
    host->InvalidateObject(reference, true);
}

constexpr Fixed kHandleMargin = 4 * kFixedOne;

void InvalidateObject(ObjectRef reference, bool withHandles) {
    const auto mark = [&](const Object& object) {
        if (!OrderOf(object)) return;
        FixedRect area = DrawnBounds(object);
        const Fixed margin = withHandles ? kHandleMargin : 0;
        area = {Subtract(area.top, margin), Subtract(area.left, margin), Add(area.bottom, margin),
                Add(area.right, margin)};
        MarkForRedraw(*object.document, area);
    };
    if (reference == kSelection) {
        if (const Document* document = CurrentDocument())
            for (const Object* object : document->selection) mark(*object);
    } else if (const Object* object = FindObject(reference)) {
        mark(*object);
    }
}
} // namespace

void Withdraw(Object& object) {
    host->InvalidateObject(object.reference, true);
    if (object.isSelected) hostGlobals->hostServices->selection->DeselectObject(object.reference);
    LiftObject(object);
    object.isWithdrawn = true;
    ReportPresence(object);
}

void BuildChanges(ObjectProcs& procs) {
    procs.ApplyObjectOperation = ApplyObjectOperation;
    procs.DeleteObject = DeleteObject;
    procs.RecalculateObject = RecalculateObject;
    procs.ReportObjectOperation = ReportObjectOperation;
    procs.MarkObjectChanged = MarkObjectChanged;
    procs.NotifyObjectChange = NotifyObjectChange;
    procs.NoteNewObject = NoteNewObject;
    procs.BeginObjectEdit = BeginObjectEdit;
    procs.EndObjectEdit = EndObjectEdit;
    procs.PrepareObjectForEditing = PrepareObjectForEditing;
    procs.InvalidateObject = InvalidateObject;
}

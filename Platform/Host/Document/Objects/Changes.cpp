// Changes of objects: keeping them for undo, telling others, redrawing.
#include "Platform/Host/Document/Objects/Changes.h"

#include "Core/API/ObjectMessages.h"
#include "Core/API/Tools.h"
#include "Platform/Host/Document/Objects/Documents.h"
#include "Platform/Host/Document/Objects/Followers.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Outlines.h"
#include "Platform/Host/Document/Objects/Parts.h"
#include "Platform/Host/Document/Objects/Selection.h"
#include "Platform/Host/Document/Objects/Table.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tools/Tools.h"
#include "Platform/Host/Ground/Undo/Undo.h"

#include <algorithm>
#include <set>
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

void ReportPresence(const Object& object) {
    LinkMessageParams params{};
    params.isPresent = !object.isWithdrawn;
    params.other = kNoObject;
    ReportChange(object.reference, kMsgLinkedObjectRemoved, params);
}

KeptPlace PlaceOf(const Object& object) {
    if (!OrderOf(object)) return {object.reference, kNoObject};
    const ObjectRef group = object.group ? object.group->reference : kNoObject;
    return {object.reference, group, LayerOf(object), OrderOf(object)->IndexOf(object)};
}

void PutBack(Object& object, const KeptPlace& place) {
    const auto& layers = object.document->layers;
    const bool hasLayer =
        std::ranges::any_of(layers, [&](const auto& layer) { return layer.get() == place.layer; });
    Layer* const layer = hasLayer ? place.layer : object.document->currentLayer;
    Object* group = FindObject(place.group);
    if (group && group->members)
        PlaceObject(object, *group->members, group, place.index);
    else if (layer)
        PlaceObject(object, layer->objects, nullptr, place.index);
    else
        return;
    object.isWithdrawn = false;
    InvalidateObject(object.reference, true);
    ReportPresence(object);
}

void ExchangeStates(KeptState& kept) {
    Object* object = FindObject(kept.object);
    if (!object) return;
    InvalidateObject(kept.object, true);
    std::swap(static_cast<ObjectState&>(*object), kept.state);
    if (object->contents && kept.state.contents && object->contents->HasOwnChanges())
        std::swap(object->contents, kept.state.contents);
    // Links aren't part of the change.
    std::vector<LinkRef> links;
    if (kept.state.extras) links = std::exchange(kept.state.extras->links, {});
    if (object->extras || !links.empty()) ExtrasOf(*object).links = std::move(links);
    NoteBoundsChanged(*object);
    InvalidateObject(kept.object, true);
}

bool IsThere(const KeptPlace& place) {
    const Object* object = FindObject(place.object);
    return object && OrderOf(*object);
}

struct OperationName {
    int16_t operation;
    const char* name;
};
constexpr OperationName kOperationNames[] = {
    {kOperationDelete, "Delete"},       {kOperationNew, "Draw"},      {kOperationMove, "Move"},
    {kOperationResize, "Resize"},       {kOperationFill, "Fill Ink"}, {kOperationPen, "Pen Ink"},
    {kOperationOutput, "Output"},       {kOperationRotate, "Turn"},   {kOperationTransform, "Transform"},
    {kOperationGeometry, "Reshape"},    {kOperationStyle, "Style"},   {kOperationText, "Text"},
    {kOperationLineStyle, "Line Style"}};

class KeptChange;
struct KeptChanges {
    std::set<const KeptChange*> all;
};

// Undo and redo are the same: what is there goes, and what isn't comes back.
class KeptChange : public UndoRecord {
public:
    KeptChange(int16_t operation, const std::vector<ObjectRef>& objects) : operation(operation) {
        State<KeptChanges>().all.insert(this);
        for (const ObjectRef reference : objects) {
            Object* object = FindObject(reference);
            if (!object) continue;
            if (operation != kOperationNew && operation != kOperationDelete) {
                KeepState(*object);
                continue;
            }
            places.push_back({reference, kNoObject});
            ++object->undoUses;
        }
        NotePlaces();
    }

    ~KeptChange() override {
        State<KeptChanges>().all.erase(this);
        for (KeptState& kept : states) FreeState(kept.state);
        for (const KeptPlace& place : places)
            if (Object* object = FindObject(place.object))
                if (--object->undoUses == 0 && object->isWithdrawn && !IsObjectKeptForUndo(place.object))
                    DisposeObject(place.object);
    }

    void Undo() override { Exchange(); }
    void Redo() override { Exchange(); }

    size_t Size() const override {
        size_t bytes = 0;
        for (const KeptPlace& place : places)
            if (const Object* object = FindObject(place.object); object && object->isWithdrawn)
                bytes += SizeOf(*object);
        for (const KeptState& kept : states) bytes += size_t(kept.state.dataSize);
        return bytes;
    }

    const char* Name() const override {
        const auto* const found = std::ranges::find(kOperationNames, operation, &OperationName::operation);
        return found == std::end(kOperationNames) ? nullptr : found->name;
    }
    bool MakesOrRemovesObjects() const override { return !places.empty(); }
    const std::vector<KeptState>& States() const { return states; }

private:
    static size_t SizeOf(const Object& object) {
        size_t bytes = object.contents ? object.contents->Size() : 0;
        if (object.members)
            for (const Object& member : *object.members) bytes += SizeOf(member);
        return bytes;
    }

    void KeepState(const Object& object) {
        states.push_back({object.reference});
        CopyState(object, states.back().state);
        if (object.members)
            for (const Object& member : *object.members) KeepState(member);
    }

    // Those of one layer or group in their order, so that each finds its place when all come back.
    void NotePlaces() {
        for (KeptPlace& place : places)
            if (const Object* object = FindObject(place.object)) place = PlaceOf(*object);
        std::ranges::stable_sort(places, {}, &KeptPlace::index);
    }

    void Exchange() {
        const HeldSelectionNotices held;
        if (std::ranges::any_of(places, IsThere)) {
            NotePlaces();
            for (const KeptPlace& place : places)
                if (IsThere(place)) Withdraw(*FindObject(place.object));
        } else {
            for (const KeptPlace& place : places)
                if (Object* object = FindObject(place.object)) PutBack(*object, place);
        }
        std::ranges::for_each(states, ExchangeStates);
        NoteDocumentChange();
    }

    const int16_t operation;
    std::vector<KeptPlace> places; // kOperationNew and kOperationDelete
    std::vector<KeptState> states; // all others
};

void Keep(int16_t operation, const std::vector<ObjectRef>& objects) {
    if (!objects.empty() && IsUndoRecorded()) RecordUndo(std::make_unique<KeptChange>(operation, objects));
}

std::vector<ObjectRef> ObjectsOf(const ObjectList* list) {
    std::vector<ObjectRef> objects;
    const int32_t count = list ? CountObjectListItems(list) : CountMembers(kSelection);
    for (int32_t i = 0; i < count; ++i)
        objects.push_back(list ? GetObjectListItem(list, i + 1) : GetMember(kSelection, i));
    return objects;
}
} // namespace

Status ApplyObjectOperation(int16_t operation, ObjectList* list) {
    ObjectListOperationParams params{false, operation, list};
    SendNotification(kNotifyObjectListOperation, &params);
    const std::vector<ObjectRef> objects = ObjectsOf(list);
    BeginUndoGroup();
    if (operation != kOperationNew && operation != kOperationDelete)
        TellFollowers(&Follower::ObjectsWillChange, objects);
    Keep(operation, objects);
    EndUndoGroup();
    return kNoError;
}

Status DeleteObject(ObjectRef reference) {
    Object* object = FindObject(reference);
    if (!object || !OrderOf(*object)) return kBadParameter;
    Keep(kOperationDelete, {reference});
    if (object->undoUses > 0)
        Withdraw(*object);
    else
        DisposeObject(reference);
    NoteDocumentChange();
    return kNoError;
}

bool RecordObjectCreation(ObjectRef object) {
    if (!FindObject(object) || !IsUndoRecorded()) return false;
    Keep(kOperationNew, {object});
    return true;
}

static void ForEachObjectData(OwnerCode owner, ObjectDataVisitor visit, void* context) {
    const auto show = [&](const ObjectState& state) {
        if (state.data && state.owner == owner) visit(state.data, state.dataSize, context);
    };
    ForEachObjectAnywhere(show);
    for (const KeptChange* change : State<KeptChanges>().all)
        for (const KeptState& kept : change->States()) show(kept.state);
}

void RecalculateObject(ObjectRef reference, bool redraws) {
    if (reference == kSelection) {
        UpdateGroupBounds(kSelection);
    } else if (Object* object = FindObject(reference)) {
        if (object->members) object->boundsAreStale = true;
        NoteBoundsChanged(*object);
    }
    if (redraws) InvalidateObject(reference, false);
}

void ReportObjectOperation(ObjectRef reference, int16_t operation) {
    LinkMessageParams params{};
    params.operation = operation;
    ReportChange(reference,
                 operation == kOperationGeometry ? kMsgLinkedObjectEdited : kMsgLinkedObjectOperation,
                 params);
}

void MarkObjectChanged(ObjectRef reference, int16_t operation) {
    ReportObjectOperation(reference, operation);
    NoteDocumentChange();
}

void NotifyObjectChange(ObjectRef reference, bool isBefore) {
    InvalidateObject(reference, true);
    if (isBefore) return;
    RecalculateObject(reference, true);
    NoteDocumentChange();
}

static void NoteNewObject(ObjectRef reference) {
    RecalculateObject(reference, true);
    ReportChange(reference, kMsgLinkedObjectChanged);
}

static void SetEdited(ObjectRef reference, bool isEdited) {
    Object* object = FindObject(reference);
    if (!object) return;
    object->header.flags =
        isEdited ? object->header.flags | kObjectEdited : object->header.flags & ~kObjectEdited;
}

static void BeginObjectEdit(ObjectRef reference) {
    InvalidateObject(reference, true);
    SetEdited(reference, true);
}

static void EndObjectEdit(ObjectRef reference, bool redraws) {
    SetEdited(reference, false);
    RecalculateObject(reference, redraws);
}

static void PrepareObjectForEditing(ObjectRef reference) {
    InvalidateObject(reference, true);
}

void NoteNewLook(ObjectRef reference) {
    Object* const object = FindObject(reference);
    if (!object) return;
    ++object->looks;
    TellFollowers(&Follower::LookChanged, *object);
}

void InvalidateObject(ObjectRef reference, bool withHandles) {
    for (const ObjectRef each : ObjectsMeant(reference)) {
        NoteNewLook(each);
        if (const Object* const object = FindObject(each); object && OrderOf(*object))
            MarkForRedraw(*object, withHandles || object->IsSelected());
    }
}

void Withdraw(Object& object) {
    TellFollowers(&Follower::ObjectLeaves, object, false);
    InvalidateObject(object.reference, true);
    if (object.IsSelected()) DeselectObject(object.reference);
    LiftObject(object);
    object.isWithdrawn = true;
    ReportPresence(object);
}

void KeepNewObjects(const std::vector<ObjectRef>& objects) {
    Keep(kOperationNew, objects);
}

void Change(const std::string& name, const std::function<void()>& work) {
    const HeldSelectionNotices held;
    if (BeginUndoableChange() != kNoError) return;
    SetUndoTexts(("Undo " + name).c_str(), ("Redo " + name).c_str());
    work();
    EndUndoableChange(kNoError);
}

void ChangeObjects(const std::string& name, int16_t operation, const std::function<void()>& work) {
    Change(name, [&] {
        ApplyObjectOperation(operation, nullptr);
        InvalidateObject(kSelection, true);
        work();
        InvalidateObject(kSelection, true);
        NoteDocumentChange();
    });
}

void BuildChanges(HostProcs& procs) {
    procs.ApplyObjectOperation = ApplyObjectOperation;
    procs.ForEachObjectData = ForEachObjectData;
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
    procs.RecordObjectCreation = RecordObjectCreation;
}

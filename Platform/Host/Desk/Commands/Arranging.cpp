// Grouping, locking, turning and converting the selected objects.
#include "Core/API/ObjectMessages.h"
#include "Platform/Host/Desk/Commands/Commands.h"
#include "Platform/Host/Desk/Commands/Desk.h"
#include "Platform/Host/Document/Objects/Followers.h"
#include "Platform/Host/Document/Objects/Selection.h"
#include "Platform/Host/Document/Objects/Table.h"
#include "Platform/Host/Document/Text/Editing.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Undo/Undo.h"

#include <algorithm>
#include <utility>

namespace {
// In a group, or else directly on a layer.
struct Place {
    ObjectRef group;
    LayerRef layer;
    int32_t index;
};

Place PlaceOf(const Object& object) {
    return {object.group ? object.group->reference : kNoObject, LayerOf(object)->number,
            OrderOf(object)->IndexOf(object)};
}

void Put(Object& object, const Place& place) {
    if (OrderOf(object)) LiftObject(object);
    Object* const group = FindObject(place.group);
    Layer* const layer = FindLayer(place.layer) ? FindLayer(place.layer) : object.document->currentLayer;
    PlaceObject(object, group ? *group->members : layer->objects, group, place.index);
    host->InvalidateObject(object.reference, true);
}

// An object goes to another place; undo and redo do the same again.
class Relocation : public UndoRecord {
public:
    Relocation(ObjectRef object, const Place& place) : reference(object), other(place) { Exchange(); }
    void Undo() override { Exchange(); }
    void Redo() override { Exchange(); }

private:
    void Exchange() {
        Object* const object = FindObject(reference);
        if (!object || !LayerOf(*object)) return;
        hostGlobals->hostServices->selection->DeselectObject(reference);
        const Place place = std::exchange(other, PlaceOf(*object));
        Put(*object, place);
        LinkMessageParams params{};
        params.other = place.group;
        params.isPresent = true;
        if (place.group != kNoObject) ReportChange(reference, kMsgLinkedObjectRemoved, params);
    }

    ObjectRef reference;
    Place other;
};

void Relocate(ObjectRef object, const Place& place) {
    RecordUndo(std::make_unique<Relocation>(object, place));
}

void PutAbove(ObjectRef made, ObjectRef object) {
    if (OrderOf(*FindObject(made))) LiftObject(*FindObject(made));
    Place place = PlaceOf(*FindObject(object));
    ++place.index;
    Put(*FindObject(made), place);
    host->RecordObjectCreation(made);
}

bool MayArrange(const char* action) {
    EndTrackers();
    return MayEditSelection(action);
}

ObjectRef PathsOf(ObjectRef object);

// Members without an outline, such as images, stay as they are.
ObjectRef PathsOfMembers(ObjectRef group) {
    const GroupSuite& groups = *hostGlobals->hostServices->groups;
    const ObjectRef converted = host->NewGroupObject();
    bool hasPaths = false;
    for (int32_t i = 0; i < host->CountMembers(group); ++i) {
        const ObjectRef member = host->GetMember(group, i);
        const ObjectRef paths = PathsOf(member);
        hasPaths |= paths != kNoObject;
        groups.InsertGroupMember(converted, paths == kNoObject ? host->DuplicateObject(member) : paths, -1);
    }
    if (hasPaths) return converted;
    host->DisposeObject(converted);
    return kNoObject;
}

ObjectRef PathsOf(ObjectRef object) {
    if (host->GetObjectKind(object) == kObjKindGroup) return PathsOfMembers(object);
    ObjectRef plain = kNoObject;
    if (host->GetObjectKind(object) == kObjKindTool && host->ExpandToolObject(object, &plain) == kNoError)
        return plain;
    return host->ConvertToPaths(object);
}
} // namespace

std::vector<ObjectRef> SelectedFromTheBottom() {
    std::vector<ObjectRef> objects = SelectedObjects();
    std::ranges::stable_sort(objects, {}, [](ObjectRef object) {
        const Place place = PlaceOf(*FindObject(object));
        return std::pair(place.layer.value, place.index);
    });
    return objects;
}

void GroupObjects(int16_t kind, const char* name) {
    if (!MayArrange("group the objects")) return;
    if (kind == kObjKindComposite && !host->CanPerformOnSelection("combine the paths")) return;
    const std::vector<ObjectRef> members = SelectedFromTheBottom();
    const Object* const made = MakeNewObject(kind);
    if (!made) return host->ReportError(kOutOfMemory, "group the objects", nullptr);
    const ObjectRef group = made->reference;
    if (kind == kObjKindComposite) host->CopyObjectAttributes(members.front(), group);
    Change(name, [&] {
        PutAbove(group, members.back());
        for (const ObjectRef member : members) Relocate(member, {group, {}, INT32_MAX});
        host->NoteDocumentChange();
    });
    SelectObjects({group});
}

void UngroupObjects() {
    if (!MayArrange("ungroup the objects")) return;
    std::vector<ObjectRef> freed;
    // The members take on their group's matrix, which can't be taken out again exactly.
    ChangeObjects("Ungroup", kOperationTransform, [&] {
        for (const ObjectRef group : SelectedObjects()) {
            if (!FindObject(group)->members) continue;
            while (host->CountMembers(group) > 0)
                Relocate(freed.emplace_back(host->GetMember(group, 0)), PlaceOf(*FindObject(group)));
            host->DeleteObject(group);
        }
    });
    SelectObjects(freed);
}

void LockObjects(bool locks) {
    EndTrackers();
    ChangeObjects(locks ? "Lock" : "Unlock", kOperationOutput, [&] {
        for (ObjectRef object : SelectedObjects()) {
            host->SendObjectMessage(object, locks ? kMsgLayerObjectSet : kMsgLayerObjectCleared, &object);
            if (locks) host->SendNotification(kNotifyLayerObjectSet, &object);
            const uint32_t others = host->GetObjectFlags(object) & ~kObjectLocked;
            host->SetObjectFlags(object, locks ? others | kObjectLocked : others);
        }
    });
}

void TurnObjects(Fixed degrees) {
    if (!MayArrange("turn the objects")) return;
    FixedRect bounds;
    host->GetObjectPlacedBounds(kSelection, &bounds);
    const ZVFixedPoint centre{bounds.top / 2 + bounds.bottom / 2, bounds.left / 2 + bounds.right / 2};
    ChangeObjects("Turn", kOperationRotate, [&] { host->RotateObject(kSelection, degrees, &centre); });
}

void ConvertObjectsToPaths() {
    if (!MayArrange("convert the objects")) return;
    std::vector<ObjectRef> converted;
    Change("Convert to Paths", [&] {
        for (const ObjectRef object : SelectedFromTheBottom()) {
            const ObjectRef paths = PathsOf(object);
            if (paths == kNoObject) continue;
            converted.push_back(paths);
            PutAbove(paths, object);
            host->DeleteObject(object);
        }
    });
    if (converted.empty())
        return host->ReportError(kBadParameter, "convert the objects", "none has an outline");
    SelectObjects(converted);
}

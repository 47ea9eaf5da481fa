#include "Platform/Host/Desk/Commands/Places.h"

#include "Platform/Host/Document/Objects/Changes.h"
#include "Platform/Host/Document/Objects/Followers.h"
#include "Platform/Host/Document/Objects/Selection.h"
#include "Platform/Host/Document/Objects/Table.h"
#include "Platform/Host/Ground/Undo/Undo.h"

#include <utility>

namespace {
void Put(Object& object, const Place& place) {
    if (OrderOf(object)) LiftObject(object);
    Object* const group = FindObject(place.group);
    Layer* const layer = FindLayer(place.layer) ? FindLayer(place.layer) : object.document->currentLayer;
    PlaceObject(object, group ? *group->members : layer->objects, group, place.index);
    InvalidateObject(object.reference, true);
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
        const Place place = std::exchange(other, PlaceOf(reference));
        if (place.group != other.group) DeselectObject(reference);
        Put(*object, place);
        LinkMessageParams params{};
        params.other = place.group;
        params.isPresent = true;
        if (place.group != kNoObject) ReportChange(reference, kMsgLinkedObjectRemoved, params);
    }

    ObjectRef reference;
    Place other;
};
} // namespace

Place PlaceOf(ObjectRef reference) {
    const Object& object = *FindObject(reference);
    return {object.group ? object.group->reference : kNoObject, LayerOf(object)->number,
            OrderOf(object)->IndexOf(object)};
}

void Relocate(ObjectRef object, const Place& place) {
    RecordUndo(std::make_unique<Relocation>(object, place));
}

void PutAbove(ObjectRef made, ObjectRef object) {
    if (OrderOf(*FindObject(made))) LiftObject(*FindObject(made));
    Place place = PlaceOf(object);
    ++place.index;
    Put(*FindObject(made), place);
    RecordObjectCreation(made);
}

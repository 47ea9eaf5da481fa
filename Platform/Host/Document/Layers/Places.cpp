// The objects of layers, and where in the drawing order they lie.
#include "Platform/Host/Document/Layers/Layers.h"
#include "Platform/Host/Document/Objects/Changes.h"
#include "Platform/Host/Document/Objects/Documents.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Selection.h"
#include "Platform/Host/Document/Objects/Table.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Suites.h"

#include <algorithm>

static int32_t CountLayerObjects(LayerRef reference) {
    const Layer* layer = FindLayer(reference);
    return layer ? layer->objects.Count() : 0;
}

static ObjectRef GetNthLayerObject(LayerRef reference, int32_t index) {
    const Layer* layer = FindLayer(reference);
    const Object* object = layer ? layer->objects.At(index - 1) : nullptr;
    return object ? object->reference : kNoObject;
}

LayerRef GetObjectLayer(ObjectRef reference) {
    const Object* object = FindObject(reference);
    const Layer* layer = object ? LayerOf(*object) : nullptr;
    return layer ? layer->number : LayerRef{};
}

static Status Place(Object& object, Layer& layer, int32_t index) {
    if (OrderOf(object)) {
        InvalidateObject(object.reference, true);
        LiftObject(object);
    }
    PlaceObject(object, layer.objects, nullptr, index);
    object.isWithdrawn = false;
    InvalidateObject(object.reference, true);
    NoteDocumentChange();
    return kNoError;
}

static Status MoveObjectToLayer(ObjectRef reference, LayerRef layerReference) {
    Object* object = FindObject(reference);
    Layer* layer = FindLayer(layerReference);
    return object && layer ? Place(*object, *layer, layer->objects.Count()) : kBadParameter;
}

bool FindObjectPlace(PageRef pageReference, ObjectRef reference, ObjectPlace* place) {
    *place = {};
    const Object* object = FindObject(reference);
    const Page* page = FindPage(pageReference);
    const Layer* layer = object ? LayerOf(*object) : nullptr;
    if (!page || !layer || std::ranges::find(page->layers, layer, &PageLayer::layer) == page->layers.end())
        return false;
    while (object->group) object = object->group;
    *place = {layer->number, layer->objects.IndexOf(*object) + 1, object->reference};
    return true;
}

Status InsertObjectAtPlace(const ObjectPlace* place, ObjectRef reference) {
    Object* object = FindObject(reference);
    Layer* layer = FindLayer(place->layer);
    if (!object || !layer) return kBadParameter;
    return Place(*object, *layer, place->position < 1 ? layer->objects.Count() : place->position - 1);
}

static ObjectRef NewShapeObject(int16_t kind, const FixedRect* frame, const ObjectPlace* place) {
    Object* object = MakeNewObject(kind);
    if (!object) return kNoObject;
    SetFrame(*object, *frame);
    const ObjectRef reference = object->reference;
    if (!place || InsertObjectAtPlace(place, reference) == kNoError) return reference;
    DisposeObject(reference);
    return kNoObject;
}

static Status TakeObjectFromPlace(const ObjectPlace* place) {
    Object* object = FindObject(place->object);
    if (!object || !OrderOf(*object)) return kBadParameter;
    InvalidateObject(place->object, true);
    if (object->IsSelected()) DeselectObject(place->object);
    LiftObject(*object);
    NoteDocumentChange();
    return kNoError;
}

void BuildPlaces(PageSuite& suite) {
    suite.CountLayerObjects = CountLayerObjects;
    suite.GetNthLayerObject = GetNthLayerObject;
    suite.GetObjectLayer = GetObjectLayer;
    suite.MoveObjectToLayer = MoveObjectToLayer;
    suite.FindObjectPlace = FindObjectPlace;
    suite.InsertObjectAtPlace = InsertObjectAtPlace;
    suite.TakeObjectFromPlace = TakeObjectFromPlace;

    auto& objects = HostSuite<ObjectSuite>("KTR ZV Object Suite", 1);
    objects.NewShapeObject = NewShapeObject;
    hostGlobals->hostServices->objects = &objects;
}

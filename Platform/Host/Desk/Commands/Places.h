// Where objects lie in the order of a document, and taking them elsewhere.
#pragma once

#include "Core/API/Layers.h"
#include "Core/API/Types.h"

// In a group, or else directly on a layer.
struct Place {
    ObjectRef group;
    LayerRef layer;
    int32_t index;
};

Place PlaceOf(ObjectRef object);

// For undo, too.
void Relocate(ObjectRef object, const Place& place);

// A new object goes right above another one.
void PutAbove(ObjectRef made, ObjectRef object);

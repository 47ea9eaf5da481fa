// Keeping a path and its text together, whatever happens to one of them.
#pragma once

#include "Core/API/ObjectMessages.h"
#include "Core/API/ZVTOOL.h"

namespace pathtext {

// The messages about the module's links.
void TakeLinkMessage(uint32_t message, const LinkMessageParams& params);

// While it is off, reports of changes are the module's own.
extern bool reactsToLinks;

// The host has moved or resized a path text.
void FollowNewFrame(ResizeObjectParams& params);

// Gives a copy a hidden path of its own.
bool OnObjectDuplicated(ObjectRef original, ObjectRef copy);

// Before the host changes objects: their partners are kept for undo too.
void OnObjectListOperation(const ObjectListOperationParams& params);

// Whether an object, or any in it, is a path text or its path.
bool ContainsLinkedObject(ObjectRef object);

// A flag of the layer list passes to the partner.
void ToggleLayerFlagOfPath(ObjectRef text, bool isSet);
void PassLayerToggle(ObjectRef object);

} // namespace pathtext

#pragma once

#include "Core/API/Types.h"

// The index of the module that an object is edited with: the owner of its tool data, or else of an object of
// kind kObjKindTool. -1 for none.
int16_t OwnerModuleOf(ObjectRef object);

// Asks that module to edit it. False when there is none.
bool AskOwnerToEdit(ObjectRef object);

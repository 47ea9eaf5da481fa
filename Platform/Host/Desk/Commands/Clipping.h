#pragma once

#include "Platform/Host/Document/Objects/Model.h"

// What clips a group clips its members then, which are about to leave it.
void PassOnClip(const Object& group);

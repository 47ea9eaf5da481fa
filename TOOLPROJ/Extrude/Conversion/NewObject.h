// Solids as objects of the document.
#pragma once

#include "TOOLPROJ/Extrude/Record/Record.h"
#include "TOOLPROJ/kits/owners/Owned.h"

namespace extrude {
// With the fill and the pen of the source, unless that is -1.
Status CreateExtrudedObject(const Solid& solid, ObjectRef source, OwnedObject& made);

// Within an open change, which must be taken back when it fails. The new object is edited afterwards.
Status PutInPlaceOf(ObjectRef old, OwnedObject made);
} // namespace extrude

// Putting new objects where others lie and taking those away, so that both can be undone.
#pragma once

#include "TOOLPROJ/kits/owners/Owned.h"

namespace knife {

struct Place {
    ObjectPlace onLayer; // of the object, or of the outermost group around it
    ObjectRef group;     // the one that it is a member of, kNoObject for none
    int32_t position;    // in that group, from 1
};

Place PlaceOf(ObjectRef object);

// Beneath what lies there. The object keeps its position on the page, also in a group that is turned.
Status AddAtPlace(OwnedObject object, const Place& place);

Status DeleteCutObject(ObjectRef object);

} // namespace knife

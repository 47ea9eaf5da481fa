// Placed files bring paths along that only clip others: objects of a group, which show nothing themselves.
#pragma once

#include "Core/API/ZVTOOL.h"

inline bool IsUnseenClip(ObjectRef object) {
    return host->IsClippingPath(object) && !host->GetObjectFill(object) && !host->GetObjectPen(object);
}

// What both sessions need of mouse and keys.
#pragma once

#include "Core/API/ZVTOOL.h"

namespace extrude {
// A point of the page, as it lies on an object before its matrix.
inline ZVFixedPoint OnObject(ObjectRef object, ZVFixedPoint point) {
    if (Matrix matrix; host->GetObjectMatrix(object, &matrix)) host->InverseTransformPoint(&point, &matrix);
    return point;
}

// Gives each place on an object that the pointer has, until the button is released.
template <class Follow> void FollowPointer(ObjectRef object, Follow follow) {
    ShortPoint before, now;
    host->GetMouseViewPoint(&before);
    for (bool isDown = true; isDown; before = now) {
        isDown = host->IsMouseStillDown();
        host->GetMouseViewPoint(&now);
        if (now.v != before.v || now.h != before.h) follow(OnObject(object, host->ViewToDocumentPoint(now)));
    }
}

// The keys that would delete or change what is edited.
inline bool IsSwallowed(const TrackerKey& key) {
    return key.code == 2304 || (key.code >= 2306 && key.code <= 2310) || key.code == 2371;
}

// The tools that only look at the document.
inline bool IsLookingTool(OwnerCode code) {
    return code == FourCC("DROP") || code == FourCC("HAND") || code == FourCC("MAGN");
}
} // namespace extrude

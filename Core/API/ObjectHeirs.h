// For whoever puts other objects in the place of one.
//
//     const AcquiredSuite<HeirSuite> heirs(HeirSuite::kName);
//     heirs->PassOnBelongings(old, &made, 1);
#pragma once

#include "Core/API/Types.h"

struct HeirSuite {
    static constexpr char kName[] = "KTR ZV Heir Suite"; // version 1

    // Gives those that take an object's place what belongs to it beside its shape and its paints: name, flags
    // and transparency, its links, and that texts keep away from it. Called inside the open change, while
    // both lie in the document; undo gives it back.
    //
    // The owners of its links get kMsgLinkedObjectsExchanged: with the one heir as the other object, or with
    // pairs of the object and each of its pieces.
    void (*PassOnBelongings)(ObjectRef object, const ObjectRef* heirs, int32_t count);
};

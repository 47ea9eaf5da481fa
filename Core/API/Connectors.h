// Smart lines: objects of kind kObjKindTool that the connector module owns.
//
// A reader makes the object, gives it its frame and a ConnectorRecord, and sends kNotifyRelinkConnector
// (Links.h) once the objects at its ends are there.
#pragma once

#include "Core/API/Types.h"

constexpr OwnerCode kToolCodeConnectors = FourCC("OLnk");

enum ConnectorLinkType : int32_t {
    kLinkBasic = 1,
    kLinkFixedLength = 2,
    kLinkFixedAngle = 3,
    kLinkLocked = 4,
    kLinkKinked = 5,
    kLinkInvisible = 6, // as a locked one, but never drawn
};

// One of the nine points of an object's frame, row by row from the top left. On a smart line only its ends
// count.
using ConnectorAnchor = int16_t;
constexpr ConnectorAnchor kAnchorStart = 0, kAnchorCentre = 4, kAnchorEnd = 8;

// Stored in documents.
struct ConnectorRecord {
    ZVFixedPoint startPoint, endPoint;
    FixedRect bounds; // of the two points, at least 1/65536 wide and high
    ObjectRef lineObject;
    ObjectRef startObject, endObject; // 0 for a free end
    ConnectorAnchor startAnchor, endAnchor;
    ConnectorLinkType linkType;
    union { // 0 for the other types
        int32_t constraint;
        Fixed fixedLength;
        Fixed fixedAngle; // radians, 0 to pi
        struct {
            int16_t startVertical, endVertical; // 1 where the line runs up or down
        } kinks;
    };
};
static_assert(sizeof(ConnectorRecord) == 56 && offsetof(ConnectorRecord, linkType) == 48);

// A flag of object links: the members have no roles, so copies of some of them bring the link along.
constexpr uint32_t kLinkIsCopiedInPart = 0x80000000;

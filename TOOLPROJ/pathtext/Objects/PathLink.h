// A path text and its path: the link between them, hiding the path, and laying the text out on it.
#pragma once

#include "TOOLPROJ/pathtext/Layout/Layout.h"
#include "TOOLPROJ/pathtext/Objects/Undo.h"

namespace pathtext {

// The shapes that a text can be put on.
bool IsPathKind(ObjectRef object);

LinkRef FindPathLink(ObjectRef object);
void NewPathLink(const Members& textAndPath); // without undo
void LinkTextToPath(ObjectRef text, ObjectRef path);
void DissolvePathLink(ObjectRef text);

// -1 for none.
ObjectRef PathTextOfLink(LinkRef link);
ObjectRef PathOfLink(LinkRef link);
ObjectRef PathTextOf(ObjectRef object);
ObjectRef PathOf(ObjectRef object);

// A hidden path lies nowhere, unless it is in a group; so does an overflow object. Its link keeps it with the
// document.
bool IsHidden(ObjectRef object);
bool IsSetAside(ObjectRef object);
void SetAside(ObjectRef object);
void SetPathShown(ObjectRef text, bool isShown);

// A hidden copy, -1 without memory.
ObjectRef DuplicatePathFor(ObjectRef path, ObjectRef text);

void CopyObjectMatrix(ObjectRef from, ObjectRef to);
void RedrawObject(ObjectRef object);

// The top left of an object's own bounds.
ZVFixedPoint GetLocalOrigin(ObjectRef object);

// Lays a path text out. What doesn't fit flows on, and what has room again comes back. False without a path.
bool RelayoutObject(ObjectRef object, bool remeasures = false);

// For the end of the open change, or else for when the host has time.
void QueueRelayout(ObjectRef object, bool remeasures = false);
void RunRelayoutQueue();

// The anchor keeps its share of the way when the path has become longer or shorter.
void RescaleAnchorToPath(ObjectRef text);

} // namespace pathtext

// Which objects of a document are joined: the host's table of links, and one object link of all that take
// part, through which the host reports their changes.
#pragma once

#include "TOOLPROJ/connectors/Module.h"

#include <span>
#include <vector>

namespace connectors {

// Both are 0 while the document has none.
LinkTableRef ConnectorLinkTable();
LinkRef ConnectorObjectLink();
void SetConnectorObjectLink(LinkRef link);

LinkTableRef EnsureLinkStore();
void ClearLinkStore();

bool HasLinks(ObjectRef object);

// All links that reach the objects, also through others; the nearest first.
std::vector<ConnectorLinkEntry> CollectLinks(std::span<const ObjectRef> objects);

// The object, or the selection, and all members within it.
std::vector<ObjectRef> ObjectsWithin(ObjectRef object);

// The lines whose records name an object, also deleted ones.
std::vector<ObjectRef> LinesAttachedTo(ObjectRef object);

// Adds the links that the line's record names; false when the last of them was refused.
bool RegisterConnectorLinks(ObjectRef line);

// Replaces them, after the record's objects, anchors or type have changed from `before`.
void RelinkAfterEdit(ObjectRef line, const ConnectorRecord& before);

// An object is deleted, comes back, or is gone for good.
bool DetachLinksOf(ObjectRef object, bool isDeleted);
bool DropLinksOf(ObjectRef object);

} // namespace connectors

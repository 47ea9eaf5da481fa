// Drawing a new smart line, and dragging an end of one that is there.
#pragma once

#include "TOOLPROJ/connectors/Module.h"

#include <optional>
#include <span>

namespace connectors {

void CreateConnector(ZVFixedPoint press);

// kAnchorStart or kAnchorEnd, when one lies at a corner (kHandleTopLeft ...) of the line's frame.
std::optional<ConnectorAnchor> EndAtCorner(ObjectRef line, int16_t corner);
void DragConnectorEnd(ObjectRef line, ConnectorAnchor which);

// The object was cut up: each end that it held goes to the nearest anchor of a piece.
void HoldOnToPieces(ObjectRef object, std::span<const ObjectPair> pieces);

} // namespace connectors

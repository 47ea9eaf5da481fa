// Keeping a smart line for undo, before it is changed.
#pragma once

#include "Core/API/Types.h"

namespace connectors {

// Its points, type and attachments; the links follow them. Does nothing while nothing is recorded.
void RecordConnectorUndo(ObjectRef line);

} // namespace connectors

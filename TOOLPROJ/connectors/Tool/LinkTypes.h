// Giving a smart line another type, length or angle.
#pragma once

#include "TOOLPROJ/connectors/Module.h"

namespace connectors {

// The value is a length, a direction from 0 to 2 pi, or the two flags of a kinked line; other types have
// none. The start stays, and what hangs on the end goes along.
void SetConnectorLinkType(ObjectRef line, ConnectorLinkType type, int32_t value);

// The dialog that asks for both.
void RunSmartLineManager(ObjectRef line);

} // namespace connectors

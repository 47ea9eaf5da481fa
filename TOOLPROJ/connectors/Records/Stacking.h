// Where a smart line lies in the drawing order: beneath what it joins, but above the grounds on which that
// lies.
#pragma once

#include "TOOLPROJ/connectors/Module.h"

namespace connectors {

void StackNewLine(const ConnectorRecord& record);

// A line that holds on to other places now goes up when a ground would hide it. Its place is kept for undo.
void RaiseAboveGrounds(ObjectRef line);

} // namespace connectors

// Where a smart line lies in the drawing order: beneath what it joins, but above the grounds on which that
// lies.
#pragma once

#include "TOOLPROJ/connectors/Module.h"

namespace connectors {

void StackNewLine(const ConnectorRecord& record);

// One of which an end was dragged goes up when a ground would hide it, and keeps its place for undo.
void RaiseAboveGrounds(ObjectRef line);

} // namespace connectors

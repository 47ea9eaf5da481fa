// How smart lines look.
#pragma once

#include "Core/API/ObjectMessages.h"
#include "TOOLPROJ/connectors/Module.h"

namespace connectors {

// With the view's pen, from the record's points, type and directions.
void DrawConnectorLine(const ConnectorRecord& record);

void DrawConnector(const DrawObjectParams& params);
void DrawConnectorHandles(ObjectRef line);
bool DrawConnectorData(const ObjectDataParams& params);
void GetConnectorPolygon(ObjectPolygonParams& params);

} // namespace connectors

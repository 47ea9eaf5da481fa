// Records and the table of links in files.
#pragma once

#include "Core/API/ObjectMessages.h"
#include "TOOLPROJ/connectors/Module.h"

#include <optional>

namespace connectors {

void SwapConnectorRecord(ConnectorRecord& record);

// Empty when the stream doesn't hold a whole one.
std::optional<ConnectorRecord> ReadConnectorRecord(const ObjectDataParams& params);
void ReadConnectorData(ObjectDataParams& params);
void WriteConnectorData(ObjectDataParams& params);

// The four messages about the document's data.
void ServeDocumentData(uint32_t message, DocumentDataParams& params);

} // namespace connectors

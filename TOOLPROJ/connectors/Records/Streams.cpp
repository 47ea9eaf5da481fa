#include "TOOLPROJ/connectors/Records/Streams.h"

#include "TOOLPROJ/connectors/Records/LinkStore.h"
#include "TOOLPROJ/connectors/Records/Record.h"

namespace connectors {

namespace {

Status WriteLinkStore(StreamRef stream) {
    const LinkRef link = ConnectorObjectLink();
    if (const Status status = host->WriteConnectorLinks(ConnectorLinkTable(), stream)) return status;
    return host->WriteStreamBytes(stream, &link, sizeof link);
}

// The object link has another reference now, which kMsgObjectLinkRead tells.
Status ReadLinkStore(StreamRef stream) {
    if (const Status status = host->ReadConnectorLinks(EnsureLinkStore(), stream)) return status;
    return host->ReadStreamBytes(stream, nullptr, sizeof(LinkRef));
}

} // namespace

void SwapConnectorRecord(ConnectorRecord& record) {
    static constexpr SwapTemplateEntry kFields[] = {{kSwapLong, 2}, {kSwapLong, 2},  {kSwapLong, 4},
                                                    {kSwapLong, 3}, {kSwapShort, 2}, {kSwapLong, 1},
                                                    {kSwapEnd, 0}};
    host->SwapRecordBytes(&record, kFields);
    if (record.linkType != kLinkKinked) return host->SwapLongBytes(&record.constraint);
    host->SwapShortBytes(&record.kinks.startVertical);
    host->SwapShortBytes(&record.kinks.endVertical);
}

std::optional<ConnectorRecord> ReadConnectorRecord(const ObjectDataParams& params) {
    ConnectorRecord record;
    if (params.size < int32_t(sizeof record) || host->ReadStreamBytes(params.stream, &record, sizeof record))
        return {};
    return record;
}

void ReadConnectorData(ObjectDataParams& params) {
    std::optional<ConnectorRecord> record = ReadConnectorRecord(params);
    if (record) record->lineObject = params.object;
    if (!record || host->SetObjectPrivateData(params.object, &*record, sizeof *record) < 0)
        params.status = kBadParameter;
}

void WriteConnectorData(ObjectDataParams& params) {
    params.status =
        IsConnector(params.object)
            ? host->WriteStreamBytes(params.stream, &RecordOf(params.object), sizeof(ConnectorRecord))
            : kBadParameter;
}

void ServeDocumentData(uint32_t message, DocumentDataParams& params) {
    const LinkTableRef table = ConnectorLinkTable();
    if (message == kMsgGetDocumentDataSize) {
        const int32_t size = host->GetConnectorLinksSize(table);
        params.size = size > 0 ? size + int32_t(sizeof(LinkRef)) : size;
    } else if (message != kMsgSwapDocumentData) {
        params.answered = 1;
        params.succeeded =
            (message == kMsgWriteDocumentData ? WriteLinkStore : ReadLinkStore)(params.stream) == kNoError;
    } else if (params.resource == host->GetDocResource(kToolCodeConnectors, 0)) {
        if (table) host->SwapConnectorLinks(table);
        params.answered = 1;
        params.succeeded = bool(table);
    }
}

} // namespace connectors

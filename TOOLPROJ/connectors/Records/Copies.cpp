#include "TOOLPROJ/connectors/Records/Copies.h"

#include "TOOLPROJ/connectors/Records/LinkStore.h"
#include "TOOLPROJ/connectors/Records/Record.h"
#include "TOOLPROJ/kits/drafting/Tools.h"

#include <unordered_map>

namespace connectors {

void RelinkDuplicates(std::span<const ObjectPair> pairs) {
    std::unordered_map<int32_t, ObjectRef> copies;
    for (const auto& [original, copy] : pairs) copies.emplace(original.value, copy);
    for (const auto& [original, line] : pairs) {
        if (!IsConnector(line)) continue;
        ConnectorRecord& record = RecordOf(line);
        record.lineObject = line;
        for (ObjectRef* attached : {&record.startObject, &record.endObject})
            *attached = *attached ? copies[attached->value] : ObjectRef();
        FitConnectorToBox(LocalBoundsOf(line), line);
        RegisterConnectorLinks(line);
    }
}

void RelinkPasted(const ObjectLinkReadParams& params) {
    constexpr int32_t kPriority = 888;
    if (!ConnectorObjectLink())
        SetConnectorObjectLink(params.link);
    else if (params.link != ConnectorObjectLink())
        host->PostDeferredCall(ModuleState().moduleHandler, &params.link, sizeof params.link, kPriority);
    RelinkDuplicates({params.pairs, size_t(params.pairCount)});
}

void ExchangeConnectorReferences(ObjectRef a, ObjectRef b) {
    if (host->ExchangeLinkedObjects(ConnectorLinkTable(), a, b) != kNoError) return;
    const LinkRef link = ConnectorObjectLink();
    for (int32_t i = 0; i < host->CountObjectLinkMembers(link); ++i) {
        const ObjectRef line = host->GetObjectLinkMember(link, i);
        if (!IsConnector(line)) continue;
        ConnectorRecord& record = RecordOf(line);
        record.lineObject = line;
        for (ObjectRef* attached : {&record.startObject, &record.endObject})
            *attached = *attached == a ? b : *attached == b ? a : *attached;
    }
}

} // namespace connectors

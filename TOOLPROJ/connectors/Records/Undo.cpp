#include "TOOLPROJ/connectors/Records/Undo.h"

#include "TOOLPROJ/connectors/Records/LinkStore.h"
#include "TOOLPROJ/connectors/Records/Record.h"

#include <utility>

namespace connectors {

namespace {

bool HasSameLinks(const ConnectorRecord& a, const ConnectorRecord& b) {
    return a.startObject == b.startObject && a.endObject == b.endObject && a.startAnchor == b.startAnchor &&
           a.endAnchor == b.endAnchor && IsRigid(a.linkType) == IsRigid(b.linkType);
}

int32_t ExchangeRecords(UndoRef step, UndoAction action, void*) {
    auto& kept = *static_cast<ConnectorRecord*>(host->GetUndoStepData(step));
    const ObjectRef line = kept.lineObject;
    if ((action != kUndoStep && action != kRedoStep) || !IsConnector(line)) return 0;
    std::swap(kept, RecordOf(line));
    kept.lineObject = line;
    UpdateConnectorBounds(line);
    if (!HasSameLinks(kept, RecordOf(line))) RelinkAfterEdit(line, kept);
    return 0;
}

} // namespace

void RecordConnectorUndo(ObjectRef line) {
    UndoRef step;
    if (host->NewUndoStep(&step, ExchangeRecords, sizeof(ConnectorRecord), kToolCodeConnectors)) return;
    auto& kept = *static_cast<ConnectorRecord*>(host->GetUndoStepData(step)) = RecordOf(line);
    kept.lineObject = line;
    host->CommitUndoStep(step, kNoError);
}

} // namespace connectors

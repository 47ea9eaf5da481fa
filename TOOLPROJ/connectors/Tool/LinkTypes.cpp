#include "TOOLPROJ/connectors/Tool/LinkTypes.h"

#include "TOOLPROJ/connectors/Records/LinkStore.h"
#include "TOOLPROJ/connectors/Records/Record.h"
#include "TOOLPROJ/connectors/Records/Undo.h"
#include "TOOLPROJ/connectors/Upkeep/LinkChange.h"
#include "TOOLPROJ/kits/owners/Undo.h"

namespace connectors {

namespace {

// The start stays where it is, unless the object at the end can't move.
bool IsEndHeld(const ConnectorRecord& record) {
    return record.endObject && IsObjectFrozen(record.endObject);
}

void ScaleToLength(ConnectorRecord& record) {
    if (record.startPoint == record.endPoint) return;
    if (IsEndHeld(record))
        record.startPoint = FixedLengthPoint(record.startPoint, record.endPoint, record.fixedLength);
    else
        record.endPoint = FixedLengthPoint(record.endPoint, record.startPoint, record.fixedLength);
}

void RotateToAngle(ConnectorRecord& record) {
    const double length = InPoints(FixedPointDistance(record.startPoint, record.endPoint));
    const double angle = InPoints(record.fixedAngle);
    DoublePoint way{std::sin(angle) * length, std::cos(angle) * length};
    if (IsVertical(record.fixedAngle)) way = {std::copysign(length, way.v), 0};
    if (IsEndHeld(record))
        record.startPoint = record.endPoint - DoublePairToFixed(way);
    else
        record.endPoint = record.startPoint + DoublePairToFixed(way);
    if (record.fixedAngle > kFixedPi) record.fixedAngle -= kFixedPi;
}

void AdjustToNewConstraint(ConnectorRecord& record) {
    if (record.linkType == kLinkFixedLength) ScaleToLength(record);
    if (record.linkType == kLinkFixedAngle) RotateToAngle(record);
}

} // namespace

void SetConnectorLinkType(ObjectRef line, ConnectorLinkType type, int32_t value) {
    UndoableChange change(LoadResString(kTextUndoSettings), LoadResString(kTextUndoSettings + 1));
    if (change.Refusal()) return;
    RecordConnectorUndo(line);
    ConnectorRecord& record = RecordOf(line);
    const ConnectorRecord before = record;
    record.linkType = type;
    record.constraint = type == kLinkBasic || IsRigid(type) ? 0 : value;
    if (IsRigid(type) != IsRigid(before.linkType)) RelinkAfterEdit(line, before);
    AdjustToNewConstraint(record);
    UpdateConnectorBounds(line);
    SettleLinks(line);
    host->NoteDocumentChange();
    change.End();
}

} // namespace connectors

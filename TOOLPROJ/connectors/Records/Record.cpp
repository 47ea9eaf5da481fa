#include "TOOLPROJ/connectors/Records/Record.h"

#include "TOOLPROJ/connectors/Records/SeenPart.h"
#include "TOOLPROJ/kits/drafting/Tools.h"

#include <cstdlib>

namespace connectors {

namespace {

void Restack(const ConnectorRecord& record) {
    const PageSuite& pages = *hostGlobals->hostServices->pages;
    const ObjectRef line = record.lineObject;
    if (host->GetEnclosingGroup(line) != kNoObject) return;
    int32_t position = host->GetObjectStackIndex(line);
    for (const ObjectRef attached : {record.startObject, record.endObject}) {
        if (!attached || pages.GetObjectLayer(attached) != pages.GetObjectLayer(line)) continue;
        const ObjectRef group = host->GetOutermostGroup(attached);
        position = std::min(position, host->GetObjectStackIndex(group == kNoObject ? attached : group));
    }
    host->SetObjectStackIndex(line, position);
}

// Level lines are rather upright then.
bool HasQuarterTurn(const Matrix& matrix) {
    return std::abs(matrix.m[1]) > std::abs(matrix.m[0]);
}

// A kinked line leaves what is the middle of the top or of the bottom now vertically.
bool LeavesVertically(ObjectRef object, ConnectorAnchor anchor) {
    Matrix matrix;
    const bool isTurned = object && host->GetObjectMatrix(object, &matrix) && HasQuarterTurn(matrix);
    return isTurned ? anchor == 3 || anchor == 5 : anchor == 1 || anchor == 7;
}

} // namespace

bool IsConnector(ObjectRef object) {
    return IsOwnedBy(object, kToolCodeConnectors) &&
           host->GetObjectInfo(object, kInfoDataSize) == int32_t(sizeof(ConnectorRecord));
}

ConnectorRecord& RecordOf(ObjectRef line) {
    return *static_cast<ConnectorRecord*>(host->GetObjectData(line));
}

FixedRect GetConnectorBox(ObjectRef object) {
    return IsConnector(object) ? EndsOf(RecordOf(object)) : LocalBoundsOf(object);
}

FixedRect BoundsOfEnds(ZVFixedPoint start, ZVFixedPoint end) {
    FixedRect bounds = RectOf(start, start);
    host->ExtendRectToPoint(&end, &bounds);
    if (bounds.bottom == bounds.top) bounds.bottom = Sum(bounds.bottom, 1);
    if (bounds.right == bounds.left) bounds.right = Sum(bounds.right, 1);
    return bounds;
}

bool IsObjectFrozen(ObjectRef object) {
    if (host->IsObjectEditLocked(object)) return true;
    const PageSuite& pages = *hostGlobals->hostServices->pages;
    const LayerRef layer = pages.GetObjectLayer(object);
    return layer && !pages.IsLayerEditable(layer);
}

LinkedObject DescribeShape(ObjectRef object) {
    LinkedObject linked{};
    linked.box = GetConnectorBox(object);
    if (IsConnector(object)) {
        linked.record = RecordOf(object); // its matrix is worked into the points as soon as it gets one
        return linked;
    }
    linked.isFrozen = IsObjectFrozen(object);
    if (Matrix matrix; host->GetObjectMatrix(object, &matrix)) linked.matrix = matrix;
    const int16_t kind = host->GetObjectKind(object);
    linked.isOval = kind == kObjKindOval;
    if (kind == kObjKindRoundRect)
        host->GetRoundRectRadii(object, &linked.cornerRadii.v, &linked.cornerRadii.h);
    return linked;
}

LinkedObject DescribeObject(ObjectRef object) {
    LinkedObject linked = DescribeShape(object);
    if (!linked.record) linked.seen = SeenPartOf(object, linked);
    return linked;
}

ZVFixedPoint GetAnchorPoint(ObjectRef object, ConnectorAnchor anchor) {
    const LinkedObject linked = DescribeObject(object);
    return linked.GetAnchorPoint(linked.box, anchor);
}

ZVFixedPoint InverseTransformPointByObject(ObjectRef object, ZVFixedPoint point) {
    if (Matrix matrix; host->GetObjectMatrix(object, &matrix)) host->InverseTransformPoint(&point, &matrix);
    return point;
}

Status StoreConnectorRecord(ConnectorRecord record) {
    Restack(record);
    if (record.startObject) record.startPoint = GetAnchorPoint(record.startObject, record.startAnchor);
    if (record.endObject) record.endPoint = GetAnchorPoint(record.endObject, record.endAnchor);
    UpdateConnectorConstraint(record);
    if (host->SetObjectPrivateData(record.lineObject, &record, sizeof record) < 0) return kOutOfMemory;
    UpdateConnectorBounds(record.lineObject);
    return kNoError;
}

void UpdateConnectorConstraint(ConnectorRecord& record) {
    switch (record.linkType) {
    case kLinkFixedLength:
        record.fixedLength = FixedPointDistance(record.startPoint, record.endPoint);
        break;
    case kLinkFixedAngle:
        record.fixedAngle = LineAngle(record.startPoint, record.endPoint);
        break;
    case kLinkKinked:
        record.kinks = {LeavesVertically(record.startObject, record.startAnchor),
                        LeavesVertically(record.endObject, record.endAnchor)};
        break;
    default:
        record.constraint = 0;
    }
}

void UpdateConnectorBounds(ObjectRef line) {
    ConnectorRecord& record = RecordOf(line);
    host->InvalidateObject(line, true);
    record.bounds = BoundsOfEnds(record.startPoint, record.endPoint);
    host->SetObjectFrame(line, &record.bounds);
    host->RecalculateObject(line, false);
    host->InvalidateObject(line, true);
}

void SetEnds(ConnectorRecord& record, const FixedRect& ends) {
    record.startPoint = TopLeft(ends);
    record.endPoint = BottomRight(ends);
    record.bounds = BoundsOfEnds(record.startPoint, record.endPoint);
    if (!ConstraintHolds(record, ends)) UpdateConnectorConstraint(record);
}

FixedRect OrientConnectorRect(const ConnectorRecord& record, const FixedRect& box) {
    FixedRect ways = box - record.bounds;
    if (record.endPoint.v < record.startPoint.v) std::swap(ways.top, ways.bottom);
    if (record.endPoint.h < record.startPoint.h) std::swap(ways.left, ways.right);
    return EndsOf(record) + ways;
}

void FitConnectorToBox(const FixedRect& box, ObjectRef line) {
    ConnectorRecord& record = RecordOf(line);
    const bool isMoved = SizeOf(box) == SizeOf(record.bounds);
    SetEnds(record, OrientConnectorRect(record, box));
    if (!isMoved && record.linkType != kLinkKinked) UpdateConnectorConstraint(record);
}

void BakeConnectorTransform(ObjectRef line) {
    Matrix matrix;
    if (!host->GetObjectMatrix(line, &matrix)) return;
    ConnectorRecord& record = RecordOf(line);
    host->TransformPoint(&record.startPoint, &matrix);
    host->TransformPoint(&record.endPoint, &matrix);
    if (record.linkType != kLinkKinked)
        UpdateConnectorConstraint(record);
    else if (HasQuarterTurn(matrix))
        record.kinks = {!record.kinks.startVertical, !record.kinks.endVertical};
    host->SetObjectMatrix(line, nullptr);
    UpdateConnectorBounds(line);
}

} // namespace connectors

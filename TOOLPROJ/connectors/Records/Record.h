// The record of a smart line, and the object that carries it.
#pragma once

#include "TOOLPROJ/connectors/Module.h"
#include "TOOLPROJ/connectors/Solver/LinkedObject.h"

namespace connectors {

bool IsConnector(ObjectRef object); // with a whole record
ConnectorRecord& RecordOf(ObjectRef line);

constexpr FixedRect EndsOf(const ConnectorRecord& record) {
    return RectOf(record.startPoint, record.endPoint);
}
FixedRect GetConnectorBox(ObjectRef object);
FixedRect BoundsOfEnds(ZVFixedPoint start, ZVFixedPoint end);

// Locked, or on a layer that can't be edited.
bool IsObjectFrozen(ObjectRef object);
LinkedObject DescribeShape(ObjectRef object); // as if nothing clipped it
LinkedObject DescribeObject(ObjectRef object);
ZVFixedPoint GetAnchorPoint(ObjectRef object, ConnectorAnchor anchor);
ZVFixedPoint InverseTransformPointByObject(ObjectRef object, ZVFixedPoint point);

// Completes a new line's record and gives it to the line, which goes beneath what it joins.
Status StoreConnectorRecord(ConnectorRecord record);

// The length, angle or directions as the points and anchors have them.
void UpdateConnectorConstraint(ConnectorRecord& record);

// The record's bounds and the line's frame, from its points.
void UpdateConnectorBounds(ObjectRef line);

// A length or angle that no longer holds is taken from the new points; a kinked line keeps its directions.
void SetEnds(ConnectorRecord& record, const FixedRect& ends);

// The ends when the record's bounds become another box: each follows the edges that it lies on.
FixedRect OrientConnectorRect(const ConnectorRecord& record, const FixedRect& box);
void FitConnectorToBox(const FixedRect& box, ObjectRef line);

// Works the line's matrix into its points.
void BakeConnectorTransform(ObjectRef line);

} // namespace connectors

#include "TOOLPROJ/connectors/Tool/Drawing.h"

#include "TOOLPROJ/connectors/Records/Record.h"
#include "TOOLPROJ/connectors/Records/Streams.h"
#include "TOOLPROJ/kits/drafting/Feedback.h"

#include <vector>

namespace connectors {

namespace {

using KinkedRoute = std::vector<ZVFixedPoint>;

KinkedRoute BuildKinkedRoute(ZVFixedPoint start, ZVFixedPoint end, bool startVertical, bool endVertical) {
    if (startVertical != endVertical)
        return {start, startVertical ? ZVFixedPoint{end.v, start.h} : ZVFixedPoint{start.v, end.h}, end};
    const ZVFixedPoint middle{(start.v >> 1) + (end.v >> 1), (start.h >> 1) + (end.h >> 1)};
    if (startVertical) return {start, {middle.v, start.h}, {middle.v, end.h}, end};
    return {start, {start.v, middle.h}, {end.v, middle.h}, end};
}

KinkedRoute RouteOf(const ConnectorRecord& record) {
    if (record.linkType != kLinkKinked) return {record.startPoint, record.endPoint};
    return BuildKinkedRoute(record.startPoint, record.endPoint, record.kinks.startVertical,
                            record.kinks.endVertical);
}

void DrawInBox(ConnectorRecord record, const FixedRect& box) {
    SetEnds(record, OrientConnectorRect(record, box));
    DrawConnectorLine(record);
}

} // namespace

void DrawConnectorLine(const ConnectorRecord& record) {
    if (record.linkType == kLinkKinked) {
        const KinkedRoute route = RouteOf(record);
        DrawProcs().DrawViewPolygon(kDrawFrame, route.data(), int16_t(route.size()));
    } else if (record.linkType != kLinkInvisible) {
        DrawProcs().DrawViewLine(record.startPoint, record.endPoint);
    }
}

// A selected line is drawn where the host wants it, which may be ahead of its record.
void DrawConnector(const DrawObjectParams& params) {
    if (!IsConnector(params.object)) return;
    const ConnectorRecord& record = RecordOf(params.object);
    if (params.bounds != record.bounds && host->IsMemberOf(kSelection, params.object))
        DrawInBox(record, params.bounds);
    else
        DrawConnectorLine(record);
}

void DrawConnectorHandles(ObjectRef line) {
    if (!IsConnector(line)) return;
    const ViewDrawing drawing;
    DrawProcs().DrawHandle(RecordOf(line).startPoint);
    DrawProcs().DrawHandle(RecordOf(line).endPoint);
}

bool DrawConnectorData(const ObjectDataParams& params) {
    std::optional<ConnectorRecord> record = ReadConnectorRecord(params);
    if (!record) return false;
    record->bounds = BoundsOfEnds(record->startPoint, record->endPoint);
    DrawInBox(*record, params.area);
    return true;
}

void GetConnectorPolygon(ObjectPolygonParams& params) {
    constexpr int16_t kOnePolygon = 1;
    params.status = kBadParameter;
    if (!IsConnector(params.object)) return;
    const KinkedRoute route = RouteOf(RecordOf(params.object));
    params.status = host->NewBlock(&params.points, int64_t(PointListSize(int32_t(route.size()))));
    if (params.status != kNoError) return;
    params.kind = kOnePolygon;
    params.points->reserved = 0;
    params.points->count = int32_t(route.size());
    std::ranges::copy(route, params.points->points);
}

} // namespace connectors

// Generalized drawing primitives: curves and rounded rectangles.
#include "TOOLPROJ/IMPORT/Objects/Shapes.h"
#include "TOOLPROJ/IMPORT/Records/StdMap.h"

namespace import {
namespace {
void HandleGdp(CImport& importer, const Record& record) {
    importer.DispatchRecord(record.Int32(), record, kGdpTable);
}

// The host wants the point between two segments twice. A count that fits no joined segments has them so.
void HandleGdpBezier(CImport& importer, const Record& record) {
    const GdpLayout gdp(record);
    if (gdp.pointCount < 4 || record.Int32(gdp.data) != kJoinedCubics) return;
    const bool areJoined = gdp.pointCount % 3 == 1;
    FixedPoints points;
    points.reserve(gdp.pointCount * 4 / 3);
    for (size_t i = 0; i < gdp.pointCount; ++i) {
        const ZVFixedPoint point = DoublePointToFixed(importer.MapImportPoint(record.Point(gdp.PointAt(i))));
        const bool isJunction = areJoined && i % 3 == 0 && i > 0 && i + 1 < gdp.pointCount;
        points.insert(points.end(), isJunction ? 2 : 1, point);
    }
    importer.AddObject(obj::CBezierObj(points), AttributeKind::kLine);
}

void HandleGdpRoundRect(CImport& importer, const Record& record) {
    const GdpLayout gdp(record);
    if (gdp.pointCount < 2) return;
    const DoubleRect rect = NormalizeDoubleRect(importer.MapImportRect(record.Corners(gdp.PointAt(0))));
    const DoublePoint radii = record.Point(gdp.data);
    importer.AddObject(obj::CRoundRect(DoubleRectToFixed(rect), importer.ScaleImportLength(radii.x),
                                       importer.ScaleImportLength(radii.y)),
                       AttributeKind::kFillAndEdge);
}

constexpr RecordEntry kEntries[] = {
    {kGdp, HandleGdp},
    {kGdpBezier, HandleGdpBezier, kGdpTable},
    {kGdpRoundRect, HandleGdpRoundRect, kGdpTable},
};
} // namespace

const RecordEntries kGdpRecords = kEntries;

} // namespace import

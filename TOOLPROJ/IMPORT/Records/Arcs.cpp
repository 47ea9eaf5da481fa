// Records of circles, ellipses and their arcs.
#include "TOOLPROJ/IMPORT/Geometry/ThreePoints.h"
#include "TOOLPROJ/IMPORT/Objects/Shapes.h"
#include "TOOLPROJ/IMPORT/Records/StdMap.h"

namespace import {
namespace {
using CloseType = std::optional<int16_t>; // none for an open arc

void AddArcClosure(FixedPoints& curve, int16_t closeType, DoublePoint centre) {
    if (closeType == kClosePie) obj::CBezierObj::AppendLine(curve, DoublePointToFixed(centre));
    obj::CBezierObj::ClosePath(curve);
}

void AddArc(CGdsf& reader, obj::CObjBase arc, CloseType closeType, DoublePoint centre) {
    if (!closeType) return reader.AddObject(arc, AttributeKind::kLine);
    if (closeType != kClosePie && closeType != kCloseChord)
        return reader.AddObject(arc, AttributeKind::kFillAndEdge);
    FixedPoints curve = arc.GetPoints();
    AddArcClosure(curve, *closeType, centre);
    arc.ReleaseHostObject();
    reader.AddObject(obj::CBezierObj(curve), AttributeKind::kFillAndEdge);
}

DoublePoint DirectionAt(const Record& record, size_t offset) {
    const DoublePoint direction = record.Point(offset);
    if (direction == DoublePoint()) throw UnusableRecord();
    return direction;
}

gdp::COval Checked(const gdp::COval& oval) {
    if (oval.IsDegenerate()) throw UnusableRecord();
    return oval;
}

gdp::COval OvalOf(const CGdsf& reader, const Record& record) {
    return Checked({reader.MapImportPoint(record.Point(16)), reader.MapImportPoint(record.Point(40)),
                    reader.MapImportPoint(record.Point(64))});
}

void AddThreePointArc(CGdsf& reader, const Record& record, CloseType closeType) {
    constexpr double kLeastArea = 0.1; // twice that of the triangle; below it the points lie on a line
    const DoublePoint start = reader.MapImportPoint(record.Point(16));
    const DoublePoint through = reader.MapImportPoint(record.Point(40));
    const DoublePoint end = reader.MapImportPoint(record.Point(64));
    if (std::abs(Cross(through - start, end - start)) < kLeastArea) {
        const FixedPoints line{DoublePointToFixed(start), DoublePointToFixed(through),
                               DoublePointToFixed(end)};
        reader.AddObject(obj::CPolygonObj(line), AttributeKind::kLine);
    } else if (const std::optional<CircularArc> arc = ArcFromThreePoints(start, end, through)) {
        AddArc(reader,
               obj::CArcObj(arc->circle, host->ConvertDoubleToFixed(arc->bearing),
                            host->ConvertDoubleToFixed(arc->sweep)),
               closeType, arc->centre);
    }
}

void AddCentreArc(CGdsf& reader, const Record& record, CloseType closeType) {
    const double radius = std::abs(reader.ScaleImportLength(record.Double(72)));
    const DoublePoint centre = reader.MapImportPoint(record.Point());
    const gdp::COval circle =
        Checked({centre, centre + DoublePoint{radius, 0}, centre + DoublePoint{0, radius}});
    const gdp::ArcAngles angles =
        gdp::ComputeCircularArcAngles(reader.ScalePoint(DirectionAt(record, 40)),
                                      reader.ScalePoint(DirectionAt(record, 56)), reader.Picture().mapping);
    AddArc(reader, obj::CArcObj(circle, angles), closeType, centre);
}

void AddEllipticalArc(CGdsf& reader, const Record& record, CloseType closeType) {
    const gdp::COval oval = OvalOf(reader, record);
    const CoordMapping& mapping = reader.Picture().mapping;
    const gdp::ArcAngles angles = oval.ComputeOvalArc(mapping.MapDirection(DirectionAt(record, 88)),
                                                      mapping.MapDirection(DirectionAt(record, 104)));
    AddArc(reader, obj::CArcObj(oval, angles), closeType, oval.cornerP);
}

void HandleCircle(CImport& importer, const Record& record) {
    const DoublePoint centre = importer.MapImportPoint(record.Point());
    const double radius = std::abs(importer.ScaleImportLength(record.Double(40)));
    importer.AddObject(obj::COvalObj(DoubleRectToFixed(
                           {centre.x - radius, centre.y - radius, centre.x + radius, centre.y + radius})),
                       AttributeKind::kFillAndEdge);
}

void HandleArcThreePoint(CImport& importer, const Record& record) {
    AddThreePointArc(importer, record, {});
}

void HandleArcThreePointClose(CImport& importer, const Record& record) {
    AddThreePointArc(importer, record, record.Int16(88));
}

void HandleArcCenter(CImport& importer, const Record& record) {
    AddCentreArc(importer, record, {});
}

void HandleArcCenterClose(CImport& importer, const Record& record) {
    AddCentreArc(importer, record, record.Int16(80));
}

void HandleEllipse(CImport& importer, const Record& record) {
    importer.AddObject(obj::COvalObj(OvalOf(importer, record)), AttributeKind::kFillAndEdge);
}

void HandleEllipticalArc(CImport& importer, const Record& record) {
    AddEllipticalArc(importer, record, {});
}

void HandleEllipticalArcClose(CImport& importer, const Record& record) {
    AddEllipticalArc(importer, record, record.Int16(120));
}

constexpr RecordEntry kEntries[] = {
    {kCircle, HandleCircle},
    {kArcThreePoint, HandleArcThreePoint},
    {kArcThreePointClose, HandleArcThreePointClose},
    {kArcCenter, HandleArcCenter},
    {kArcCenterClose, HandleArcCenterClose},
    {kEllipse, HandleEllipse},
    {kEllipticalArc, HandleEllipticalArc},
    {kEllipticalArcClose, HandleEllipticalArcClose},
};
} // namespace

const RecordEntries kArcRecords = kEntries;

} // namespace import

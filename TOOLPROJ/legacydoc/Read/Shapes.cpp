// Lines, boxes, arcs and polygons, and the line style of every shape.
#include "TOOLPROJ/legacydoc/Read/LineEnds.h"
#include "TOOLPROJ/legacydoc/Read/Reader.h"

namespace {
PenRecord BuildPenRecord(const ObjectRecord& record, bool isMacFile) {
    constexpr int32_t kButt = 0, kMiter = 0, kRound = 1, kSquare = 2;
    constexpr Fixed kEightDegrees = 9151;
    PenRecord pen{std::max(record.PenSize(0), 0), std::max(record.PenSize(1), 0), 0, 0, 0, kButt, kRound, 0};
    if (record.type == kObjKindLine || record.type == kObjKindPolygon || record.type == kObjKindBezier) {
        pen.cap = pen.join = isMacFile ? kSquare : kRound;
    } else if (record.type == kObjKindRect) {
        pen.miterLimit = kEightDegrees;
        pen.cap = kSquare;
        pen.join = kMiter;
    }
    return pen;
}

// Its count is 0 when there is none.
DashRecord GetDashRecord(const LegacyDocState& state, const ObjectRecord& record) {
    if (!IsDashed(record)) return {};
    if (record.type == kObjKindLine)
        return ConvertDashRecord(state.GetLegacyObjectData(record).Get<LegacyDash>(kLineDataSize));
    const auto dash = state.GetTableEntry(kDashTable, kDashEntrySize, record.dash).Get<LegacyDash>();
    return dash.count > 1 ? ConvertDashRecord(dash) : DashRecord{};
}

Outcome ApplyPaint(Reader& reader, const ObjectRecord& record, ObjectRef object) {
    const Outcome outcome = ApplyPenAndFill(reader, record, object);
    return outcome == Outcome::Done ? DoneIf(ApplyPenAndShape(reader, record, object)) : outcome;
}

bool IsMeasuringLine(const ObjectRecord& record) {
    const int style = record.second & kLineStyleMask;
    return style >= 4 && style <= 7;
}

// The file has the width and height of the corners' oval.
void ConvertRoundRect(const ObjectRecord& record, ObjectRef object) {
    host->SetRoundRectRadii(object, record.second * (kFixedOne / 2), record.first * (kFixedOne / 2));
}

// The file has the bounds of the whole oval.
void ConvertArc(const ObjectRecord& record, FixedRect bounds, ObjectRef object) {
    const Fixed start = record.first * kFixedOne, sweep = record.second * kFixedOne;
    host->SetArcAngles(object, start, sweep);
    host->GetArcRect(start, sweep, &bounds);
    host->SetObjectFrame(object, &bounds);
}
} // namespace

bool ApplyPenAndShape(const Reader& reader, const ObjectRecord& record, ObjectRef object) {
    const PenRecord pen = BuildPenRecord(record, reader.state.isMacFile);
    const DashRecord dash = GetDashRecord(reader.state, record);
    const LineEnds ends = ConvertLineEnds(reader.state, record);
    OwnedBlock<PenRecord> nib;
    if (nib.Allocate(sizeof pen)) return false;
    *nib.Get() = pen;
    const auto end = [&](bool isThere) { return isThere ? ends.block.Get() : Block<LineEndRecord>(); };
    const LineStyleDescription description{kFillColor, nib.Get(),         sizeof pen,     dash.count > 0,
                                           dash,       end(ends.atStart), end(ends.atEnd)};
    const OwnedAttribute style(host->NewLineStyle(&description));
    return style && host->AssignObjectLineStyle(object, style.Get());
}

Outcome ConvertLine(Reader& reader, const ObjectRecord& record, ObjectRef object) {
    FieldReader data = reader.state.GetLegacyObjectData(record);
    LegacyLine line;
    if (!data(line.whole, line.fractions).IsWhole()) return Outcome::Unrecognised;
    data(line.end);
    if (IsMeasuringLine(record) && reader.NeedTool(kOwnerDimension)) {
        if (const Outcome outcome = ConvertMeasuringLine(reader, line, object); outcome != Outcome::Done)
            return outcome;
    } else {
        const FixedRect ends = JoinCorners(line.whole, line.fractions, reader.state.isMacFile);
        if (host->SetObjectPrivateData(object, &ends, sizeof(LineData)) < 0) return Outcome::Failed;
    }
    return ApplyPaint(reader, record, object);
}

Outcome ConvertBoxedShape(Reader& reader, const ObjectRecord& record, ObjectRef object) {
    if (record.type == kObjKindRoundRect) ConvertRoundRect(record, object);
    if (record.type == kObjKindArc) ConvertArc(record, reader.state.GetRecordBounds(record), object);
    return ApplyPaint(reader, record, object);
}

bool SetPoints(ObjectRef object, const std::vector<ZVFixedPoint>& points) {
    const size_t size = PointListSize(int32_t(points.size()));
    OwnedBlock<PointList> list;
    if (list.Allocate(int64_t(size))) return false;
    list->reserved = 0;
    list->count = int32_t(points.size());
    std::ranges::copy(points, list->points);
    return host->SetObjectPrivateData(object, list, int32_t(size)) >= 0;
}

Outcome ConvertPolygon(Reader& reader, const ObjectRecord& record, ObjectRef object, int32_t pointsLeftOut) {
    FieldReader data = reader.state.GetLegacyObjectData(record);
    const auto count = data.Get<int32_t>(offsetof(PointList, count));
    if (count < 1 || count > data.Left() / int64_t(sizeof(ZVFixedPoint))) return Outcome::Unrecognised;
    std::vector<ZVFixedPoint> points(size_t(std::max(count - pointsLeftOut, 1)));
    for (ZVFixedPoint& point : points) data(point);
    if (!SetPoints(object, points)) return Outcome::Failed;
    if (record.type == kObjKindPolygon && record.flags & kRecordIsClosed)
        host->SetObjectFlags(object, host->GetObjectFlags(object) | kObjectClosed);
    return ApplyPaint(reader, record, object);
}

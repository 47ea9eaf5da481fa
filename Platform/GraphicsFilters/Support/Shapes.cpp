// The records of the writer's shapes: each becomes the simplest object that looks like it.
#include "Platform/GraphicsFilters/Support/Writer.h"

namespace filters {
namespace {
constexpr double kThinLine = 1; // points

bool IsWholeDegrees(double angle) {
    constexpr double kSlight = 1e-7;
    return std::abs(std::remainder(angle / kTurn * 360, 1)) < kSlight;
}

bool IsAPoint(const Contour& contour) {
    return contour.points.size() < 4;
}
} // namespace

void Writer::EmitLine(const Contour& contour) const {
    if (contour.isCurved)
        session.Emit(GdpOf(kGdpBezier, contour.points).Int32(kJoinedCubics));
    else
        session.Emit(RecordOf(kPolyline, contour.Flattened()));
}

void Writer::EmitRegions(const Path& path) const {
    for (const Contour& contour : path.contours) {
        if (&contour != &path.contours.front()) Emit(kNewRegion);
        EmitLine(contour);
    }
}

void Writer::EmitArea(const Path& path) const {
    const Contour& first = path.contours.front();
    if (path.contours.size() > 1 || first.isCurved) {
        Emit(kBeginFigure);
        EmitRegions(path);
        Emit(kEndFigure);
    } else if (first.IsUprightRectangle()) {
        session.Emit(RecordOf(kRectangle, {first.points[0], first.points[6]}));
    } else {
        session.Emit(RecordOf(kPolygon, first.Flattened()));
    }
}

void Writer::Stroke(const Path& path, Pen pen) {
    std::optional<Path> dashes;
    if (!LineTypeOf(pen)) {
        dashes = CutIntoDashes(path, pen.dashes, pen.dashPhase);
        if (dashes)
            session.Spend(kWorkForObject * double(dashes->contours.size()));
        else
            session.NoteLoss("very fine dashes are solid lines");
        pen.dashes.clear();
    }
    const std::vector<Contour>& lines = dashes ? dashes->contours : path.contours;
    if (lines.empty()) return;
    SetPen(pen, false);
    if (lines.size() > 1) session.Emit(RecordBuilder(kBeginGroup).At(72));
    for (const Contour& line : lines) EmitLine(line);
    if (lines.size() > 1) Emit(kEndGroup);
}

void Writer::Draw(const Path& given, const Style& style) {
    Path path = given;
    std::erase_if(path.contours, IsAPoint);
    if (!style.fill && !style.pen) return;
    const bool isThin = !style.fill && style.pen->width <= kThinLine;
    if (!Admit({path.Bounds(), isThin, &path}, style)) return;
    bool hasEdge =
        style.pen && !NeedsCutDashes(style) && std::ranges::all_of(path.contours, &Contour::isClosed);
    if (style.fill || hasEdge) {
        std::vector<Path> parts{path};
        for (Contour& contour : parts[0].contours) contour.Close();
        if (style.fill && style.fillsAllItWindsRound) parts = EvenOddParts(session, parts[0]);
        hasEdge = hasEdge && parts.size() == 1 && parts[0] == path;
        SetArea(style.fill, hasEdge ? style.pen : std::nullopt);
        for (const Path& part : parts)
            for (const Path& object : PartsForObjects(part)) EmitArea(object);
    }
    if (style.pen && !hasEdge) Stroke(path, *style.pen);
}

void Writer::Draw(const Ellipse& ellipse, const Style& style) {
    const Path outline = Path::Of(ellipse);
    if (NeedsCutDashes(style) || ellipse.first.Across(ellipse.second) == 0) return Draw(outline, style);
    if (!Admit({outline.Bounds(), false, &outline}, style)) return;
    SetArea(style.fill, style.pen);
    if (ellipse.IsCircle())
        session.Emit(RecordOf(kCircle, {ellipse.centre}).Double(ellipse.first.Length()));
    else
        session.Emit(RecordOf(
            kEllipse, {ellipse.centre, ellipse.centre + ellipse.first, ellipse.centre + ellipse.second}));
}

// Arcs that are given by directions lose the fractions of their degrees, so only some are written so.
void Writer::DrawArc(const Ellipse& ellipse, double from, double sweep, std::optional<int16_t> closeType,
                     const Style& style) {
    constexpr double kLeastRadius = 5, kLargestRadius = 8000,
                     kLeastSweep = 0.5; // for three points to tell it well
    Path outline;
    outline.ArcTo(ellipse, from, sweep);
    if (closeType == kClosePie) outline.LineTo(ellipse.centre);
    if (closeType) outline.Close();

    const Point start = ellipse.Direction(from), end = ellipse.Direction(from + sweep);
    const double radius = ellipse.first.Length();
    const bool isCircle = ellipse.IsCircle();
    const bool isWhole =
        IsWholeDegrees(isCircle ? std::atan2(start.y, start.x) : from) && IsWholeDegrees(sweep);
    const bool byPoints = isCircle && radius > kLeastRadius && radius < kLargestRadius && sweep > kLeastSweep;
    if (NeedsCutDashes(style) || !(sweep > 0 && sweep < kTurn * 0.99) ||
        ellipse.first.Across(ellipse.second) == 0 || !(isWhole || byPoints))
        return Draw(outline, style);
    if (!Admit({outline.Bounds(), false, &outline}, style)) return;

    if (closeType)
        SetArea(style.fill, style.pen);
    else if (style.pen)
        SetPen(*style.pen, false);
    RecordBuilder record(0);
    if (!isWhole) {
        record = RecordOf(closeType ? kArcThreePointClose : kArcThreePoint,
                          {ellipse.At(from), ellipse.At(from + sweep / 2), ellipse.At(from + sweep)});
    } else if (isCircle) { // the record's arc runs counter-clockwise
        const bool isClockwise = ellipse.first.Across(ellipse.second) > 0;
        record = RecordOf(closeType ? kArcCenterClose : kArcCenter, {ellipse.centre});
        PutVector(PutVector(record, isClockwise ? end : start), isClockwise ? start : end).Double(radius);
    } else {
        record = RecordOf(closeType ? kEllipticalArcClose : kEllipticalArc,
                          {ellipse.centre, ellipse.centre + ellipse.first, ellipse.centre + ellipse.second});
        PutVector(PutVector(record, start), end);
    }
    session.Emit(closeType ? record.Int16(*closeType) : record);
}

void Writer::DrawRoundRect(const Box& box, Point radii, const Style& style) {
    if (!(radii.x > 0 && radii.y > 0)) return Draw(Path::Of(box), style);
    if (NeedsCutDashes(style)) {
        const Point corners[] = {{box.right - radii.x, box.bottom - radii.y},
                                 {box.left + radii.x, box.bottom - radii.y},
                                 {box.left + radii.x, box.top + radii.y},
                                 {box.right - radii.x, box.top + radii.y}};
        Path outline;
        for (int i = 0; i < 4; ++i)
            outline.ArcTo({corners[i], {radii.x, 0}, {0, radii.y}}, i * kTurn / 4, kTurn / 4);
        outline.Close();
        return Draw(outline, style);
    }
    const Path outline = Path::Of(box);
    if (!Admit({box, false, &outline}, style)) return;
    SetArea(style.fill, style.pen);
    session.Emit(
        GdpOf(kGdpRoundRect, {{box.left, box.top}, {box.right, box.bottom}}).Double(radii.x).Double(radii.y));
}

void Writer::DrawPolygonSet(const std::vector<FlaggedPoint>& points, const Style& style) {
    Path outline;
    RecordBuilder record(kPolygonSet);
    for (const auto& [point, edgeFlag] : points) {
        outline.LineTo(point);
        record.Point(point.x, pageHeight - point.y, edgeFlag);
    }
    if (!Admit({outline.Bounds(), false, &outline}, style)) return;
    if (NeedsCutDashes(style)) session.NoteLoss("dashed edges of polygon sets are solid");
    SetArea(style.fill, style.pen);
    session.Emit(record);
}

} // namespace filters

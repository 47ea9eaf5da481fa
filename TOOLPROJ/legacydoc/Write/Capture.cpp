// What no record of its own can hold (shapes that are turned or clipped, arrowheads, the line styles of
// modules) goes back to the host, which hands it down as polygons and curves.
#include "TOOLPROJ/legacydoc/Write/Capture.h"

#include "TOOLPROJ/kits/owners/Owned.h"

#include <cmath>
#include <numbers>

namespace {
DrawingCapture& Running() {
    return static_cast<DrawingCapture&>(ShapeCatcher::Running());
}

ViewSettings& Settings() {
    return *hostGlobals->currentView->settings;
}

bool PassesThrough(int32_t kind) {
    const ViewSettings& settings = Settings();
    return kind & kDrawClip || Running().clips.AreThere() || settings.hasMatrix || settings.hasArrows ||
           settings.lineStyle > kLastPlainLineStyle;
}

// The pattern stays when the ink is a module's.
void TakeInk(const ViewInk& ink, bool isUsed, uint8_t& pattern, RGBColor& color) {
    if (!isUsed || !ink.visible || ink.kind == kFillNone)
        pattern = 0;
    else if (ink.kind == kFillColor)
        color = ToRgb(ink.color);
    else
        color = PlainColorOf(ink.attribute).value_or(color);
}

ObjectRecord InitDrawnRecord(const FixedRect& bounds, int8_t type, int32_t kind) {
    const ViewSettings& settings = Settings();
    ObjectRecord record = InitObjectRecord(bounds, type);
    SetPenSize(record, settings.penWidth, settings.penHeight);
    TakeInk(settings.pen, kind & kDrawFrame && settings.lineStyle, record.penPattern, record.penColor);
    const bool hasBrush = kind & kDrawFill && settings.fill.visible;
    TakeInk(hasBrush ? settings.fill : settings.pen, hasBrush || kind & kDrawFillWithPen, record.fillPattern,
            record.fillColor);
    return record;
}

// The older program lets the strokes of lines, polygons and boxes reach out by half of the pen at both ends.
// They are that much shorter in the file, so that the gaps stay open.
LegacyDash CurrentDash(int8_t type) {
    constexpr Fixed kShortest = kFixedOne / 16;
    const ViewSettings& settings = Settings();
    DashRecord dash = settings.dash;
    const bool reachesOut =
        type == kObjKindLine || type == kObjKindPolygon || type == kObjKindBezier || type == kObjKindRect;
    if (reachesOut && settings.lineCap == 0)
        for (int16_t i = 0; i + 1 < dash.count; i += 2) {
            const Fixed reach = std::clamp(dash.lengths[i] - kShortest, 0, settings.penWidth);
            dash.lengths[i] -= reach;
            dash.lengths[i + 1] += reach;
        }
    return ConvertDashRecord(dash);
}

void LinkCurrentDash(ObjectRecord& record) {
    if (!Settings().hasDash) return;
    record.dash = Running().writer.state.FindOrAddDash(CurrentDash(record.type));
    record.flags |= kRecordIsDashed;
    if (record.dash < 0) Running().writer.Check(kOutOfMemory);
}

// Modules draw a shape's area first and then its outline. Where both are the same they are one object.
bool JoinsItsArea(const ObjectRecord& outline, Bytes data) {
    PlannedRecords& planned = Running().writer.planned;
    if (planned.empty() || !planned.back().isArea) return false;
    ObjectRecord& area = planned.back().record;
    if (area.penPattern || area.type != outline.type || area.first != outline.first ||
        area.second != outline.second || !std::ranges::equal(area.bounds, outline.bounds) ||
        !std::ranges::equal(area.fractions, outline.fractions) ||
        !std::ranges::equal(planned.back().data, data))
        return false;
    const ObjectRecord before = std::exchange(area, outline);
    area.fillPattern = before.fillPattern;
    area.fillColor = before.fillColor;
    return true;
}

int32_t AddShape(ObjectRecord record, int32_t kind, Bytes data = {}) {
    LinkCurrentDash(record);
    if (kind == kDrawFrame && JoinsItsArea(record, data)) return 0;
    Writer& writer = Running().writer;
    writer.Add(record, data);
    // A shape's shadow has a colour of its own.
    const bool hasFill = !writer.hasSpecialFill || host->GetFillKind(Settings().fill.attribute) > kFillColor;
    writer.planned.back().isArea = kind & kDrawFill && hasFill;
    return 0;
}

int32_t CaptureLine(ZVFixedPoint from, ZVFixedPoint to) {
    constexpr int16_t kGoesLeft = 1, kGoesUp = 2;
    if (PassesThrough(kDrawFrame)) return Running().savedProcs.DrawViewLine(from, to);
    FixedRect bounds;
    host->PointsToFixedRect(&from, &to, &bounds);
    ObjectRecord record = InitDrawnRecord(bounds, kObjKindLine, kDrawFrame);
    record.first = int16_t((to.h < from.h ? kGoesLeft : 0) | (to.v < from.v ? kGoesUp : 0));
    LegacyLine line;
    SplitCorners({from.v, from.h, to.v, to.h}, line.whole, line.fractions);
    FieldWriter data;
    data.At(kLineDataSize).At(0)(line);
    if (Settings().hasDash) {
        record.second |= kLineIsDashed;
        const LegacyDash dash = CurrentDash(kObjKindLine);
        data(dash.count);
        for (int16_t i = 0; i < dash.count; ++i) data(dash.lengths[i]);
    }
    Running().writer.Add(record, data.Written());
    return 0;
}

int32_t CaptureRect(int32_t kind, const FixedRect* rect) {
    if (PassesThrough(kind)) return Running().savedProcs.DrawViewRect(kind, rect);
    return AddShape(InitDrawnRecord(*rect, kObjKindRect, kind), kind);
}

int32_t CaptureOval(int32_t kind, const FixedRect* rect) {
    if (PassesThrough(kind)) return Running().savedProcs.DrawViewOval(kind, rect);
    return AddShape(InitDrawnRecord(*rect, kObjKindOval, kind), kind);
}

int32_t CaptureRoundRect(int32_t kind, const FixedRect* rect, Fixed cornerWidth, Fixed cornerHeight) {
    if (PassesThrough(kind))
        return Running().savedProcs.DrawViewRoundRect(kind, rect, cornerWidth, cornerHeight);
    ObjectRecord record = InitDrawnRecord(*rect, kObjKindRoundRect, kind);
    record.first = int16_t(cornerWidth >> 16);
    record.second = int16_t(cornerHeight >> 16);
    return AddShape(record, kind);
}

int32_t CaptureArc(int32_t kind, const FixedRect* oval, Fixed start, Fixed extent) {
    if (PassesThrough(kind)) return Running().savedProcs.DrawViewArc(kind, oval, start, extent);
    const auto degrees = [](Fixed radians) {
        return std::lround(radians * (180 / std::numbers::pi) / kFixedOne);
    };
    ObjectRecord record = InitDrawnRecord(*oval, kObjKindArc, kind);
    record.first = int16_t(90 - degrees(start));
    record.second = int16_t(-degrees(extent));
    ShortRect whole;
    uint16_t fractions[4];
    host->SplitFixedRect(oval, &whole, fractions);
    FieldWriter data;
    data(LegacyLineEnd(), int16_t(0), whole.top, whole.left, whole.bottom, whole.right, fractions);
    return AddShape(record, kind, data.Written());
}

void WritePolygonRecord(int8_t type, int32_t kind, const PagePolygon& points) {
    if (points.empty()) return;
    const int32_t header[] = {0, int32_t(points.size())};
    FieldWriter data;
    data.At(int64_t(PointListSize(header[1]))).At(0)(header);
    for (const ZVFixedPoint& point : points) data(point);
    FixedRect bounds;
    (type == kObjKindBezier ? host->GetCurveBounds : host->GetPolygonBounds)(
        reinterpret_cast<const PointList*>(data.Written().data()), &bounds);
    AddShape(InitDrawnRecord(bounds, type, kind), kind, data.Written());
}

// The file has no shapes with holes: their outlines are joined, each going back to the very first point.
void WriteCombined(int32_t kind, const std::vector<PagePolygon>& outlines) {
    PagePolygon joined;
    for (const PagePolygon& outline : outlines) {
        if (outline.empty()) continue;
        joined.insert(joined.end(), outline.begin(), outline.end());
        if (outline.back().v != outline[0].v || outline.back().h != outline[0].h)
            joined.push_back(outline[0]);
        joined.push_back(ZVFixedPoint(joined[0]));
    }
    WritePolygonRecord(kObjKindPolygon, kind, joined);
}

void WriteShape(int32_t kind, const CaughtPath& path) {
    const ShapeCatcher& catcher = Running();
    const bool isCut = catcher.clips.AreThere();
    // The pieces of a line's own shape overlap, and have no holes.
    const bool hasHoles = path.parts.size() > 1 && !(kind & kDrawFillWithPen && path.mayOverlap);
    if (isCut || hasHoles) {
        if (const int32_t fill = kind & ~kDrawFrame) WriteCombined(fill, catcher.AreaOf(path));
        kind &= kDrawFrame;
    }
    if (!kind) return;
    const int8_t type = path.isCurved && !isCut ? kObjKindBezier : kObjKindPolygon;
    for (const PagePolygon& part : isCut ? catcher.LinesOf(path) : path.parts)
        WritePolygonRecord(type, kind, part);
}

// Lines have round ends in the file, which would reach out of their clip.
int32_t NeedsStrokeShape(int32_t) {
    const ViewSettings& settings = Settings();
    const bool wouldReachOut =
        Running().clips.AreThere() && settings.penWidth > kFixedOne && settings.pen.kind == kFillColor;
    return wouldReachOut || settings.lineStyle > kLastPlainLineStyle;
}

// A shape whose gradient or hatch is written as such comes in one piece, not as its owner would draw it. The
// further areas of a module's shape, such as the lid of a disk, have the mean colour.
int32_t PrepareFill(const ViewInk* ink) {
    const Writer& writer = Running().writer;
    const bool hasArea = std::ranges::any_of(writer.planned, &PlannedRecord::isArea);
    ViewInk& fill = Settings().fill;
    const OwnerCode owner = host->GetFillKind(fill.attribute);
    if (writer.hasSpecialFill && owner > kFillColor) {
        fill.kind = hasArea ? owner : kFillColor;
        fill.color = hostGlobals->whiteColorSpec;
    }
    return Running().savedProcs.PrepareViewFill(ink);
}
} // namespace

DrawingCapture::DrawingCapture(Writer& writer) : ShapeCatcher(WriteShape), writer(writer) {
    if (!*this) return;
    ViewDrawProcs& procs = *hostGlobals->currentView->drawProcs;
    procs.DrawViewLine = CaptureLine;
    procs.DrawViewRect = CaptureRect;
    procs.DrawViewRoundRect = CaptureRoundRect;
    procs.DrawViewOval = CaptureOval;
    procs.DrawViewArc = CaptureArc;
    procs.PrepareViewFill = PrepareFill;
    procs.NeedsStrokeShape = NeedsStrokeShape;
    // Letters that are drawn, not written as a text, would be lost otherwise.
    procs.NeedsTextShapes = [](const char*, int32_t) { return 1; };
}

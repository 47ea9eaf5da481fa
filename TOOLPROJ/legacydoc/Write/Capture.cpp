// What no record of its own can hold (shapes that are turned or clipped, arrowheads, the line styles of
// modules) goes back to the host, which hands it down as polygons and curves.
#include "TOOLPROJ/legacydoc/Write/Capture.h"

#include "TOOLPROJ/kits/owners/Owned.h"

#include <cmath>
#include <numbers>

namespace {
using Points = std::vector<ZVFixedPoint>;

constexpr uint32_t kLastPlainLineStyle = 25; // above it are the codes of modules

DrawingCapture* running;

ViewSettings& Settings() {
    return *hostGlobals->currentView->settings;
}

bool PassesThrough(int32_t kind) {
    const ViewSettings& settings = Settings();
    return kind & kDrawClip || running->clips.AreThere() || settings.hasMatrix || settings.hasArrows ||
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
    ObjectRecord record = running->writer.InitObjectRecord(bounds, type);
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
    record.dash = running->writer.state.FindOrAddDash(CurrentDash(record.type));
    record.flags |= kRecordIsDashed;
    if (record.dash < 0) running->writer.Check(kOutOfMemory);
}

// Modules draw a shape's area first and then its outline. Where both are the same they are one object.
bool JoinsItsArea(ObjectRecord outline, Bytes data) {
    const Writer& writer = running->writer;
    LegacyDocState& state = running->writer.state;
    const int32_t last = state.docRecord.recordCount - 1;
    const std::optional<ObjectRecord> area = state.GetLegacyObject(last);
    if (writer.filledRecord != last || !area || area->penPattern || area->type != outline.type ||
        area->first != outline.first || area->second != outline.second ||
        !std::ranges::equal(area->bounds, outline.bounds) ||
        !std::ranges::equal(area->fractions, outline.fractions) ||
        !std::ranges::equal(state.GetLegacyObjectData(*area).Take(area->dataLength), data))
        return false;
    outline.fillPattern = area->fillPattern;
    outline.fillColor = area->fillColor;
    outline.dataRef = area->dataRef;
    outline.dataLength = area->dataLength;
    outline.ordinal = area->ordinal;
    state.PutLegacyObject(last, outline);
    return true;
}

int32_t AddShape(ObjectRecord record, int32_t kind, Bytes data = {}) {
    Writer& writer = running->writer;
    LinkCurrentDash(record);
    if (kind == kDrawFrame && writer.filledRecord && JoinsItsArea(record, data)) return 0;
    const int16_t number = writer.AddObject(record, data);
    if (kind & kDrawFill && !writer.filledRecord) writer.filledRecord = number;
    return 0;
}

int32_t CaptureLine(ZVFixedPoint from, ZVFixedPoint to) {
    constexpr int16_t kGoesLeft = 1, kGoesUp = 2;
    if (PassesThrough(kDrawFrame)) return running->savedProcs.DrawViewLine(from, to);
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
    running->writer.AddObject(record, data.Written());
    return 0;
}

int32_t CaptureRect(int32_t kind, const FixedRect* rect) {
    if (PassesThrough(kind)) return running->savedProcs.DrawViewRect(kind, rect);
    return AddShape(InitDrawnRecord(*rect, kObjKindRect, kind), kind);
}

int32_t CaptureOval(int32_t kind, const FixedRect* rect) {
    if (PassesThrough(kind)) return running->savedProcs.DrawViewOval(kind, rect);
    return AddShape(InitDrawnRecord(*rect, kObjKindOval, kind), kind);
}

int32_t CaptureRoundRect(int32_t kind, const FixedRect* rect, Fixed cornerWidth, Fixed cornerHeight) {
    if (PassesThrough(kind))
        return running->savedProcs.DrawViewRoundRect(kind, rect, cornerWidth, cornerHeight);
    ObjectRecord record = InitDrawnRecord(*rect, kObjKindRoundRect, kind);
    record.first = int16_t(cornerWidth >> 16);
    record.second = int16_t(cornerHeight >> 16);
    return AddShape(record, kind);
}

int32_t CaptureArc(int32_t kind, const FixedRect* oval, Fixed start, Fixed extent) {
    if (PassesThrough(kind)) return running->savedProcs.DrawViewArc(kind, oval, start, extent);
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

void WritePolygonRecord(int8_t type, int32_t kind, const Points& points) {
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

Points FlattenCurve(const Points& curve) {
    constexpr Fixed kTolerance = kFixedOne / 16; // a whole point would leave corners that everybody sees
    Points flat;
    for (size_t i = 0; i + 4 <= curve.size(); i += 4)
        host->FlattenBezier(
            &curve[i], kTolerance,
            [](Fixed h, Fixed v, void* data) {
                Points& points = *static_cast<Points*>(data);
                if (points.empty() || points.back().v != v || points.back().h != h) points.push_back({v, h});
            },
            &flat);
    return flat;
}

// In straight lines, and moved beside the path where the line runs there.
Points AsPolygon(const Points& part, bool isCurved) {
    Points points = isCurved ? FlattenCurve(part) : part;
    if (!Settings().pathOffset) return points;
    const OwnedBlock<PointList> moved(
        host->OffsetPolyline(points.data(), int32_t(points.size()), Settings().pathOffset));
    if (!moved) running->writer.Check(kOutOfMemory);
    return moved ? Points(moved->points, moved->points + moved->count) : Points();
}

std::vector<Points> AsPolygons(const std::vector<Points>& parts, bool isCurved) {
    std::vector<Points> polygons;
    for (const Points& part : parts) polygons.push_back(AsPolygon(part, isCurved));
    return polygons;
}

// The file has no shapes with holes: their outlines are joined, each going back to the very first point.
void WriteCombined(int32_t kind, const std::vector<Points>& outlines) {
    Points joined;
    for (const Points& outline : outlines) {
        if (outline.empty()) continue;
        joined.insert(joined.end(), outline.begin(), outline.end());
        if (outline.back().v != outline[0].v || outline.back().h != outline[0].h)
            joined.push_back(outline[0]);
        joined.push_back(ZVFixedPoint(joined[0]));
    }
    WritePolygonRecord(kObjKindPolygon, kind, joined);
}

void WriteClipped(int32_t kind, const std::vector<Points>& polygons, bool haveHoles) {
    const ShapeClips& clips = running->clips;
    const int32_t fill = kind & (kDrawFill | kDrawFillWithPen);
    if (fill) WriteCombined(fill, clips.Cut(polygons, true, !haveHoles));
    if (kind & kDrawFrame)
        for (const Points& line : clips.Cut(polygons, false))
            WritePolygonRecord(kObjKindPolygon, kDrawFrame, line);
}

int32_t CapturePath(int32_t kind, const PathPoint* points, const int32_t* counts, int16_t partCount,
                    bool isCurved) {
    const ViewSettings& settings = Settings();
    if (settings.lineStyle > kLastPlainLineStyle) kind &= ~kDrawFrame;
    std::vector<Points> parts;
    for (int16_t i = 0; i < partCount; points += counts[i++]) {
        Points& part = parts.emplace_back(size_t(counts[i]));
        host->ConvertDoublePoints(points, counts[i], part.data());
        if (settings.hasMatrix) host->TransformPoints(part.data(), counts[i], &settings.matrix);
    }
    if (kind & kDrawClip) {
        running->clips.Add(AsPolygons(parts, isCurved), settings.nonZeroWinding);
        return 0;
    }
    // The pieces of a line's own shape overlap, and have no holes.
    const bool haveHoles = !(kind & kDrawFillWithPen && settings.nonZeroWinding);
    if (running->clips.AreThere()) {
        WriteClipped(kind, AsPolygons(parts, isCurved), haveHoles);
        return 0;
    }
    if (kind & (kDrawFill | kDrawFillWithPen) && partCount > 1 && haveHoles) {
        WriteCombined(kind & ~kDrawFrame, AsPolygons(parts, isCurved));
        kind &= kDrawFrame;
    }
    if (!kind) return 0;
    for (const Points& part : parts)
        if (isCurved && !settings.pathOffset)
            WritePolygonRecord(kObjKindBezier, kind, part);
        else
            WritePolygonRecord(kObjKindPolygon, kind, AsPolygon(part, isCurved));
    return 0;
}

int32_t CapturePolyline(int32_t kind, const PathPoint* points, const int32_t* counts, int16_t parts) {
    return CapturePath(kind, points, counts, parts, false);
}
int32_t CapturePolygon(int32_t kind, const PathPoint* points, const int32_t* counts, int16_t parts) {
    return CapturePath(kind, points, counts, parts, true);
}

// Lines have round ends in the file, which would reach out of their clip.
int32_t NeedsStrokeShape(int32_t) {
    const ViewSettings& settings = Settings();
    const bool wouldReachOut =
        running->clips.AreThere() && settings.penWidth > kFixedOne && settings.pen.kind == kFillColor;
    return wouldReachOut || settings.lineStyle > kLastPlainLineStyle;
}

// A shape whose gradient or hatch is written as such comes in one piece, not as its owner would draw it. The
// further areas of a module's shape, such as the lid of a disk, have the mean colour.
int32_t PrepareFill(const ViewInk* ink) {
    const Writer& writer = running->writer;
    ViewInk& fill = Settings().fill;
    const OwnerCode owner = host->GetFillKind(fill.attribute);
    if (writer.hasSpecialFill && owner > kFillColor) {
        fill.kind = writer.filledRecord ? owner : kFillColor;
        fill.color = hostGlobals->whiteColorSpec;
    }
    return running->savedProcs.PrepareViewFill(ink);
}
} // namespace

DrawingCapture::DrawingCapture(Writer& writer)
    : writer(writer), savedProcs(*hostGlobals->currentView->drawProcs) {
    ViewDrawProcs* const procs = host->BeginCustomDrawing();
    if (!procs) return;
    running = this;
    procs->GetViewScale(&scaleH, &scaleV);
    procs->SetViewScale(kFixedOne, kFixedOne);
    procs->DrawViewLine = CaptureLine;
    procs->DrawViewRect = CaptureRect;
    procs->DrawViewRoundRect = CaptureRoundRect;
    procs->DrawViewOval = CaptureOval;
    procs->DrawViewArc = CaptureArc;
    procs->DrawViewPolygons = CapturePolyline;
    procs->DrawViewCurves = CapturePolygon;
    procs->PrepareViewFill = PrepareFill;
    procs->ResetViewDrawing = hostGlobals->standardDrawProcs->ResetViewDrawing;
    procs->ResetViewPen = hostGlobals->standardDrawProcs->ResetViewPen;
    procs->BeginViewClip = [] {
        running->clips.Begin();
        return 1;
    };
    procs->SetViewClip = [] { return 1; };
    procs->EndViewClip = [] {
        running->clips.End();
        return 1;
    };
    procs->NeedsStrokeShape = NeedsStrokeShape;
    // Letters that are drawn, not written as a text, would be lost otherwise.
    procs->NeedsTextShapes = [](const char*, int32_t) { return 1; };
}

DrawingCapture::~DrawingCapture() {
    if (running != this) return;
    running = nullptr;
    host->EndCustomDrawing();
    *hostGlobals->currentView->drawProcs = savedProcs;
    savedProcs.SetViewScale(scaleH, scaleV);
}

DrawingCapture::operator bool() const {
    return running == this;
}

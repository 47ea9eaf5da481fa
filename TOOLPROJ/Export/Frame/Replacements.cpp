// The gate's procedures in the view. Each hands what the host draws to the filter, or back to the host, which
// breaks it up into simpler things that come here again.
#include "TOOLPROJ/Export/Frame/ZVGATE.h"

#include <algorithm>
#include <iterator>
#include <span>
#include <utility>

namespace {
constexpr Checker Check{"ZVGATE"};
constexpr int32_t kFillBits = kDrawFill | kDrawFillWithPen;
constexpr int16_t kMostDashLengths = 6;

CExportFilter& Filter() {
    return OrvaneGate::Current().Filter();
}
template <class Procedure> Procedure Host(Procedure replacement) {
    return OrvaneGate::Current().Bypasses().Previous(replacement);
}

// What the host's own procedures would find out before they draw.
int32_t VisiblePart(int32_t verb) {
    const ViewSettings& port = gCurrentPort();
    if (verb & kDrawClip) return kDrawClip;
    if (!port.fill.visible) verb &= ~kDrawFill;
    if (!port.pen.visible) verb &= ~(kDrawFrame | kDrawFillWithPen);
    return port.lineStyle ? verb : verb & ~kDrawFrame;
}

// Only a path can be turned or skewed point by point.
bool CanFilterDraw(int32_t verb, bool isPath) {
    const ViewSettings& port = gCurrentPort();
    if (!Filter().TakesShapes() || (verb & kDrawFrame && !Filter().TakesLines())) return false;
    if (!isPath && (port.hasAxes || port.hasMatrix)) return false;
    if (verb == 0 || verb == kDrawClip) return true;
    const auto isPlain = [](const ViewInk& ink) {
        return ink.kind <= kFillColor || (ink.kind == kFillGradient && Filter().TakesGradients());
    };
    if (verb & kFillBits && !isPlain(port.fill)) return false;
    const bool hasSpecialStroke = (verb & kDrawFrame && !isPlain(port.pen)) || port.lineStyle > 1;
    if (hasSpecialStroke && !OrvaneGate::Current().Options().basicStrokeOnly) return false;
    return !port.hasArrows && !(port.hasDash && port.dash.count > kMostDashLengths);
}

bool IsComplexDrawingState() {
    const ViewSettings& port = gCurrentPort();
    const bool hasWidePen = port.pen.visible && port.lineStyle && port.penWidth && port.penHeight &&
                            (port.penWidth > 1 || port.penHeight > 1);
    return port.lineStyle > 1 || (port.fill.visible && port.fill.kind > kFillColor) || hasWidePen ||
           port.textNeedsShapes;
}

// Layers and objects

int32_t BeginLayer(PageRef page, LayerRef layer) {
    ExportLayerInfo info{};
    Pages().GetLayerName(layer, info.name);
    info.isDimmed = Pages().IsLayerDimmedOnPage(page, layer);
    info.isVisible = Pages().IsLayerVisibleOnPage(page, layer);
    info.isEditable = !Pages().IsLayerLocked(layer);
    info.isPrinted = Pages().IsLayerPrintableOnPage(page, layer);
    info.isShared = Pages().IsSharedLayer(layer);
    info.isGrid = Pages().IsGridLayer(layer);
    info.isGuide = Pages().IsGuideLayer(layer);
    info.hasColor = Pages().GetLayerColor(layer, &info.color);
    Check(Filter().LayerInfo(&info), "Cannot save a LayerInfo");
    return Host(BeginLayer)(page, layer);
}

int32_t EndLayer(PageRef page, LayerRef layer) {
    Check(Filter().LayerInfo(nullptr), "Cannot save a LayerInfo");
    return Host(EndLayer)(page, layer);
}

ExportObjectInfo Announce(ObjectRef object, bool isEnd) {
    const int16_t kind = host->GetObjectKind(object);
    const ExportObjectInfo info{
        object, kind, kind == kObjKindTool ? OwnerCode(host->GetObjectInfo(object, kInfoOwner)) : 0};
    Filter().ObjectInfo(info, isEnd);
    return info;
}

// The host's pair runs for every object: its end puts back the state that its begin has kept.
int32_t BeginObject(ObjectRef object, ObjectDrawState* state) {
    const bool isSkipped = Filter().BeginObject(Announce(object, false));
    const int32_t verb = Host(BeginObject)(object, state);
    return isSkipped ? 0 : verb;
}

int32_t EndObject(int32_t verb, ObjectRef object, ObjectDrawState* state) {
    const int32_t ofFilter = Filter().EndObject(Announce(object, true));
    const int32_t ofHost = Host(EndObject)(verb, object, state);
    return ofFilter ? ofFilter : ofHost;
}

// Shapes

int32_t Line(ZVFixedPoint from, ZVFixedPoint to) {
    if (!CanFilterDraw(kDrawFrame, false)) return Host(Line)(from, to);
    if (VisiblePart(kDrawFrame)) Filter().ExDrawLine(from, to);
    return 0;
}

template <auto kDraw, class... Corners>
int32_t BoxedShape(int32_t verb, const FixedRect* rect, Corners... corners) {
    if (!CanFilterDraw(verb, false))
        return Host<int32_t (*)(int32_t, const FixedRect*, Corners...)>(BoxedShape<kDraw, Corners...>)(
            verb, rect, corners...);
    if (const int32_t visible = VisiblePart(verb)) (Filter().*kDraw)(visible, *rect, corners...);
    return 0;
}

template <auto kDraw>
int32_t Path(int32_t verb, const PathPoint* points, const int32_t* counts, int16_t parts) {
    if (parts < 1) return 0;
    const PageTransform toPage = GetCurrentTransform();
    DrawnPath path;
    for (const int32_t count : std::span(counts, size_t(parts))) {
        std::transform(points, points + count, std::back_inserter(path.emplace_back()), toPage);
        points += count;
    }
    (Filter().*kDraw)(verb, path);
    return 0;
}

int32_t PolygonPath(int32_t verb, const PathPoint* points, const int32_t* counts, int16_t parts) {
    if (!CanFilterDraw(verb, true)) return Host(PolygonPath)(verb, points, counts, parts);
    return Path<&CExportFilter::FPDrawPolygon>(VisiblePart(verb), points, counts, parts);
}

// The filter may be able to take the fill or the frame alone.
int32_t BezierPath(int32_t verb, const PathPoint* points, const int32_t* counts, int16_t parts) {
    const auto draw = [&](int32_t part) {
        if (CanFilterDraw(part, true))
            Path<&CExportFilter::FPDrawBezier>(VisiblePart(part), points, counts, parts);
        else
            Host(BezierPath)(part, points, counts, parts);
    };
    const bool isWhole = CanFilterDraw(verb, true);
    draw(isWhole ? verb : verb & ~kDrawFrame);
    if (!isWhole && verb & kDrawFrame) draw(kDrawFrame);
    return 0;
}

int32_t NeedsStrokeShape(int32_t closed) {
    return !Filter().TakesLines() || Host(NeedsStrokeShape)(closed);
}

template <auto kStep> int32_t Clip() {
    (Filter().*kStep)();
    return 1;
}

int32_t Image(const PSPixelMap* image, const PixelRect*, int32_t top, int32_t left, const uint8_t* colorTable,
              const PSPixelMap* mask, int16_t mode) {
    Check(!mask, "pMask == NULL");
    Check(mode == kModeNormal, "iMode == kModeNormal");
    if (!Check(image, "pData")) return 1;
    ImageRecord record;
    record.BuildImageRecord(*image, left, top, colorTable);
    return !Filter().DrawImage(record);
}

// Text

int32_t BeginText() {
    const bool isLeftToHost = OrvaneGate::Current().hostDrawsText = IsComplexDrawingState();
    if (isLeftToHost) return Host(BeginText)();
    Filter().BeginText();
    return 0;
}

int32_t EndText() {
    if (std::exchange(OrvaneGate::Current().hostDrawsText, false)) return Host(EndText)();
    Filter().EndText();
    return 0;
}

int32_t TextRunStyle(const TextRunLayout* run, const TextStyle* style) {
    if (IsComplexDrawingState()) return Host(TextRunStyle)(run, style);
    Filter().SetTextRunStyle(*run, *style);
    return 0;
}

int32_t RunOfText(int16_t length, const char* text, const TextRunLayout* run, const TextLineLayout* line,
                  int32_t asText) {
    Check(line->height, "pWiz->lHeight");
    if (!OrvaneGate::Current().hostDrawsText && !IsComplexDrawingState() &&
        Filter().DrawTextRun({text, size_t(length)}, *run, *line))
        return 0;
    return Host(RunOfText)(length, text, run, line, asText);
}

int32_t TextAtPen(HDC context, int16_t h, int16_t v, const char* text, int32_t length, Fixed advance,
                  int32_t verb, int32_t runWidth) {
    if (gCurrentProcs().NeedsTextShapes(text, length))
        return Host(TextAtPen)(context, h, v, text, length, advance, verb, runWidth);
    Filter().DrawTextAtPen(h, v, {text, size_t(length)}, advance, verb);
    return 0;
}
} // namespace

void InstallReplacements(BypassTable& table, bool takesOvals) {
    ViewDrawProcs& procs = gCurrentProcs();
    table.InstallBypass(procs.DrawViewCurves, Path<&CExportFilter::FPLowDrawBezier>);
    table.InstallBypass(procs.DrawViewPolygons, Path<&CExportFilter::FPLowDrawPolygon>);
    table.InstallBypass(procs.DrawBezierPath, BezierPath);
    table.InstallBypass(procs.DrawPolygonPath, PolygonPath);
    table.InstallBypass(procs.NeedsStrokeShape, NeedsStrokeShape);
    table.InstallBypass(procs.SkipsLineParts, [] { return 0; });
    table.InstallBypass(procs.BeginViewClip, Clip<&CExportFilter::BeginGroup>);
    table.InstallBypass(procs.SetViewClip, Clip<&CExportFilter::FlushGroup>);
    table.InstallBypass(procs.EndViewClip, Clip<&CExportFilter::EndGroup>);
    table.InstallBypass(procs.DrawViewImage, Image);
    table.InstallBypass(procs.NeedsTextShapes,
                        [](const char*, int32_t) -> int32_t { return IsComplexDrawingState(); });
    table.InstallBypass(procs.DrawTextAtPen, TextAtPen);
    table.InstallBypass(procs.SetTextRunStyle, TextRunStyle);
    table.InstallBypass(procs.DrawTextRun, RunOfText);
    table.InstallBypass(procs.EndText, EndText);
    table.InstallBypass(procs.BeginText, BeginText);

    ObjectDrawProcs& around = gUtilProcs();
    table.InstallBypass(around.BeginLayerDrawing, BeginLayer);
    table.InstallBypass(around.EndLayerDrawing, EndLayer);
    table.InstallBypass(around.BeginObjectDrawing, BeginObject);
    table.InstallBypass(around.EndObjectDrawing, EndObject);

    table.InstallBypass(procs.DrawViewLine, Line);
    table.InstallBypass(procs.DrawViewRect, BoxedShape<&CExportFilter::ExDrawRect>);
    if (takesOvals) table.InstallBypass(procs.DrawViewOval, BoxedShape<&CExportFilter::ExDrawOval>);
    table.InstallBypass(procs.DrawViewRoundRect, BoxedShape<&CExportFilter::ExDrawRoundRect, Fixed, Fixed>);
}

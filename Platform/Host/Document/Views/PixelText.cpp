// Text on the pixels of a view's device context, as text or as the shapes of its letters.
#include "Core/API/TextRecords.h"
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Views/Device.h"
#include "Platform/Host/Document/Views/Exporting.h"
#include "Platform/Host/Document/Views/Paths.h"
#include "Platform/Host/Document/Views/Procs.h"
#include "Platform/Host/Document/Views/View.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Host/Ground/Fonts/Fonts.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <utility>

namespace {
ViewSettings& Settings() {
    return *hostGlobals->currentView->settings;
}

int32_t TextBracket() {
    return 0;
}

int32_t SetTextRunStyle(const TextRunLayout*, const TextStyle*) {
    return 0;
}

int32_t SetTextSpacing(const char*, int16_t, uint8_t, const TextRunLayout*) {
    return 0;
}

// A letter's width counts along its line, also where that runs down and the letter stands upright.
struct LetterScales {
    double h, v;

    explicit LetterScales(const ViewSettings& settings)
        : h(settings.textScaleH ? ToPoints(settings.textScaleH) : 1),
          v(settings.textScaleV ? ToPoints(settings.textScaleV) : 1) {
        if (settings.textFlags & kVerticalText) std::swap(h, v);
    }
};

// For each byte, where its character ends, in points from the pen.
std::vector<double> Advances(const char* text, int32_t length) {
    const ViewSettings& settings = Settings();
    const FontMeasures& measures = MeasuresOf(settings.font, settings.textFace);
    const double size = ToPoints(settings.textSize) * LetterScales(settings).h;
    std::vector<double> ends;
    double x = 0;
    for (std::string_view rest(text, size_t(length)); !rest.empty();
         rest.remove_prefix(measures.LengthOf(rest))) {
        x += measures.WidthOf(rest) * size;
        x += ToPoints(rest[0] == ' ' ? hostGlobals->wordSpacing : hostGlobals->characterSpacing);
        ends.insert(ends.end(), measures.LengthOf(rest), x);
    }
    return ends;
}

int32_t DrawTextRun(int16_t length, const char* text, const TextRunLayout* run, const TextLineLayout* line,
                    int32_t) {
    if (line->flags & kRunIsControl) return 0;
    const ViewDrawProcs& procs = CurrentView().drawProcs;
    procs.SetTextSpacing(text, length, 0, run);
    const Fixed width = length > 0 ? ToFixed(Advances(text, length).back()) : 0;
    const ZVFixedPoint start = Settings().textPen;
    procs.DrawTextAtPen(Settings().context, 0, 0, text, length, width, kDrawFill, width);
    // The font draws lines with its letters, but not an exporter's, and shapes of letters have none.
    if (Settings().textFace & (kFaceUnderline | kFaceStrikeout) &&
        (ExportedArea() || procs.NeedsTextShapes(text, length)))
        DrawLinesOfFace(start, width);
    return 0;
}

int32_t NeedsTextShapes(const char*, int32_t) {
    const ViewSettings& settings = Settings();
    const bool isFramed = settings.pen.visible && settings.lineStyle;
    const bool isPlain = !settings.fill.visible || settings.fill.kind == kFillColor;
    return settings.textNeedsShapes || CurrentView().capturesLetters || DrawnSketch() == Sketch::kOutlines ||
           isFramed || !isPlain || settings.textFace & (kFaceOutline | kFaceShadow);
}

// From points right of and below the pen to the device.
Affine PenToDevice(const ViewSettings& settings) {
    const PathPoint pen = ToPathPoint(settings.textPen);
    Affine place = Translation(pen.x, pen.y);
    if (settings.textAngle && !settings.hasMatrix)
        place = Compose(place, Rotation(-settings.textAngle / 10.0, {0, 0}));
    return Compose(ToDevice(settings), place);
}

// The font is asked for at many times its size, so that letters stand where they should and aren't fitted to
// pixels.
constexpr double kFineness = 64;
// Outlines have 15 bits before the point, and letters may be twice as wide as the font is high.
constexpr double kHighestFont = 0x4000;

double FinenessOf(double textSize) {
    return std::min(kFineness, kHighestFont / std::max(textSize, 1.0));
}

class LetterContext {
public:
    LetterContext(HDC context, const ViewSettings& settings, uint8_t face)
        : fineness(FinenessOf(ToPoints(settings.textSize))), context(context), saved(SaveDC(context)),
          font(NewDrawingFont(settings.font, face, ToPoints(settings.textSize) * fineness)) {
        SelectObject(context, font);
        SetTextAlign(context, TA_LEFT | TA_BASELINE);
        SetBkMode(context, TRANSPARENT);
        SetGraphicsMode(context, GM_ADVANCED);
    }
    ~LetterContext() {
        RestoreDC(context, saved);
        DeleteObject(font);
    }
    LetterContext(const LetterContext&) = delete;

    const double fineness;

private:
    HDC context;
    int saved;
    HFONT font;
};

void DrawAsText(const char* text, int32_t length, int32_t kind) {
    const ViewSettings& settings = Settings();
    const HDC context = settings.context;
    const ViewInk& ink = kind & kDrawFill ? settings.fill : settings.pen;
    if (!context || !ink.visible) return;
    const auto [scaleH, scaleV] = LetterScales(settings);
    const LetterContext letters(context, settings, settings.textFace & ~(kFaceOutline | kFaceShadow));
    const Affine fine{scaleH / letters.fineness, 0, 0, scaleV / letters.fineness, 0, 0};
    const Affine all = Compose(PenToDevice(settings), fine);
    const XFORM transform{float(all.hh), float(all.hv), float(all.vh),
                          float(all.vv), float(all.h),  float(all.v)};
    ModifyWorldTransform(context, &transform, MWT_LEFTMULTIPLY);
    SetTextColor(context, ColorOf(ink.color));
    std::vector<int> distances;
    int placed = 0;
    for (const double end : Advances(text, length)) {
        const int x = int(std::lround(end * letters.fineness / scaleH));
        distances.push_back(x - placed);
        placed = x;
    }
    ExtTextOutA(context, 0, 0, 0, nullptr, text, UINT(length), distances.data());
}

double FromFixed(FIXED value) {
    return value.value + value.fract / 65536.0;
}

// Appends a glyph's contours as Bezier segments, y downwards.
void AddGlyph(const std::vector<uint8_t>& outline, const Affine& place, ViewPath& path) {
    const auto at = [&](const POINTFX& point) { return place({FromFixed(point.x), -FromFixed(point.y)}); };
    for (size_t start = 0; start + sizeof(TTPOLYGONHEADER) <= outline.size();) {
        TTPOLYGONHEADER header;
        memcpy(&header, outline.data() + start, sizeof header);
        if (header.cb < sizeof header || start + header.cb > outline.size()) return;
        Contour contour;
        contour.isClosed = true;
        const PathPoint first = at(header.pfxStart);
        PathPoint pen = first;
        const auto lineTo = [&](PathPoint to) {
            contour.points.insert(contour.points.end(), {pen, pen, to, to});
            pen = to;
        };
        const auto curveTo = [&](PathPoint control1, PathPoint control2, PathPoint to) {
            contour.points.insert(contour.points.end(), {pen, control1, control2, to});
            pen = to;
        };
        size_t curve = start + sizeof header;
        const size_t end = start + header.cb;
        while (curve + 2 * sizeof(WORD) <= end) {
            WORD head[2];
            memcpy(head, outline.data() + curve, sizeof head);
            const size_t size = 2 * sizeof(WORD) + head[1] * sizeof(POINTFX);
            if (curve + size > end) break;
            std::vector<POINTFX> points(head[1]);
            memcpy(points.data(), outline.data() + curve + 2 * sizeof(WORD), head[1] * sizeof(POINTFX));
            if (head[0] == TT_PRIM_LINE)
                for (const POINTFX& point : points) lineTo(at(point));
            else if (head[0] == TT_PRIM_CSPLINE)
                for (size_t i = 0; i + 2 < points.size(); i += 3)
                    curveTo(at(points[i]), at(points[i + 1]), at(points[i + 2]));
            else
                for (size_t i = 0; i + 1 < points.size(); i++) {
                    const PathPoint control = at(points[i]), next = at(points[i + 1]);
                    const bool isLast = i + 2 == points.size();
                    const PathPoint to =
                        isLast ? next : PathPoint{(control.x + next.x) / 2, (control.y + next.y) / 2};
                    const PathPoint from = pen;
                    curveTo({from.x + (control.x - from.x) * 2 / 3, from.y + (control.y - from.y) * 2 / 3},
                            {to.x + (control.x - to.x) * 2 / 3, to.y + (control.y - to.y) * 2 / 3}, to);
                }
            curve += size;
        }
        if (pen.x != first.x || pen.y != first.y) lineTo(first);
        if (!contour.points.empty()) path.Add(contour);
        start += header.cb;
    }
}

ViewPath LetterShapes(const char* text, int32_t length) {
    const ViewSettings& settings = Settings();
    const auto [scaleH, scaleV] = LetterScales(settings);
    const PathPoint pen = ToPathPoint(settings.textPen);
    const std::vector<double> ends = Advances(text, length);
    const HDC context = CreateCompatibleDC(nullptr);
    ViewPath path;
    {
        const LetterContext letters(context, settings, settings.textFace & (kFaceBold | kFaceItalic));
        constexpr MAT2 identity{{0, 1}, {0, 0}, {0, 0}, {0, 1}};
        const FontMeasures& measures = MeasuresOf(settings.font, settings.textFace);
        for (int32_t i = 0, bytes; i < length; i += bytes) {
            GLYPHMETRICS metrics;
            bytes = int32_t(measures.LengthOf({text + i, size_t(length - i)}));
            const UINT character =
                bytes == 1 ? uint8_t(text[i]) : uint8_t(text[i]) << 8 | uint8_t(text[i + 1]);
            const DWORD size =
                GetGlyphOutlineA(context, character, GGO_NATIVE, &metrics, 0, nullptr, &identity);
            if (size == GDI_ERROR || size == 0) continue;
            std::vector<uint8_t> outline(size);
            GetGlyphOutlineA(context, character, GGO_NATIVE, &metrics, size, outline.data(), &identity);
            const double x = pen.x + (i ? ends[size_t(i - 1)] : 0);
            AddGlyph(outline, {scaleH / letters.fineness, 0, 0, scaleV / letters.fineness, x, pen.y}, path);
        }
    }
    DeleteDC(context);
    return path;
}

void DrawShapes(int32_t kind, const ViewPath& path) {
    if (path.counts.empty()) return;
    CurrentView().drawProcs.DrawBezierPath(kind, path.points.data(), path.counts.data(),
                                           int16_t(path.counts.size()));
}

void FillWithGrey(uint8_t level) {
    const uint16_t light = uint16_t(level * 0x101);
    ColorSpec grey;
    MakeColorFromRGB({light, light, light}, &grey);
    CurrentView().drawProcs.SetViewFill(kFillColor, &grey, sizeof grey, nullptr);
}

void DrawAsShapes(const char* text, int32_t length) {
    ViewSettings& settings = Settings();
    const ViewSettings saved = settings;
    const ViewPath letters = LetterShapes(text, length);
    settings.nonZeroWinding = 1;
    if (settings.textFace & kFaceShadow) {
        constexpr uint8_t kShadow = 160;
        ViewPath shadow = letters;
        const double distance = std::max(1.0, ToPoints(settings.textSize) / 25);
        for (PathPoint& point : shadow.points) point = {point.x + distance, point.y + distance};
        FillWithGrey(kShadow);
        DrawShapes(kDrawFill, shadow);
        settings.fill = saved.fill;
    }
    if (settings.textFace & kFaceOutline) { // the letters are empty, with a thin line in their own colour
        settings.pen = saved.fill;
        settings.penWidth = settings.penHeight = std::max<Fixed>(kFixedOne / 4, settings.textSize / 48);
        settings.lineStyle = 1;
        settings.hasDash = settings.hasArrows = 0;
        FillWithGrey(0xff);
    }
    DrawShapes(settings.pen.visible && settings.lineStyle ? kDrawFrameAndFill : kDrawFill, letters);
    settings = saved;
}

int32_t DrawTextAtPen(HDC, int16_t h, int16_t v, const char* text, int32_t length, Fixed advance,
                      int32_t kind, int32_t) {
    if (h || v) MovePenTo(h, v);
    if (CurrentView().drawProcs.NeedsTextShapes(text, length))
        DrawAsShapes(text, length);
    else
        DrawAsText(text, length, kind);
    Settings().textPen.h = Add(Settings().textPen.h, advance);
    hostGlobals->textAdvance = Add(hostGlobals->textAdvance, advance);
    return 0;
}
} // namespace

void DrawLinesOfFace(ZVFixedPoint start, Fixed width) {
    const ViewSettings& settings = Settings();
    const FontMeasures& measures = MeasuresOf(settings.font, settings.textFace);
    const double size = ToPoints(settings.textSize) * LetterScales(settings).v;
    for (const auto& [face, below] :
         {std::pair{kFaceUnderline, measures.underlineTop}, {kFaceStrikeout, measures.strikeoutTop}}) {
        const Fixed top = Add(start.v, ToFixed(below * size));
        const FixedRect line{top, start.h, Add(top, ToFixed(measures.lineThickness * size)),
                             Add(start.h, width)};
        if (settings.textFace & face) CurrentView().drawProcs.DrawViewRect(kDrawFill, &line);
    }
}

void MovePenTo(int16_t h, int16_t v) {
    Settings().textPen = {v << 16, h << 16};
}

static void MovePenToFixed(Fixed h, Fixed v) {
    Settings().textPen = {v, h};
}
static void GetPenPosition(ZVFixedPoint* point) {
    *point = Settings().textPen;
}

void PortSetCaptureMode(int32_t on) {
    CurrentView().capturesLetters = on != 0;
}

void BuildPixelText(ViewDrawProcs& procs) {
    procs.BeginText = TextBracket;
    procs.EndText = TextBracket;
    procs.SetTextRunStyle = SetTextRunStyle;
    procs.DrawTextRun = DrawTextRun;
    procs.SetTextSpacing = SetTextSpacing;
    procs.NeedsTextShapes = NeedsTextShapes;
    procs.DrawTextAtPen = DrawTextAtPen;
}

void BuildPen(ViewProcs& procs) {
    procs.MovePenTo = MovePenTo;
    procs.MovePenToFixed = MovePenToFixed;
    procs.GetPenPosition = GetPenPosition;
    procs.PortSetCaptureMode = PortSetCaptureMode;
}

#include "Platform/Host/Document/Text/Drawing.h"
#include "Core/API/Drawing.h"
#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Document/Text/Layout.h"
#include "Platform/Host/Document/Text/Storage.h"
#include "Platform/Host/Ground/Fonts/Fonts.h"
#include "Platform/Host/Ground/Tables.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

constexpr int16_t kRounded = 2, kOval = 3, kDiamond = 4;

Fixed ToFixed(double points) {
    return Fixed(std::lround(points * kFixedOne));
}

// In tenths of a degree, counter-clockwise.
int32_t AngleOf(const ViewSettings& settings) {
    if (!settings.hasMatrix) return 0;
    const Affine matrix = ToAffine(settings.matrix);
    return int32_t(std::lround(std::atan2(-matrix.hv, matrix.hh) * 1800 / std::numbers::pi));
}

class TextDrawer {
public:
    TextDrawer(const TextRecord& text, ObjectRef object)
        : text(text), layout(LayOut(text)), frame(FrameOf(text)), frameRecord(FrameRecordOf(object)) {
        line.object = object;
        line.runs = text.runs;
        line.styles = text.styles;
        line.paragraphs = text.paragraphs;
        line.frame = frameRecord.hasInsets ? &frameRecord : nullptr;
    }

    void Draw() {
        const ViewDrawProcs& procs = *hostGlobals->currentView->drawProcs;
        procs.BeginText();
        for (size_t i = 0; i < layout.lines.size(); i++) DrawLine(procs, int32_t(i), layout.lines[i]);
        procs.EndText();
    }

private:
    void DrawLine(const ViewDrawProcs& procs, int32_t number, const TextLine& laid) {
        const ParagraphFormat& format = FormatNumber(layout.paragraphs, int16_t(laid.paragraph));
        line.tabs = format.tabSet ? layout.paragraphs.Tabs(format.tabSet)
                                  : static_cast<const TabSet*>(text.defaultTabs);
        line.line = number;
        const double top = ToPoints(frame.top) + laid.top, left = ToPoints(frame.left) + laid.left;
        line.bounds = {ToFixed(top), ToFixed(left), ToFixed(top + laid.height), ToFixed(left + laid.width)};
        line.height = std::max(ToFixed(laid.height), Fixed(1));
        line.firstBaseline = ToFixed(ToPoints(frame.top) + layout.lines[0].baseline);
        line.alignment = format.justification;

        run.lastLine = int32_t(layout.lines.size()) - 1;
        run.paragraph = laid.paragraph;
        run.leftIndent = format.leftIndent;
        run.rightIndent = format.rightIndent;
        run.firstIndent = format.firstIndent;
        run.firstAscent = ToFixed(layout.lines[0].baseline - layout.lines[0].top);
        for (const TextPiece& piece : laid.pieces) {
            if (const TextPiece leaders = LeadersOf(piece, format); leaders.length > 0)
                DrawPiece(procs, laid, format, leaders);
            DrawPiece(procs, laid, format, piece);
        }
    }

    // Leaders stand at multiples of their width, so that those of all lines stand below each other.
    TextPiece LeadersOf(const TextPiece& tab, const ParagraphFormat& format) const {
        constexpr double kMostLeaders = 4000;
        if (uint8_t(tab.leader) <= ' ') return {};
        const TextStyle& style = layout.runs[tab.run].style;
        const double step = WidthOf({&tab.leader, 1}, style) + ToPoints(style.kerning) +
                            ToPoints(format.letterSpacing[1]) * WidthOf(" ", style);
        if (step <= 0) return {};
        const double first = std::ceil(tab.left / step);
        const double count = std::clamp(std::floor((tab.left + tab.width) / step) - first, 0.0, kMostLeaders);
        // It is no part of the text, and so doesn't end the line.
        return {tab.start - int32_t(count),
                int32_t(count),
                tab.run,
                std::string(size_t(count), tab.leader),
                first * step,
                count * step,
                1,
                0};
    }

    void DrawPiece(const ViewDrawProcs& procs, const TextLine& laid, const ParagraphFormat& format,
                   const TextPiece& piece) {
        TextStyle style = layout.runs[piece.run].style;
        style.SetSize(ToFixed(double(style.Size()) / kFixedOne * piece.scale));
        const double blank = WidthOf(" ", style);
        run.style = &style;
        run.baselineShift = style.baselineShift;
        run.scaleH = ToFixed(ScaleH(style));
        run.scaleV = ToFixed(ScaleV(style));
        run.letterSpacing = style.kerning;
        run.extraSpacing = ToFixed(double(format.letterSpacing[1]) / kFixedOne * blank);
        run.wordSpacing = ToFixed(double(format.wordSpacing[1]) / kFixedOne * blank + laid.blankExtra);
        run.dropCapHeight = piece.drop > 0 ? ToFixed(laid.height + piece.drop) : 0;

        const bool isControl = piece.shown.empty();
        const bool endsLine = piece.start + piece.length >= laid.end;
        line.flags = (isControl ? kRunIsControl : 0) | (endsLine ? kRunEndsLine : 0) |
                     (piece.shown == " " ? kRunIsBlank : 0) | (line.tabs ? kLineHasTabs : 0);

        ViewSettings& settings = *hostGlobals->currentView->settings;
        settings.font = style.font;
        settings.textFace = style.face;
        constexpr int16_t kDoubleByteText = 2;
        settings.textFlags = host->IsDoubleByteFont(style.font) ? kDoubleByteText : 0;
        settings.textSize = style.Size();
        settings.textScaleH = run.scaleH;
        settings.textScaleV = run.scaleV;
        settings.textPen = {
            ToFixed(ToPoints(frame.top) + laid.baseline + piece.drop + ToPoints(style.baselineShift)),
            ToFixed(ToPoints(frame.left) + piece.left)};
        settings.textAlignment = 0;
        settings.textAngle = AngleOf(settings);
        procs.SetDrawFill(style.fill);
        procs.SetDrawPen(style.frameColor);
        procs.SetDrawLineStyle(style.frameLineStyle);
        hostGlobals->characterSpacing = run.letterSpacing + run.extraSpacing;
        hostGlobals->wordSpacing = hostGlobals->characterSpacing + run.wordSpacing;

        hostGlobals->textAdvance = 0;
        host->ApplyTextFont();
        procs.SetTextRunStyle(&run, &style);
        const char* shown =
            isControl ? static_cast<const char*>(text.characters) + piece.start : piece.shown.data();
        procs.DrawTextRun(int16_t(piece.length), shown, &run, &line, 1);
    }

    const TextRecord& text;
    const TextLayout layout;
    const FixedRect frame;
    const TextFrameRecord frameRecord;
    TextRunLayout run{};
    TextLineLayout line{};
};

// What lies behind a text: its object's own fill and outline, in the shape of its frame.
void DrawTextFrame(ObjectRef object, const TextFrameRecord& record) {
    const ViewRecord& view = *hostGlobals->currentView;
    const int32_t kind = (view.settings->fill.visible ? kDrawFill : 0) |
                         (view.settings->pen.visible && view.settings->lineStyle ? kDrawFrame : 0);
    if (!kind) return;
    FixedRect bounds;
    host->GetObjectLocalBounds(object, &bounds);
    const Fixed v = bounds.top / 2 + bounds.bottom / 2, h = bounds.left / 2 + bounds.right / 2;
    const ZVFixedPoint diamond[] = {
        {v, bounds.left}, {bounds.top, h}, {v, bounds.right}, {bounds.bottom, h}, {v, bounds.left}};
    switch (record.shape) {
    case kRounded:
        view.drawProcs->DrawViewRoundRect(kind, &bounds, 15 * kFixedOne, 15 * kFixedOne);
        break;
    case kOval:
        view.drawProcs->DrawViewOval(kind, &bounds);
        break;
    case kDiamond:
        view.drawProcs->DrawViewPolygon(kind, diamond, 5);
        break;
    default:
        view.drawProcs->DrawViewRect(kind, &bounds);
    }
}

} // namespace

void DrawTextObject(ObjectRef object) {
    DrawTextFrame(object, FrameRecordOf(object));
    DrawTextCharactersOf(object);
}

void DrawTextCharactersOf(ObjectRef object) {
    const ViewRecord& view = *hostGlobals->currentView;
    if (view.text && view.editedObject == object) {
        DrawTextOf(*view.text, object);
        return;
    }
    if (const OwnedRecord text = RecordOf(object)) DrawTextOf(*text, object);
}

void DrawTextOf(const TextRecord& text, ObjectRef object) {
    if (text.length > 0) TextDrawer(text, object).Draw();
}

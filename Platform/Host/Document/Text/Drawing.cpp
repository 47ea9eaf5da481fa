#include "Core/API/Drawing.h"
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Text/Drawing.h"
#include "Platform/Host/Document/Text/Layout.h"
#include "Platform/Host/Document/Text/Lines/Japanese.h"
#include "Platform/Host/Document/Text/Places.h"
#include "Platform/Host/Document/Text/Storage.h"
#include "Platform/Host/Document/Views/View.h"
#include "Platform/Host/Ground/Fonts/Fonts.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/Kernel/CodePages.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

constexpr int16_t kRounded = 2, kOval = 3, kDiamond = 4;

// In tenths of a degree, counter-clockwise.
int32_t AngleOf(const ViewSettings& settings) {
    if (!settings.hasMatrix) return 0;
    const Affine matrix = ToAffine(settings.matrix);
    return int32_t(std::lround(std::atan2(-matrix.hv, matrix.hh) * 1800 / std::numbers::pi));
}

// Runs are also apart for what isn't seen of their letters: a mark of the speller, the format of a paragraph.
bool LookAlike(TextStyle first, TextStyle second) {
    for (TextStyle* style : {&first, &second}) {
        style->paragraphFormat = 0;
        style->flags &= ~kTextMisspelled;
        style->typeStyle = {};
        style->typeStyleMask = 0;
    }
    return HaveSameLook(first, second);
}

class TextDrawer {
public:
    TextDrawer(const TextRecord& text, ObjectRef object)
        : text(text), kept(LayOut(text)), layout(*kept), isVertical(text.flags & kTextVertical),
          frameRecord(FrameRecordOf(object)) {
        if (!isVertical) origin = {ToPoints(FrameOf(text).left), ToPoints(FrameOf(text).top)};
        line.object = object;
        line.runs = text.runs;
        line.styles = text.styles;
        line.paragraphs = text.paragraphs;
        line.frame = frameRecord.hasInsets ? &frameRecord : nullptr;
    }

    void Draw() {
        const ViewDrawProcs& procs = *hostGlobals->currentView->drawProcs;
        ViewSettings& settings = *hostGlobals->currentView->settings;
        hadMatrix = settings.hasMatrix;
        objectMatrix = settings.matrix;
        procs.BeginText();
        for (size_t i = 0; i < layout.lines.size(); i++) DrawLine(procs, int32_t(i), layout.lines[i]);
        procs.EndText();
        UseMatrix(false);
    }

private:
    // Vertical lines are drawn as others are, through a matrix that turns them; upright letters without it.
    void UseMatrix(bool turnsLines) const {
        ViewSettings& settings = *hostGlobals->currentView->settings;
        settings.hasMatrix = hadMatrix || turnsLines;
        settings.matrix = objectMatrix;
        if (turnsLines)
            settings.matrix =
                ToMatrix(Compose(hadMatrix ? ToAffine(objectMatrix) : Affine(), LayoutToObject(text)));
    }

    void DrawLine(const ViewDrawProcs& procs, int32_t number, const TextLine& laid) {
        const ParagraphFormat& format = FormatNumber(layout.paragraphs, int16_t(laid.paragraph));
        line.tabs = format.tabSet ? layout.paragraphs.Tabs(format.tabSet)
                                  : static_cast<const TabSet*>(text.defaultTabs);
        line.line = number;
        const double top = origin.y + laid.top, left = origin.x + laid.left;
        line.bounds = {ToFixed(top), ToFixed(left), ToFixed(top + laid.height), ToFixed(left + laid.width)};
        line.height = std::max(ToFixed(laid.height), Fixed(1));
        line.firstBaseline = ToFixed(origin.y + layout.lines[0].baseline);
        line.alignment = format.justification;

        run.lastLine = int32_t(layout.lines.size()) - 1;
        run.paragraph = laid.paragraph;
        run.leftIndent = format.leftIndent;
        run.rightIndent = format.rightIndent;
        run.firstIndent = format.firstIndent;
        run.firstAscent = ToFixed(layout.lines[0].baseline - layout.lines[0].top);
        for (size_t i = 0; i < laid.pieces.size();) {
            const TextPiece piece = JoinedPieces(laid.pieces, i);
            if (const TextPiece leaders = LeadersOf(laid, piece, format); leaders.length > 0)
                DrawPiece(procs, laid, format, leaders, false);
            DrawPiece(procs, laid, format, piece, i == laid.pieces.size());
        }
    }

    // Each piece begins at a place of its own, which is rounded: letters that look alike are drawn together,
    // so that they stand where they stood, however the runs are parted now. Goes on behind them.
    TextPiece JoinedPieces(const std::vector<TextPiece>& pieces, size_t& next) const {
        TextPiece joined = pieces[next++];
        for (; next < pieces.size() && IsDrawnWith(joined, pieces[next]); next++) {
            joined.length += pieces[next].length;
            joined.width += pieces[next].width;
            joined.shown += pieces[next].shown;
        }
        return joined;
    }
    bool IsDrawnWith(const TextPiece& piece, const TextPiece& next) const {
        return !piece.shown.empty() && !next.shown.empty() && next.length > 0 && piece.scale == next.scale &&
               piece.isUpright == next.isUpright && piece.length + next.length <= kLongestPiece &&
               (piece.run == next.run ||
                LookAlike(layout.runs[piece.run].style, layout.runs[next.run].style));
    }

    // A tab stands in the font of the letters round it, where the leader's byte may be another letter, as in
    // Japanese and Vietnamese ones. Only the small Japanese dot is meant to be a byte of its font.
    static FontRun SetLeader(uint16_t leader, int16_t font) {
        constexpr uint16_t kSmallDot = 0xA5;
        const char bytes[] = {char(leader >> 8), char(leader)};
        if (bytes[0]) return {{bytes, 2}, PickDoubleByteFont(font)};
        if (leader < 0x80 || (leader == kSmallDot && IsDoubleByteFont(font))) return {{bytes + 1, 1}, font};
        return SetLetter(ToUnicode({bytes + 1, 1})[0], font, font);
    }

    TextStyle StyleOf(const TextPiece& piece) const {
        TextStyle style = layout.runs[piece.run].style;
        if (piece.leader) style.font = SetLeader(piece.leader, style.font).font;
        return style;
    }

    // Leaders stand at multiples of their width, so that those of all lines stand below each other.
    TextPiece LeadersOf(const TextLine& laid, const TextPiece& tab, const ParagraphFormat& format) const {
        constexpr double kMostLeaders = 4000;
        if (tab.leader <= ' ') return {};
        const TextStyle style = StyleOf(tab);
        const std::string leader = SetLeader(tab.leader, layout.runs[tab.run].style.font).characters;
        const double step = WidthOf(leader, style) + ToPoints(style.kerning) +
                            ToPoints(format.letterSpacing[1]) * WidthOf(" ", style);
        if (step <= 0) return {};
        const double left = laid.left + tab.left;
        const double first = std::ceil(left / step);
        const double count = std::clamp(std::floor((left + tab.width) / step) - first, 0.0, kMostLeaders);
        std::string leaders;
        for (int i = 0; i < int(count); i++) leaders += leader;
        return {tab.start, int32_t(count), tab.run, leaders, first * step - laid.left, count * step, 1,
                0,         tab.leader};
    }

    void DrawPiece(const ViewDrawProcs& procs, const TextLine& laid, const ParagraphFormat& format,
                   const TextPiece& piece, bool endsLine) {
        TextStyle style = StyleOf(piece);
        style.SetSize(ToFixed(double(style.Size()) / kFixedOne * piece.scale));
        // Upright letters have their lines along the column, as turned ones do, and not each for itself.
        const uint8_t columnLines = piece.isUpright ? style.face & (kFaceUnderline | kFaceStrikeout) : 0;
        style.face &= ~columnLines;
        const double blank = WidthOf(" ", style);
        run.style = &style;
        run.baselineShift = style.baselineShift;
        run.scaleH = ToFixed(ScaleH(style));
        run.scaleV = ToFixed(ScaleV(style));
        run.letterSpacing = style.kerning;
        run.extraSpacing = ToFixed(double(format.letterSpacing[1]) / kFixedOne * blank + laid.letterExtra);
        run.wordSpacing = ToFixed(double(format.wordSpacing[1]) / kFixedOne * blank + laid.blankExtra);
        run.dropCapHeight = piece.drop > 0 ? ToFixed(laid.height + piece.drop) : 0;

        const bool isControl = piece.shown.empty();
        line.flags = (isControl ? kRunIsControl : 0) | (endsLine ? kRunEndsLine : 0) |
                     (piece.shown == " " ? kRunIsBlank : 0) | (line.tabs ? kLineHasTabs : 0) |
                     (laid.isHyphenated ? kLineIsHyphenated : 0);

        ViewSettings& settings = *hostGlobals->currentView->settings;
        UseMatrix(isVertical && !piece.isUpright);
        settings.font = style.font;
        settings.textFace = style.face;
        constexpr int16_t kDoubleByteText = 2;
        settings.textFlags = IsDoubleByteFont(style.font) ? kDoubleByteText : 0;
        settings.textSize = style.Size();
        settings.textScaleH = run.scaleH;
        settings.textScaleV = run.scaleV;
        const PathPoint pen{origin.x + (laid.left + piece.left),
                            origin.y + laid.baseline + piece.drop + ToPoints(style.baselineShift)};
        settings.textPen = ToFixedPoint(pen);
        settings.textAlignment = 0;
        settings.textAngle = AngleOf(settings);
        procs.SetDrawFill(style.fill);
        procs.SetDrawPen(style.frameColor);
        procs.SetDrawLineStyle(style.frameLineStyle);
        hostGlobals->characterSpacing = Add(run.letterSpacing, run.extraSpacing);
        hostGlobals->wordSpacing = Add(hostGlobals->characterSpacing, run.wordSpacing);

        hostGlobals->textAdvance = 0;
        ApplyTextFont();
        procs.SetTextRunStyle(&run, &style);
        // Soft hyphens aren't shown.
        const std::string_view shown =
            isControl ? CharactersOf(text).substr(size_t(piece.start), size_t(piece.length)) : piece.shown;
        if (piece.isUpright)
            DrawUpright(procs, laid, piece, pen.y);
        else
            procs.DrawTextRun(int16_t(shown.size()), shown.data(), &run, &line, 1);
        settings.textFlags &= ~kVerticalText;
        if (!columnLines) return;
        UseMatrix(true);
        settings.textFace = columnLines;
        DrawLinesOfFace(ToFixedPoint(pen), ToFixed(piece.width));
    }

    // One letter at a time, in squares below each other. A font for vertical writing has its stops and small
    // kana where they belong and its letters' own places at the middle of their upper edge: whoever has such
    // a font finds the way there in the three measures.
    void DrawUpright(const ViewDrawProcs& procs, const TextLine& laid, const TextPiece& piece,
                     double baseline) {
        constexpr double kAboveBaseline = 0.88; // of a square
        constexpr double kStopShift = 0.56, kSmallKanaShift = 0.12;
        ViewSettings& settings = *hostGlobals->currentView->settings;
        settings.textFlags |= kVerticalText;
        const double size = ToPoints(settings.textSize);
        const double across = size * ToPoints(run.scaleV), along = size * ToPoints(run.scaleH);
        const Affine toObject = LayoutToObject(text);
        const uint32_t flags = line.flags;
        for (size_t i = 0; i + 1 < piece.shown.size(); i += 2) {
            const double start = laid.left + laid.edges[size_t(piece.start - laid.start) + i];
            const PathPoint corner = toObject({start, baseline + (1 - kAboveBaseline) * across});
            const uint8_t traits = JapaneseTraits(piece.shown[i], piece.shown[i + 1]);
            const double shift = traits & kIsStop ? kStopShift : traits & kIsSmallKana ? kSmallKanaShift : 0;
            settings.textPen =
                ToFixedPoint({corner.x + shift * across, corner.y + (kAboveBaseline - shift) * along});
            settings.verticalTextCenter = ToFixed(shift * across + (along - across) / 2);
            settings.verticalTextAscent = ToFixed((kAboveBaseline - shift) * along + along);
            settings.verticalTextShift = ToFixed(across);
            const bool isLast = i + 2 >= piece.shown.size();
            line.flags = isLast ? flags : flags & ~kRunEndsLine;
            procs.DrawTextRun(2, piece.shown.data() + i, &run, &line, 1);
        }
    }

    const TextRecord& text;
    const std::shared_ptr<const TextLayout> kept;
    const TextLayout& layout;
    const bool isVertical;
    PathPoint origin{0, 0}; // of the layout, in the space that it is drawn in
    uint8_t hadMatrix = 0;
    Matrix objectMatrix{};
    const TextFrameRecord frameRecord;
    TextRunLayout run{};
    TextLineLayout line{};
};

bool HasVisibleFrame(const ObjectHeader& header) {
    return IsAttributeVisible(header.fill) ||
           (IsAttributeVisible(header.pen) && GetLineStyleKind(header.lineStyle));
}

// What lies behind a text: its object's own fill and outline, in the shape of its frame.
void DrawTextFrame(ObjectRef object, const TextFrameRecord& record) {
    const ViewRecord& view = *hostGlobals->currentView;
    // A mask's ink would also show the frame of a text that is nothing but letters.
    if (CurrentView().purpose.IsForMask() && !HasVisibleFrame(FindObject(object)->header)) return;
    const int32_t kind = (view.settings->fill.visible ? kDrawFill : 0) |
                         (view.settings->pen.visible && view.settings->lineStyle ? kDrawFrame : 0);
    if (!kind) return;
    FixedRect bounds;
    GetObjectLocalBounds(object, &bounds);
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

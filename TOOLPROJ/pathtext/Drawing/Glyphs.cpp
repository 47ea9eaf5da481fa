#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/pathtext/Chains/Chain.h"
#include "TOOLPROJ/pathtext/Drawing/Drawing.h"
#include "TOOLPROJ/pathtext/Editing/Spelling.h"
#include "TOOLPROJ/pathtext/Layout/Measure.h"
#include "TOOLPROJ/pathtext/Objects/PathLink.h"

namespace pathtext {

namespace {
constexpr int16_t kDoubleByteText = 2;

void SetGlyphColors(const TextStyle& style, bool isBlue) {
    isBlue ? SetFillColor({0, 0, 0xffff}) : Port().SetDrawFill(style.fill);
    Port().ResetViewPen();
    if (style.frameColor) Port().SetDrawPen(style.frameColor);
    if (style.frameLineStyle || !style.frameColor) Port().SetDrawLineStyle(style.frameLineStyle);
}

// Drawn here, since exporters get no lines with single glyphs. An input method's text is underlined too.
void DrawLinesOfFace(const CurveCharacter& character, const TextStyle& style, ZVFixedPoint pen) {
    constexpr double kUnderline = 0.1, kStrikeout = -0.3, kThickness = 0.06; // of the type size
    const double size = style.Size() * ScaleRatio(style.scaleV, style.scaleVDenominator);
    const auto draw = [&](double below) {
        const FixedRect line{Sum(pen.v, below * size), pen.h, Sum(pen.v, (below + kThickness) * size),
                             Sum(pen.h, character.charLen, style.kerning)};
        Port().DrawViewRect(kDrawFill, &line);
    };
    if (style.face & kFaceUnderline || (character.inputAttribute && DrawsMarks())) draw(kUnderline);
    if (style.face & kFaceStrikeout) draw(kStrikeout);
}

void DrawCurveGlyph(const CurveTextData& record, int32_t index, bool isMarked) {
    const CurveCharacter& character = record.Characters()[index];
    const auto [bytes, style] = GlyphOf(record, index);
    ViewSettings& settings = PortSettings();
    const ReplacedValue hasMatrix(settings.hasMatrix, settings.hasMatrix);
    const ReplacedValue matrix(settings.matrix, settings.matrix);
    TurnPortWith(record, character);
    TextRunLayout run{};
    run.style = &style;
    run.scaleH = settings.textScaleH = Limited(ScaleRatio(style.scaleH, style.scaleHDenominator) * kFixedOne);
    run.scaleV = settings.textScaleV = Limited(ScaleRatio(style.scaleV, style.scaleVDenominator) * kFixedOne);
    settings.textFlags = host->IsDoubleByteFont(style.font) ? kDoubleByteText : 0;
    settings.textAlignment = 0;
    const ZVFixedPoint pen = character.theLoc + record.refOrigin + ZVFixedPoint{style.baselineShift, 0};
    settings.textPen = pen;
    host->SetTextFont(std::max(style.Size(), 1), style.font, style.face & ~(kFaceUnderline | kFaceStrikeout));
    Port().SetTextRunStyle(&run, &style);
    Port().SetTextSpacing(bytes.data(), int16_t(bytes.size()), 0, &run);
    hostGlobals->textAdvance = 0;
    Port().DrawTextAtPen(settings.context, 0, 0, bytes.data(), int32_t(bytes.size()), character.charLen,
                         kDrawFill, character.charLen);
    DrawLinesOfFace(character, style, pen);
    const ZVFixedPoint from = pen + ZVFixedPoint{character.realDescent / 2, 0};
    if (isMarked) host->DrawSpellingSquiggle(from, from + ZVFixedPoint{0, character.charLen}, 0, 1);
}

bool ShowsSquiggles() {
    constexpr uint32_t kNoSquiggles = 0x40000000;
    return DrawsMarks() && !(hostGlobals->textApplyFlags & kNoSquiggles) && !host->SquigglesSuppressed(2) &&
           hostGlobals->currentDocument->showsSpellingMarks;
}

bool NeedsDrawing(const CurveTextData& record, const CurveCharacter& character) {
    if (character.angle == kNotPlaced || character.txt == kReturn) return false;
    const ViewSettings& settings = PortSettings();
    if (!settings.updateArea || settings.hasAxes) return true;
    // Slanted letters reach beyond their boxes.
    FixedRect box = Grown(BoundsOf(GetGlyphQuad(record, character, character.encBox)), character.height / 2);
    if (settings.hasMatrix) host->TransformFixedRect(&box, &settings.matrix);
    return host->RectsIntersect(&box, settings.updateArea);
}
} // namespace

InvertedDrawing::InvertedDrawing(ObjectRef object) {
    hostGlobals->currentView->objectProcs->BeginViewDrawing();
    saved.emplace();
    const uint8_t hasAxes = PortSettings().hasAxes;
    Port().ResetViewDrawing();
    Port().SetViewMode(kDrawInverted);
    PortSettings().hasAxes = hasAxes;
    PortSettings().hasMatrix = host->GetObjectMatrix(object, &PortSettings().matrix);
}

InvertedDrawing::~InvertedDrawing() {
    saved.reset();
    hostGlobals->currentView->objectProcs->EndViewDrawing();
}

void SetFillColor(RGBColor color) {
    ColorSpec spec{};
    host->MakeColorFromRGB(color, &spec);
    Port().SetViewFill(kFillColor, &spec, sizeof spec, nullptr);
}

void DrawPolygon(int32_t kind, std::span<const ZVFixedPoint> points) {
    const int32_t count = int32_t(points.size());
    if (count > 1) Port().DrawViewPolyPolygon(kind, points.data(), &count, 1);
}

void TurnPortWith(const CurveTextData& record, const CurveCharacter& character) {
    ViewSettings& settings = PortSettings();
    const ZVFixedPoint centre = character.center + record.refOrigin;
    Matrix turn;
    host->SetIdentityMatrix(&turn);
    host->MakeRotationMatrix(&turn, Limited(TurnOf(record, character) * kFixedOne), &centre);
    if (!std::exchange(settings.hasMatrix, 1)) host->SetIdentityMatrix(&settings.matrix);
    host->ConcatMatrix(&settings.matrix, &turn);
    const double angle = std::atan2(-double(settings.matrix.m[1]), settings.matrix.m[0]);
    settings.textAngle = Limited(angle * kDegreesPerRadian * 10);
}

bool DrawsMarks() {
    return hostGlobals->currentView->drawsIntoWindow && !PortSettings().drawMode &&
           !hostGlobals->textObjectDrawFlag;
}

void DrawCurveText(CurveText text, ObjectRef object, bool isBlue) {
    if (text->versionNumber == kFirstVersion) {
        text->curveFlags = 0;
        text->versionNumber = kDrawnOldVersion;
    }
    const bool isStale = object != kNoObject && DrawsMarks() && text->spellStamp != GetSpellStamp();
    if (isStale) QueueSpellingRefresh(object);
    const SavedDrawing saved;
    const ReplacedValue letters(hostGlobals->characterSpacing, 0), words(hostGlobals->wordSpacing, 0);
    Port().BeginText();
    std::optional<int16_t> styleIndex;
    bool isMarked = false;
    for (int32_t i = 0; i < text.Length() && !host->IsDrawInterrupted(); ++i) {
        if (!NeedsDrawing(*text, text[i])) continue;
        if (std::exchange(styleIndex, text[i].styleIndex) != text[i].styleIndex) {
            const TextStyle style = StyleOf(*text, text[i]);
            SetGlyphColors(style, isBlue);
            isMarked =
                style.flags & kTextMisspelled && ShowsSquiggles() && !(isStale && RecheckSpelling(object, i));
        }
        DrawCurveGlyph(*text, i, isMarked);
    }
    Port().EndText();
}

void DrawPathText(ObjectRef object) {
    const CurveText text = TextOf(object);
    if (text.Is(kCurveOverflow)) return;
    if (text.Is(kCurveLineBoxes)) DrawTextBands(text, GetPathPoints(PathOf(object)));
    DrawCurveText(text, object, false);
    CurveToolState& state = ToolState();
    const bool isDragged = state.draggedObject == object && state.draggedCopy;
    const CurveText shown = isDragged ? CurveText(state.draggedCopy) : text;
    if (isDragged) DrawCurveText(shown, kNoObject, true);
    if (shown.Length() < text.Length() || NextMemberWithText(object) != kNoObject)
        DrawOverflowMark(shown,
                         NextChainObject(object) == kNoObject || IsOverflowObject(NextChainObject(object)));
}

FixedRect DrawnBoundsOf(ObjectRef object) {
    constexpr int32_t kHandleReach = 20; // pixels
    FixedRect bounds;
    host->GetObjectLocalBounds(object, &bounds);
    if (IsEdited(object)) {
        FixedRect path;
        host->GetObjectFillBounds(PathOf(object), &path);
        bounds = United(bounds, Grown(path, GetTextExtent(TextOf(object))));
    }
    if (const CurveToolState& state = ToolState(); state.draggedObject == object && state.draggedCopy)
        bounds = United(bounds, state.draggedCopy->objRect);
    if (const std::optional<FixedRect> mark = OverflowMarkBounds(object)) bounds = United(bounds, *mark);
    return Grown(BoundsOf(OnPage(object, CornersOf(bounds))), host->PixelsToDocumentWidth(kHandleReach));
}

} // namespace pathtext

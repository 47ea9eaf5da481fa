#include "TOOLPROJ/DimMgr/Objects/Drawing.h"

#include "Core/API/Drawing.h"
#include "TOOLPROJ/DimMgr/Records/Fonts.h"
#include "TOOLPROJ/DimMgr/Records/Record.h"
#include "TOOLPROJ/kits/owners/Owned.h"
#include "TOOLPROJ/kits/owners/Scopes.h"

#include <iterator>

namespace measure {

namespace {

ViewSettings& Settings() {
    return *hostGlobals->currentView->settings;
}

const ViewDrawProcs& Procs() {
    return *hostGlobals->currentView->drawProcs;
}

template <class Draw> void WithArrows(int arrows, Draw draw) {
    ViewSettings& settings = Settings();
    const ReplacedValue start(settings.startArrow, arrows & kArrowAtStart ? settings.startArrow : nullptr);
    const ReplacedValue end(settings.endArrow, arrows & kArrowAtEnd ? settings.endArrow : nullptr);
    Procs().SetViewArrows(arrows != kNoArrows);
    draw();
}

void DrawLinePiece(const Line& line) {
    WithArrows(line.arrows, [&] { Procs().DrawViewLine(ToFixed(line.from), ToFixed(line.to)); });
}

void DrawPolygon(const std::vector<Point>& points) {
    std::vector<ZVFixedPoint> fixed;
    for (const Point point : points) fixed.push_back(ToFixed(point));
    Procs().DrawViewPolygon(kDrawFrame, fixed.data(), int16_t(fixed.size()));
}

void DrawAngularArc(const Arc& arc) {
    if (!arc.FitsIntoCoordinates()) return DrawPolygon(arc.InStraightLines());
    const FixedRect square = ToFixed(arc.Circle());
    Procs().DrawViewArc(kDrawFrame, &square, ToFixed(-arc.start * kRadiansPerDegree),
                        ToFixed(-arc.sweep * kRadiansPerDegree));
}

// By the matrix rather than the text's angle, which counts for nothing in an object that is turned itself.
void TurnText(const Figure& figure) {
    ViewSettings& settings = Settings();
    if (figure.textAngle == 0) return;
    const ZVFixedPoint centre = ToFixed(figure.textFrameBox.Centre());
    Matrix turn;
    host->SetIdentityMatrix(&turn);
    host->MakeRotationMatrix(&turn, ToFixed(-figure.textAngle * kRadiansPerDegree), &centre);
    if (!settings.hasMatrix) host->SetIdentityMatrix(&settings.matrix);
    host->ConcatMatrix(&settings.matrix, &turn);
    settings.hasMatrix = 1;
}

void DrawPiece(const TextPiece& piece, Point centre, const DimTextStyle& style) {
    constexpr int16_t kDoubleByteText = 2;
    ViewSettings& settings = Settings();
    Point pen = centre + piece.start;
    const std::vector<FontPart> parts = PartsInFonts(piece.text, style.font);
    for (const FontPart& part : parts) {
        const auto length = int16_t(part.characters.size());
        const double wide =
            parts.size() == 1 ? piece.width : WidthOf(part, uint8_t(style.style)) * piece.size;
        const Fixed width = ToFixed(wide);
        const TextRunLayout run{};
        hostGlobals->textAdvance = 0;
        settings.textFlags = host->IsDoubleByteFont(part.font) ? kDoubleByteText : 0;
        host->SetTextFont(ToFixed(piece.size), part.font, uint8_t(style.style));
        settings.textPen = ToFixed(pen);
        Procs().SetTextSpacing(part.characters.data(), length, 0, &run);
        Procs().DrawTextAtPen(settings.context, 0, 0, part.characters.data(), length, width, kDrawFill,
                              width);
        pen.h += wide;
    }
}

void DrawText(const Figure& figure, const DimTextStyle& style) {
    ViewSettings& settings = Settings();
    settings.fill = settings.pen;
    Procs().SetDrawLineStyle({});
    settings.textScaleH = settings.textScaleV = kFixedOne;
    settings.textAlignment = 0;
    settings.textAngle = 0;
    const ReplacedValue letters(hostGlobals->characterSpacing, 0), words(hostGlobals->wordSpacing, 0);
    TurnText(figure);
    for (const TextPiece& piece : figure.text.pieces) DrawPiece(piece, figure.textFrameBox.Centre(), style);
}

constexpr Fixed kArrowLength = Fixed(kArrowheadLength * kFixedOne),
                kArrowWidth = Fixed(kArrowheadWidth * kFixedOne);

AnyBlock RecordArrowhead() {
    const RecordingRef recording = host->NewRecording();
    if (!recording || host->StartRecording(recording) != kNoError) return nullptr;
    const ReplacedValue before(Settings(), Settings());
    Procs().ResetViewDrawing();
    Procs().SetDrawLineStyle({});
    const ZVFixedPoint triangle[] = {{0, 0}, {kArrowWidth / 2, kArrowLength}, {kArrowWidth, 0}, {0, 0}};
    Procs().DrawViewPolygon(kDrawFrameAndFill, triangle, std::size(triangle));
    const Status status = host->EndRecording(recording);
    OwnedBlock<uint8_t> picture(host->CloseRecording(recording));
    return status == kNoError ? picture.Release() : nullptr;
}

} // namespace

void DrawDimension(const DimObjectRecord& record, const FixedRect& frame) {
    const std::optional<Figure> figure = FigureOf(record, frame);
    if (!figure) return;
    ViewSettings before;
    Procs().SaveViewDrawing(&before);
    const OnExit restore([&] { Procs().RestoreViewDrawing(&before); });
    for (const Line& line : figure->lines) DrawLinePiece(line);
    for (const Arc& arc : figure->arcs) WithArrows(arc.arrows, [&] { DrawAngularArc(arc); });
    if (!figure->frame.empty()) WithArrows(kNoArrows, [&] { DrawPolygon(figure->frame); });
    if (Settings().pen.visible) DrawText(*figure, record.textStyle);
}

void AttachDefaultArrowheads(ObjectRef object) {
    if (host->UsesDocumentArrowheads() || host->UsesToolArrowheads()) return;
    const OwnedBlock<uint8_t> picture(RecordArrowhead());
    const int32_t size = picture.Size() + int32_t(sizeof(LineEndRecord));
    OwnedBlock<LineEndRecord> arrowhead;
    if (!picture || arrowhead.Allocate(size) != kNoError) return;
    constexpr uint32_t kPlacement = 4;
    *arrowhead = LineEndRecord{size, -kArrowWidth / 2, -kArrowLength, kArrowLength, {1, 1}, kPlacement};
    host->MoveBytes(picture.Get(), arrowhead->picture, picture.Size());
    host->SetObjectStartArrowhead(object, arrowhead, size);
    host->SetObjectEndArrowhead(object, arrowhead, size);
}

} // namespace measure

// The band behind each line, and the overflow mark.
#include "TOOLPROJ/pathtext/Chains/Chain.h"
#include "TOOLPROJ/pathtext/Drawing/Drawing.h"
#include "TOOLPROJ/pathtext/Layout/Layout.h"

namespace pathtext {

namespace {
// Where a character begins or ends, that far below its baseline.
ZVFixedPoint CharacterEdgePoint(const CurveTextData& record, const CurveCharacter& character, bool isEnd,
                                Fixed below) {
    const ZVFixedPoint edge = character.theLoc + ZVFixedPoint{below, isEnd ? character.charLen : 0};
    return Turned(edge, character.center, TurnOf(record, character)) + record.refOrigin;
}

// The edge of a band in the direction of the text; all of a ring.
Polyline ClipCurveToCharacters(CurveText text, const CurvePath& lineCurve, const TextLine& line, Fixed below,
                               bool isRing) {
    Polyline points = lineCurve.Below(below).points;
    if (lineCurve.isReversed) std::ranges::reverse(points);
    if (isRing) return points;
    const CurvePath curve(points, false);
    const CurvePath::Place from = curve.Nearest(CharacterEdgePoint(*text, text[line.first], false, below));
    const CurvePath::Place to = curve.Nearest(CharacterEdgePoint(*text, text[line.end - 1], true, below));
    const bool goesRound = to.distance < from.distance;
    if (goesRound && !curve.isClosed) return points;
    const size_t last = size_t(to.segment) + (goesRound ? points.size() : 0);
    Polyline cut{from.point};
    for (size_t i = size_t(from.segment) + 1; i <= last; ++i) cut.push_back(points[i % points.size()]);
    cut.push_back(to.point);
    return cut;
}

void DrawLineBand(CurveText text, const CurvePath& curve, const TextLine& line) {
    const bool isRing = curve.isClosed && text.Is(kCurveChainMember);
    const Polyline lower = ClipCurveToCharacters(text, curve, line, line.descent, isRing);
    const Polyline upper =
        ClipCurveToCharacters(text, curve, line, Difference(line.descent, line.height), isRing);
    Polyline band = lower;
    band.insert(band.end(), upper.rbegin(), upper.rend());
    band.push_back(lower.front());
    const ViewSettings& settings = PortSettings();
    if (settings.fill.visible) DrawPolygon(kDrawFill, band);
    if (!settings.pen.visible || !settings.lineStyle) return;
    if (!isRing) return DrawPolygon(kDrawFrame, band);
    DrawPolygon(kDrawFrame, lower);
    DrawPolygon(kDrawFrame, upper);
}

constexpr Fixed kMarkHalf = 4 * kFixedOne, kMarkHeight = 8 * kFixedOne;

// Before it is turned with the character.
FixedRect MarkBox(const CurveCharacter& last) {
    const FixedRect& box = last.encBox;
    const Fixed width = Difference(box.right, box.left);
    const double widening = width < 2 * kMarkHalf ? (2.0 * kMarkHalf + 2 * kFixedOne - width) / 2 : 0;
    return {box.bottom, Sum(box.left, -widening), Sum(box.bottom, kMarkHeight), Sum(box.right, widening)};
}
} // namespace

void DrawTextBands(CurveText text, const Polyline& pathPoints) {
    if (text->versionNumber != kCurrentVersion || !text.Is(kCurveLineBoxes) || text.Is(kCurveVertical) ||
        pathPoints.empty())
        return;
    const CurvePath first(OffsetPathPoints(pathPoints, text->settings.baselineOffset),
                          text->settings.reversed);
    const std::vector<TextLine> lines = LinesOf(text);
    for (size_t i = 0; i < lines.size(); ++i)
        if (lines[i].first < lines[i].end)
            DrawLineBand(text, first.Below(Limited(double(i) * lines[0].height)), lines[i]);
}

void DrawOverflowMark(CurveText text, bool isLost) {
    if (!DrawsMarks() || text.Length() == 0) return;
    const SavedDrawing saved;
    const CurveCharacter& last = text[text.Length() - 1];
    TurnPortWith(*text, last);
    Port().ResetViewPen();
    Port().SetViewPenSize(0, 0);
    const FixedRect box = Moved(MarkBox(last), text->refOrigin);
    const ZVFixedPoint middle{box.top, box.left / 2 + box.right / 2};
    const auto draw = [&](int32_t kind, Polyline points) { // whole points from the middle
        for (ZVFixedPoint& point : points)
            point = middle + ZVFixedPoint{point.v * kFixedOne, point.h * kFixedOne};
        DrawPolygon(kind, points);
    };
    Port().DrawViewLine(TopLeft(box), {box.top, box.right});
    draw(kDrawFrame, {{0, -4}, {6, -4}, {8, 0}, {6, 4}, {0, 4}});
    SetFillColor({0, 0, 0});
    if (isLost) return draw(kDrawFill, {{2, -2}, {2, 2}, {6, 0}});
    draw(kDrawFrame, {{1, 0}, {6, 0}});
    draw(kDrawFrame, {{4, -2}, {4, 2}});
}

std::optional<FixedRect> OverflowMarkBounds(ObjectRef object) {
    const CurveText text = TextOf(object);
    if (text.Length() == 0 || !text.Is(kCurveChainMember) || NextMemberWithText(object) == kNoObject)
        return std::nullopt;
    const CurveCharacter& last = text[text.Length() - 1];
    return BoundsOf(GetGlyphQuad(*text, last, MarkBox(last)));
}

} // namespace pathtext

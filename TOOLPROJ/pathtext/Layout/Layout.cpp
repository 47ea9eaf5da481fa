#include "TOOLPROJ/pathtext/Layout/Layout.h"

#include "TOOLPROJ/pathtext/Layout/Measure.h"

#include <cmath>

namespace pathtext {

namespace {
void UpgradeCurveTextVersion(CurveTextData& record) {
    if (record.versionNumber == kFirstVersion) record.curveFlags = 0;
    record.versionNumber = kCurrentVersion;
}

FixedRect ComputeGlyphBox(const CurveCharacter& character, Fixed descent, Fixed height) {
    const Fixed bottom = Sum(character.theLoc.v, descent);
    return {Difference(bottom, height), character.theLoc.h, bottom,
            Sum(character.theLoc.h, character.charLen)};
}

void PlaceGlyph(CurveCharacter& character, double halfAdvance, int32_t placement) {
    Fixed down = 0;
    if (character.realDescent != character.descent) {
        if (placement == kHangsFromPath) down = character.descent;
        if (placement == kPathThroughGlyph) down = Difference(character.descent, character.realDescent);
        if (placement == kStandsOnPath) down = Difference(0, character.realDescent);
    }
    if (hostGlobals->doubleByteSystem && host->IsVerticalWriting())
        down = Difference(down, character.descent);
    character.theLoc = {Sum(character.center.v, down), Sum(character.center.h, -halfAdvance)};
    character.encBox = ComputeGlyphBox(character, character.realDescent, character.height);
}

class LayoutWalk {
public:
    LayoutWalk(CurveText text, const CurvePath& path)
        : text(text), record(*text), characters(record.Characters(), size_t(record.numOfCharacters)),
          length(text.Length()), path(path), end{length, 0} {}

    LayoutEnd Run() {
        record.textLength = 0;
        for (const CurveCharacter& character : text.Characters())
            record.textLength = Sum(record.textLength, character.charLen);
        record.layoutPathLength = path.length;
        StyleTerminator();
        anchorDistance = Normalised(record.settings.offsetAlongPath, path);
        alignedDistance = ComputeAlignedDistance();
        int32_t index = LayOutLine(path, 0, Normalised(ComputeLineStart(alignedDistance, 0, path), path));
        LayOutFollowingLines(index);
        ComputeHandleGeometry();
        ComputeBounds();
        return end;
    }

private:
    bool IsSpread() const { return record.alignment == kSpreadOverPath && length > 0; }

    // The caret at the end is as tall as the last character.
    void StyleTerminator() const {
        if (!text.HasTerminator() || length == 0) return;
        CurveCharacter& terminator = characters.back();
        terminator = characters[size_t(length - 1)];
        terminator.txt = ' ';
        terminator.count = 1;
        terminator.trailByte = terminator.inputAttribute = 0;
        terminator.charLen = kFixedOne;
    }

    // Where lines are centred, or end: at the anchor, or as near to it as keeps the longest of them on an
    // open path.
    double ComputeAlignedDistance() const {
        const bool isCentred = record.alignment == kCenteredOnAnchor;
        if (path.isClosed || (!isCentred && record.alignment != kEndsAtAnchor)) return anchorDistance;
        double longest = 0;
        for (const TextLine& line : LinesOf(text))
            longest = std::max(longest, LengthOfLine(text, line.first));
        const double before = isCentred ? longest / 2 : longest, behind = longest - before;
        const double anchor = record.settings.offsetAlongPath;
        return std::min<double>(std::max(std::min(anchor, path.length - behind), before), path.length);
    }

    // Each line is centred, or ends at the anchor, by itself. A centred one keeps off the end of an open
    // path.
    double ComputeLineStart(double lineAnchor, int32_t first, const CurvePath& curve) const {
        if (record.alignment != kCenteredOnAnchor && record.alignment != kEndsAtAnchor) return lineAnchor;
        const double room = LengthOfLine(text, first);
        if (record.alignment == kEndsAtAnchor) return lineAnchor - room;
        return curve.isClosed ? lineAnchor - room / 2 : std::min(lineAnchor - room / 2, curve.length - room);
    }

    double Normalised(double start, const CurvePath& curve) const {
        if (curve.isClosed) return start - std::floor(start / curve.length) * curve.length;
        return start < 0 || start > curve.length || IsSpread() ? 0 : start;
    }

    void Place(CurveCharacter& character, CurvePath& curve, double distance) const {
        if (curve.isClosed && distance >= curve.length) distance = std::fmod(distance, curve.length);
        const auto [point, angle] = curve.At(Limited(distance));
        character.center = point - record.refOrigin;
        character.angle = Limited(angle * kDegreesPerRadian);
        PlaceGlyph(character, character.charLen >> 1, record.settings.verticalPlacement);
    }

    void GoStraightOn(CurveCharacter& character, const CurveCharacter& before) const {
        character.angle = before.angle;
        character.center = PointAtAngle(before.center, (double(before.charLen) + character.charLen) / 2,
                                        Radians(before.angle));
        PlaceGlyph(character, character.charLen >> 1, record.settings.verticalPlacement);
    }

    // Up to and with the next carriage return. Answers the index behind it.
    int32_t LayOutLine(CurvePath& curve, int32_t index, double distance) {
        const double limit = curve.isClosed ? distance + curve.length : curve.length;
        const int32_t first = index;
        const auto endOfLine =
            std::ranges::find(characters.subspan(size_t(first)), kReturn, &CurveCharacter::txt);
        const auto letters = std::min(endOfLine - characters.begin(), ptrdiff_t(length)) - first;
        while (size_t(index) < characters.size()) {
            CurveCharacter& character = characters[size_t(index)];
            const bool isTerminator = index == length, endsLine = character.txt == kReturn;
            const double half =
                IsSpread() && index < first + letters ? curve.length / 2.0 / letters : character.charLen >> 1;
            const bool mayNotFit = index > 0 && !isTerminator && !endsLine;
            if (mayNotFit && distance + half >= limit) end.fitting = std::min(end.fitting, index);
            if (first == 0 && centreIndex < 0 && distance > anchorDistance) centreIndex = index;

            if (index >= end.fitting && index > first &&
                (!isTerminator || end.fitting < length || IsSpread()))
                GoStraightOn(character, characters[size_t(index - 1)]);
            else
                Place(character, curve, distance + half);

            if (!isTerminator) distance += 2 * half;
            if (!isTerminator && !IsSpread()) distance += StyleOf(record, character).kerning;
            ++index;
            if (endsLine) break;
        }
        end.room = limit - distance;
        return index;
    }

    // Each on a parallel curve, with its anchor below that of the first line.
    void LayOutFollowingLines(int32_t index) {
        Fixed step = 0, below = 0;
        for (const CurveCharacter& character : characters.first(size_t(index)))
            step = std::max(step, character.height);
        const auto [anchorPoint, direction] = path.At(Limited(alignedDistance));
        while (size_t(index) < characters.size() && end.fitting == length) {
            below = Sum(below, step);
            CurvePath curve = path.Below(below);
            const ZVFixedPoint under =
                Turned(anchorPoint + ZVFixedPoint{below, 0}, anchorPoint, double(direction) / kFixedOne);
            const double start = ComputeLineStart(curve.Nearest(under).distance, index, curve);
            index = LayOutLine(curve, index, Normalised(start, curve));
        }
        for (; size_t(index) < characters.size(); ++index)
            GoStraightOn(characters[size_t(index)], characters[size_t(index - 1)]);
    }

    void ComputeHandleGeometry() {
        record.handleIndex = -1;
        if (characters.empty()) return;
        const int32_t last = std::max(length - 1, 0);
        const int32_t index = record.alignment == kEndsAtAnchor       ? last
                              : record.alignment == kCenteredOnAnchor ? std::clamp(centreIndex, 0, last)
                                                                      : 0;
        const CurveCharacter& character = characters[size_t(index)];
        record.handleIndex = int16_t(index);
        record.handlePoint = character.center;
        record.handleAngle = character.angle == kNotPlaced ? 0 : Limited(character.angle / kDegreesPerRadian);
        ZVFixedPoint foot{character.encBox.bottom,
                          record.alignment == kEndsAtAnchor ? character.encBox.right : character.encBox.left};
        if (record.alignment == kCenteredOnAnchor) {
            const auto [point, angle] = path.At(Limited(anchorDistance));
            record.handlePoint = point - record.refOrigin;
            record.handleAngle = angle;
            foot = record.handlePoint + ZVFixedPoint{Difference(foot.v, character.center.v), 0};
        }
        record.handleHead = foot - ZVFixedPoint{character.height, 0};
        record.handleFoot = IsSpread() && !path.isClosed ? ZVFixedPoint{kNoHandle, kNoHandle} : foot;
    }

    void ComputeBounds() {
        std::optional<FixedRect> bounds;
        const auto add = [&](const CurveCharacter& character, const FixedRect& box) {
            if (character.angle == kNotPlaced) return;
            const FixedRect own = BoundsOf(GetGlyphQuad(record, character, box));
            bounds = bounds ? United(*bounds, own) : own;
        };
        for (const CurveCharacter& character : text.Characters()) add(character, character.encBox);
        if (record.curveFlags & kCurveLineBoxes)
            for (const TextLine& line : LinesOf(text))
                for (int32_t i = line.first; i < line.end; ++i)
                    add(text[i], ComputeGlyphBox(text[i], line.descent, line.height));
        const ZVFixedPoint point = bounds ? ZVFixedPoint{} : path.At(Limited(anchorDistance)).first;
        record.objRect = bounds.value_or(FixedRect{point.v, point.h, point.v, point.h});
    }

    const CurveText text;
    CurveTextData& record;
    const std::span<CurveCharacter> characters; // with the terminator
    const int32_t length;                       // without
    CurvePath path;
    LayoutEnd end;
    double anchorDistance = 0, alignedDistance = 0;
    int32_t centreIndex = -1;
};
} // namespace

LayoutEnd LayOutCurveText(CurveText text, const CurvePath& path, ZVFixedPoint origin) {
    if (text.Is(kCurveOverflow)) return {text.Length(), 0};
    UpgradeCurveTextVersion(*text);
    text->refOrigin = origin;
    const WritingModeOf mode(*text);
    return LayoutWalk(text, path).Run();
}

double LengthOfLine(CurveText text, int32_t first) {
    double length = 0;
    for (const CurveCharacter& character : text.Characters().subspan(size_t(first))) {
        if (character.txt == kReturn) break;
        length += double(character.charLen) + StyleOf(*text, character).kerning;
    }
    return length;
}

std::vector<TextLine> LinesOf(CurveText text) {
    std::vector<TextLine> lines(1);
    for (const CurveCharacter& character : text.Characters()) {
        TextLine& line = lines.back();
        line.descent = std::max(line.descent, character.realDescent);
        line.height = std::max(line.height, character.height);
        if (character.txt == kReturn)
            lines.push_back({line.end + 1, line.end + 1, 0, 0});
        else
            ++line.end;
    }
    return lines;
}

} // namespace pathtext

// Text as elements.
#include "TOOLPROJ/Export/Driver/CEXINSOFILT.h"
#include "TOOLPROJ/Export/Frame/ZVGATE.h"
#include "TOOLPROJ/Export/Stream/Stream.h"

#include <array>

using enum Element;

namespace {
constexpr Checker Check{"CEXINSOFILT"};
using Orientation = std::array<ElementPoint, 2>; // up, and along the base line

std::string AskFontName(const DrawingStream& stream, int16_t font, uint8_t face) {
    const int16_t type = host->GetFontType(font);
    if (type != kFontType1) {
        char name[256] = "";
        host->GetStyledFontName(font, face, name); // without blanks
        return name;
    }
    uint8_t counted[256] = {};
    if (stream.isIllustrator)
        host->GetPostScriptFontName(counted, font, face);
    else
        host->GetFontStyleName(font, face, counted);
    std::string name(counted + 1, counted + 1 + counted[0]);
    std::ranges::replace(name, ' ', '-');
    return name;
}

void WriteFontName(DrawingStream& stream, int16_t font, uint8_t face) {
    if (font != stream.lastFont || face != stream.lastFace)
        stream.lastFontName = AskFontName(stream, font, face);
    stream.lastFont = font;
    stream.lastFace = face;
    const ElementFontName name{int16_t(stream.lastFontName.size()), stream.lastFontName.c_str()};
    stream.Send<CFontName>(&name);
}

void WriteTextAttributes(DrawingStream& stream, int16_t font, uint8_t face, double height, double expansion,
                         const StreamColour& colour) {
    WriteFontName(stream, font, face);
    stream.Send<CVdcType>(kRealCoordinates);
    stream.Send<CVdcRealPrecision>(0, 12, 52);
    stream.Send<CCharacterHeight>(height);
    stream.Send<CVdcType>(kIntegerCoordinates);
    stream.Send<CCharacterExpansionFactor>(expansion);
    if (host->IsDoubleByteFont(font)) {
        constexpr char kName[] = "SHIFT-JIS";
        const ElementCharacterSet sets[] = {{2, kName}, {3, kName}, {4, kName}, {5, kName}, {6, kName}};
        stream.Send<CCharacterSetList>(int16_t(std::size(sets)), sets);
        stream.Send<CCharacterSetIndex>(3);
        stream.Send<CCharacterCoding>(6);
    }
    const ElementPoint shadowOffset = ToCells(1, 1);
    stream.Send<CTextColour>(colour);
    stream.Send<CTextUnderline>((face & kFaceUnderline) != 0, colour);
    stream.Send<CTextShadow>((face & kFaceShadow) != 0, colour, &shadowOffset);
    stream.Send<CTextOutline>((face & kFaceOutline) != 0, 0, colour);
}

void WriteOrientation(DrawingStream& stream, const Orientation& orientation) {
    stream.Send<CCharacterOrientation>(orientation.data());
    stream.Send<CTextPath>(0);
}

Orientation OrientationOf(int32_t tenths) {
    const double given = std::floor(tenths * 0.1 + 0.5);
    Check(std::abs(given) <= 180, "angle <= 180.0 && angle >= -180.0");
    const double angle = std::remainder(given, 360);
    const auto T = [](double degrees) { return std::trunc(HundredTangents(degrees)); };
    if (angle == 0) return {ToCells(0, -1), ToCells(1, 0)};
    if (angle == 90) return {ToCells(-1, 0), ToCells(0, -1)};
    if (angle == -90) return {ToCells(1, 0), ToCells(0, 1)};
    if (std::abs(angle) == 180) return {ToCells(0, 1), ToCells(-1, 0)};
    const ElementPoint up = std::abs(angle) < 90 ? ToCells(-T(angle), -100) : ToCells(T(angle), 100);
    return {up, angle > 0 ? ToCells(T(90 - angle), -100) : ToCells(T(angle + 90), 100)};
}

// Keeps the whole numbers, which follow from an angle in whole degrees.
ElementPoint WithExact(ElementPoint direction, PathPoint exact) {
    const double scale =
        std::hypot(direction.x.value, direction.y.value) / std::max(std::hypot(exact.x, exact.y), 1e-9);
    return {ToCell(exact.x * scale, direction.x.value), ToCell(exact.y * scale, direction.y.value)};
}

// What the view's transform makes of a step up and of a step along the base line.
struct LetterAxes {
    LetterAxes() {
        const PageTransform toPage = GetCurrentTransform();
        const PathPoint origin = toPage({0, 0}), above = toPage({0, -1}), beside = toPage({1, 0});
        up = {above.x - origin.x, above.y - origin.y};
        base = {beside.x - origin.x, beside.y - origin.y};
    }

    double Height() const { return std::hypot(up.x, up.y); }
    double Width() const { return std::hypot(base.x, base.y); }
    double Expansion() const { return Height() > 0 ? Width() / Height() : 1; }

    // An angle alone can't tell of these.
    bool AreSkewedOrMirrored() const {
        constexpr double kAlmostUpright = 0.9999;
        return up.x * base.y - up.y * base.x < kAlmostUpright * Width() * Height();
    }

    Orientation Directions() const {
        const auto direction = [](PathPoint step, double length) {
            return length > 0 ? ToCells(1000 * step.x / length, 1000 * step.y / length) : ElementPoint{};
        };
        return {direction(up, Height()), direction(base, Width())};
    }

    PathPoint up, base;
};

StreamColour ColourOfLetters(const DrawingStream& stream, AttributeRef fill) {
    if (!fill) return ToStreamColour(stream, kWhiteRgb);
    if (host->GetFillKind(fill) != kFillColor) return ToStreamColour(stream, RGBColor{0, 0, 0});
    return ToStreamColour(stream, *static_cast<const ColorSpec*>(host->GetFillRecord(fill)));
}

double ScaleOf(Fixed scale) {
    return scale ? ToPoints(scale) : 1;
}

Fixed WidthOf(std::string_view text, TextRunLayout run, const TextLineLayout& line, Fixed spacing) {
    run.letterSpacing = run.extraSpacing = run.wordSpacing = 0;
    const Fixed blank = host->MeasureTextRun(" ", 1, &run);
    if (text == " " && line.flags & kRunIsBlank) return blank;
    const double letters = ToPoints(host->MeasureTextRun(text.data(), int32_t(text.size()), &run));
    return host->ConvertDoubleToFixed(letters + ToPoints(blank) + ToPoints(spacing) * double(text.size()));
}

Fixed Sum(Fixed first, Fixed second) {
    return host->ConvertDoubleToFixed(ToPoints(first) + ToPoints(second));
}

struct PlacedPart {
    std::string_view text;
    Fixed left = 0; // from the run's start
    Fixed extraSpacing = 0;
};

// The elements know of no room between words. So where there is some, as in justified lines, each word has
// its own place. Blanks are of use only where a line runs under them.
std::vector<PlacedPart> PartsOf(std::string_view text, const TextRunLayout& run) {
    if (run.wordSpacing == 0) return {{text}};
    const bool needsBlanks = run.style->face & kFaceUnderline;
    std::vector<PlacedPart> parts;
    for (size_t start = 0, end = 0; start < text.size(); start = end) {
        const bool isBlank = text[start] == ' ';
        end = std::min(isBlank ? text.find_first_not_of(' ', start) : text.find(' ', start), text.size());
        if (isBlank && !needsBlanks) continue;
        parts.push_back({text.substr(start, end - start),
                         start == 0 ? 0 : host->MeasureTextRun(text.data(), int32_t(start), &run),
                         isBlank ? run.wordSpacing : 0});
    }
    return parts;
}

// The elements have lines under letters, but none through them.
void StrikeOut(DrawingStream& stream, double size, ZVFixedPoint start, Fixed width,
               const StreamColour& colour) {
    const double left = ToPoints(start.h), right = left + ToPoints(width);
    const double top = ToPoints(start.v) - size * 0.26, bottom = top + size * 0.05;
    const PathPoint line[] = {{left, top}, {right, top}, {right, bottom}, {left, bottom}, {left, top}};
    std::array<ElementPoint, std::size(line)> corners;
    std::ranges::transform(line, corners.begin(), [toPage = GetCurrentTransform()](PathPoint corner) {
        return ToCells(toPage(corner));
    });
    stream.Send<CEdgeVisibility>(0);
    WritePlainFill(stream, colour);
    stream.Send<CPolygon>(int16_t(corners.size()), corners.data());
}
} // namespace

void CExInsoFilter::SetTextRunStyle(const TextRunLayout& run, const TextStyle& style) {
    const ViewSettings& port = gCurrentPort();
    const LetterAxes axes;
    Orientation orientation = OrientationOf(port.textAngle);
    if (port.hasMatrix)
        orientation = {WithExact(orientation[0], axes.up), WithExact(orientation[1], axes.base)};
    WriteOrientation(stream, port.hasAxes || axes.AreSkewedOrMirrored() ? axes.Directions() : orientation);
    const double height =
        ToPoints(style.Size()) * ScaleOf(run.scaleV) * axes.Height() * kCharacterHeightFactor;
    runSize = style.size;
    characterHeight = height;
    WriteTextAttributes(stream, style.font, style.face, height,
                        ScaleOf(run.scaleH) / ScaleOf(run.scaleV) * axes.Expansion(),
                        ColourOfLetters(stream, style.fill));
}

bool CExInsoFilter::DrawTextRun(std::string_view text, const TextRunLayout& run, const TextLineLayout& line) {
    if (run.style->size != runSize) SetTextRunStyle(run, *run.style);
    const Fixed spacing = Sum(run.letterSpacing, run.spacingIsSet ? 0 : run.extraSpacing);
    const auto sendSpacing = [&, scale = LetterAxes().Width()](Fixed extra) {
        const double gap = (ToPoints(spacing) + ToPoints(extra)) * scale;
        stream.Send<CCharacterSpacing>(characterHeight > 0 ? gap / characterHeight : 0.0);
    };
    ZVFixedPoint& pen = gCurrentPort().textPen;
    if (!(line.flags & kRunIsControl) && !text.empty() && text != "\r" && text != " ") {
        const ElementAlignment leftOnBaseLine{1, 4, {}};
        stream.Send<CTextAlignment>(&leftOnBaseLine);
        for (const PlacedPart& part : PartsOf(text, run)) {
            sendSpacing(part.extraSpacing);
            TextAtPoint(part.text, {pen.v, Sum(pen.h, part.left)});
        }
        if (run.style->face & kFaceStrikeout)
            StrikeOut(stream, ToPoints(run.style->Size()) * ScaleOf(run.scaleV), pen,
                      host->MeasureTextRun(text.data(), int32_t(text.size()), &run),
                      ColourOfLetters(stream, run.style->fill));
    }
    const Fixed width = WidthOf(text, run, line, spacing);
    pen.h = Sum(pen.h, width);
    hostGlobals->textAdvance = Sum(hostGlobals->textAdvance, width);
    return true;
}

void CExInsoFilter::TextAtPoint(std::string_view text, ZVFixedPoint point) {
    const ElementPoint place = ToCells(GetCurrentTransform()({ToPoints(point.h), ToPoints(point.v)}));
    stream.Send<CText>(&place, 1, std::string(text).c_str());
    stream.isEmpty = false;
}

void CExInsoFilter::DrawTextAtPen(int16_t h, int16_t v, std::string_view text, Fixed advance, int32_t verb) {
    if (h || v) host->MovePenTo(h, v);
    const ViewSettings& port = gCurrentPort();
    const LetterAxes axes;
    WriteOrientation(stream, axes.Directions());
    const double height =
        ToPoints(port.textSize) * ScaleOf(port.textScaleV) * axes.Height() * kCharacterHeightFactor;
    WriteTextAttributes(stream, port.font, port.textFace, height,
                        ScaleOf(port.textScaleH) / ScaleOf(port.textScaleV) * axes.Expansion(),
                        ToStreamColour(stream, verb & kDrawFill ? port.fill.color : port.pen.color));
    stream.Send<CCharacterSpacing>(0.0); // that of the run before doesn't hold
    TextAtPoint(text, port.textPen);
    host->MovePenToFixed(Sum(port.textPen.h, advance), port.textPen.v);
}

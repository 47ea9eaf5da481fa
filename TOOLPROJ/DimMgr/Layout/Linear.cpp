#include "TOOLPROJ/DimMgr/Layout/Linear.h"

namespace measure {

using namespace linear;

namespace {

// Coordinates in which every dimension is a horizontal one.
struct Axes {
    int16_t family;
    Point origin;
    double measureAngle;

    Point Turn(Point point, double angle) const {
        if (family == kDimVertical) return {point.h, point.v};
        return family == kDimOblique ? RotateAbout(point, origin, angle) : point;
    }
    Point FromPage(Point point) const { return Turn(point, -measureAngle); }
    Point ToPage(Point point) const { return Turn(point, measureAngle); }
};

Axes AxesOf(const Points& p, int16_t family) {
    if (family == kDimOblique) return {family, p[kFirst], AngleOf(p[kSecond], p[kFirst])};
    return {family, p[kFirst], family == kDimVertical ? 90.0 : 0.0};
}

// The text never reads upside down, and upright text reads upwards.
double LinearTextAngle(double measureAngle, int16_t textDisplay) {
    const double angle = NormalizeAngle(std::round(measureAngle / kRounding) * kRounding);
    if (textDisplay == kDimTextHorizontalOrUpright) return angle == 90 || angle == 270 ? 270 : 0;
    if (textDisplay < kDimTextAligned || textDisplay > kDimTextBelow) return 0;
    return angle >= 90 && angle < 270 ? NormalizeAngle(angle + 180) : angle;
}

struct Zone {
    double low, high;

    // A line that was put on an edge stays there.
    bool Holds(double v) const { return v > low + kRounding && v < high - kRounding; }
};

// The dimension line leaves the gaps at the measured points: an oblique one at the nearer edge, the others at
// the farther one.
double KeepClear(const Points& p, int16_t family, double gap) {
    Zone first{p[kFirst].v - gap, p[kFirst].v + gap}, second{p[kSecond].v - gap, p[kSecond].v + gap};
    double v = p[kPlace].v;
    if (family == kDimOblique) return !first.Holds(v) ? v : v < p[kFirst].v ? first.low : first.high;
    if (first.Holds(second.low) || first.Holds(second.high))
        first = second = {std::min(first.low, second.low), std::max(first.high, second.high)};
    for (const Zone& zone : {first, second})
        if (zone.Holds(v)) v = v - zone.low <= zone.high - v ? zone.high : zone.low;
    return v;
}

void CentreLinearText(Points& p) {
    p[kPlace].h = (p[kFirst].h + p[kSecond].h) / 2;
}

void AddWitnessPoints(Points& p, const Style& style) {
    const double line = p[kPlace].v;
    for (const auto& [measured, witness] : {std::pair{kFirst, kFirstWitness}, {kSecond, kSecondWitness}}) {
        const auto [v, h] = p[measured];
        const double towards = v < line ? 1 : -1;
        p[witness] = {v + towards * style.witnessGap, h};
        p[witness + 1] = {line, h};
        p[witness + 2] = {line + towards * style.witnessExtension, h};
    }
    const double outwards = p[kFirst].h < p[kSecond].h ? style.outsideLineLength : -style.outsideLineLength;
    p[kFirstOutside] = {line, p[kFirst].h - outwards};
    p[kSecondOutside] = {line, p[kSecond].h + outwards};
}

// The end of the dimension line beyond which the text lies; null when it lies between the two.
const Point* TextOutsideSpan(const Points& p) {
    const Point middle = Middle(p[kFirstFoot], p[kSecondFoot]);
    if (PointDistance(p[kFirstFoot], middle) + kRounding >= PointDistance(p[kPlace], middle)) return nullptr;
    const bool isFirst = PointDistance(p[kFirstFoot], p[kPlace]) < PointDistance(p[kSecondFoot], p[kPlace]);
    return &p[isFirst ? kFirstFoot : kSecondFoot];
}

bool HasLead(const DimSettings& settings) {
    return settings.leadingCharacter == kDimLeadLeft || settings.leadingCharacter == kDimLeadRight;
}

// The centre of a text that runs along the dimension line, and leaves it and the lead alone.
Point BesideLine(const Figure& figure, const TextBlock& text, bool isAbove) {
    const Points& p = figure.points;
    const Point away = PointAt({}, figure.textAngle + (isAbove ? -90 : 90), 1);
    const double toLine = std::max(Dot(p[kPlace] - p[kAnchor], away), 0.0);
    const double along = figure.textSide == kCentredOnAnchor ? 0
                         : figure.textSide == kEndsAtAnchor  ? -text.width / 2
                                                             : text.width / 2;
    return PointAt(p[kAnchor] + away * (toLine + text.height / 2), figure.textAngle, along);
}

// Whether the text would leave the witness lines and arrowheads alone where it was put.
bool HasRoom(const Points& turned, double textWidth, const Style& style) {
    const double span = std::abs(turned[kSecond].h - turned[kFirst].h),
                 fromMiddle = std::abs(turned[kPlace].h - (turned[kFirst].h + turned[kSecond].h) / 2);
    return span >= RoomForText(textWidth, style) ||
           fromMiddle >= (span + (HasLead(style.settings) ? 0 : textWidth)) / 2;
}

// A text that is too long for the span stands beyond the ends of the witness lines.
void PutBeyondWitnessLines(Points& turned, Point textSize, const Style& style) {
    CentreLinearText(turned);
    const Point line = turned[kPlace];
    const double outwards = turned[kFirst].v < line.v ? 1 : -1;
    turned[kAnchor] = line + Point{outwards * (GapBeyondWitnessLines(style) + textSize.v / 2), 0};
}

void LinearTextBox(Figure& figure, TextBlock text, const Style& style) {
    Points& p = figure.points;
    p[kAnchor] = p[kPlace];
    if (HasLead(style.settings) && TextOutsideSpan(p)) {
        const bool isLeft = style.settings.leadingCharacter == kDimLeadLeft;
        p[kAnchor].h += isLeft ? -style.leadCharacterLength : style.leadCharacterLength;
        figure.textSide = isLeft ? kEndsAtAnchor : kStartsAtAnchor;
    }
    const Point centre = LiesOnLine(style.settings)
                             ? figure.BesideAnchor(text, p[kAnchor])
                             : BesideLine(figure, text, style.settings.textDisplay == kDimTextAbove);
    figure.PlaceText(std::move(text), centre, style);
}

void DrawLinearLines(Figure& figure, const Style& style) {
    const Points& p = figure.points;
    figure.DrawLineAroundText(p[kFirstWitness], p[kFirstWitnessEnd]);
    figure.DrawLineAroundText(p[kSecondWitness], p[kSecondWitnessEnd]);
    if (style.settings.arrowsInside) {
        figure.DrawLineAroundText(p[kFirstFoot], p[kSecondFoot], kBothArrows);
    } else {
        figure.DrawLineAroundText(p[kFirstOutside], p[kFirstFoot], kArrowAtEnd);
        figure.DrawLineAroundText(p[kSecondOutside], p[kSecondFoot], kArrowAtEnd);
    }
    const Point* const nearEnd = TextOutsideSpan(p);
    if (!nearEnd) return;
    const bool comesClose = !style.settings.frameText && HasLead(style.settings);
    figure.DrawLineAroundBox(*nearEnd, p[kPlace], kNoArrows,
                             figure.textFrameBox.Grown(comesClose ? -style.textGap : 0));
    figure.DrawLineAroundText(p[kPlace], p[kAnchor]);
}

} // namespace

int16_t LinearBaseKind(int16_t tool) {
    return tool < kDimVertical ? kDimHorizontal : tool < kDimOblique ? kDimVertical : kDimOblique;
}

double LinearMeasure(Point first, Point second, int16_t tool) {
    if (LinearBaseKind(tool) == kDimHorizontal) return std::abs(first.h - second.h);
    return LinearBaseKind(tool) == kDimVertical ? std::abs(first.v - second.v) : PointDistance(first, second);
}

Figure LayOutLinear(const Points& points, int16_t subtype, const Style& style) {
    const Axes axes = AxesOf(points, LinearBaseKind(subtype));
    Points turned{};
    for (const int given : {kFirst, kSecond, kPlace}) turned[given] = axes.FromPage(points[given]);
    if (style.settings.centerText) CentreLinearText(turned);
    turned[kPlace].v = KeepClear(turned, axes.family, style.witnessGap);

    Figure figure{.points = {points[kFirst], points[kSecond]}};
    figure.textAngle = LinearTextAngle(axes.measureAngle, style.settings.textDisplay);
    TextBlock text = LayOutText(LinearMeasure(points[kFirst], points[kSecond], subtype), subtype, style);
    const Point textSize = text.SizeAlong(axes.measureAngle - figure.textAngle);
    const bool hasRoom = HasRoom(turned, textSize.h, style);
    if (!hasRoom) PutBeyondWitnessLines(turned, textSize, style);
    AddWitnessPoints(turned, style);
    for (int i = kPlace; i < kCount; ++i) figure.points[i] = axes.ToPage(turned[i]);

    if (hasRoom)
        LinearTextBox(figure, std::move(text), style);
    else
        figure.PlaceText(std::move(text), figure.points[kAnchor], style);
    DrawLinearLines(figure, style);
    return figure;
}

} // namespace measure

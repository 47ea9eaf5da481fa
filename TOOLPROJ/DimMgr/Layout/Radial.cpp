#include "TOOLPROJ/DimMgr/Layout/Radial.h"

namespace measure {

using namespace radial;

namespace {

bool IsBeyond(const Points& p, PointName point, PointName other) {
    return PointDistance(p[point], p[kCentre]) > PointDistance(p[other], p[kCentre]);
}

void OutsideEnds(Points& p, double length) {
    p[kNearOutside] = PointAt(p[kNearEdge], AngleOf(p[kNearEdge], p[kCentre]), length);
    p[kFarOutside] = PointAt(p[kFarEdge], AngleOf(p[kFarEdge], p[kCentre]), length);
}

void CentreRadialText(Points& p, int16_t subtype) {
    p[kPlace] = subtype == kDimRadial ? Middle(p[kCentre], p[kNearEdge]) : p[kCentre];
}

// A text that would cover an oval as small as it is itself goes outside.
void LeaveSmallOval(Points& p, int16_t subtype, const TextBlock& text, const Style& style) {
    const double angle = AngleOf(p[kNearEdge], p[kCentre]);
    const double width = text.SizeAlong(angle).h;
    const bool isOnRadius = subtype == kDimRadial && style.settings.centerText;
    const double line = PointDistance(p[kNearEdge], p[isOnRadius ? kCentre : kFarEdge]);
    if (!IsBeyond(p, kPlace, kNearEdge) && line < RoomForText(width, style))
        p[kPlace] = PointAt(p[kNearEdge], angle, style.outsideLineLength + width / 2);
}

// Only text outside the oval has a lead.
TextSide RadialTextAnchor(Points& p, const Style& style) {
    int16_t lead = IsBeyond(p, kNearEdge, kPlace) ? int16_t(kDimLeadNone) : style.settings.leadingCharacter;
    if (lead == kDimLeadAutomatic) lead = p[kPlace].h < p[kCentre].h ? kDimLeadLeft : kDimLeadRight;
    p[kAnchor] = p[kPlace];
    if (lead != kDimLeadLeft && lead != kDimLeadRight) return kCentredOnAnchor;
    p[kAnchor].h += lead == kDimLeadLeft ? -style.leadCharacterLength : style.leadCharacterLength;
    return lead == kDimLeadLeft ? kEndsAtAnchor : kStartsAtAnchor;
}

void DrawRadialLines(Figure& figure, bool isDiameter, bool arrowsInside) {
    const Points& p = figure.points;
    const bool hasLeader = IsBeyond(p, kPlace, arrowsInside ? kNearEdge : kNearOutside);
    if (arrowsInside) {
        figure.DrawLineAroundText(p[isDiameter ? kFarEdge : kCentre], p[kNearEdge],
                                  isDiameter ? kBothArrows : kArrowAtEnd);
        if (hasLeader) figure.DrawLineAroundText(p[kNearEdge], p[kPlace]);
    } else {
        if (isDiameter) figure.DrawLineAroundText(p[kFarOutside], p[kFarEdge], kArrowAtEnd);
        figure.DrawLineAroundText(p[hasLeader ? kPlace : kNearOutside], p[kNearEdge], kArrowAtEnd);
    }
    if (hasLeader) figure.DrawLineAroundText(p[kPlace], p[kAnchor]);
}

} // namespace

Segment OvalEdgePoints(const Oval& oval, double angle) {
    const Point direction = PointAt({}, angle, 1);
    const double divisor = std::hypot(Cross(direction, oval.firstAxis), Cross(direction, oval.secondAxis));
    const double radius = divisor > 0 ? std::abs(Cross(oval.firstAxis, oval.secondAxis)) / divisor : 0;
    return {oval.centre + direction * radius, oval.centre - direction * radius};
}

Point SnapRadialAngle(Point pointer, Point centre) {
    constexpr double kStep = 45;
    return PointAt(centre, std::round(AngleOf(pointer, centre) / kStep) * kStep,
                   PointDistance(pointer, centre));
}

Points RadialPoints(const Oval& oval, Point pointer) {
    const auto [nearEdge, farEdge] = OvalEdgePoints(oval, AngleOf(pointer, oval.centre));
    return {oval.centre, pointer, pointer, nearEdge, farEdge};
}

Figure LayOutRadial(const Points& points, int16_t subtype, const Style& style) {
    Figure figure{.points = points};
    Points& p = figure.points;
    const bool isDiameter = subtype == kDimDiameter;
    OutsideEnds(p, style.outsideLineLength);
    if (style.settings.centerText) CentreRadialText(p, subtype);
    const double radialValue = PointDistance(p[kNearEdge], p[isDiameter ? kFarEdge : kCentre]);
    TextBlock text = LayOutText(radialValue, subtype, style);
    LeaveSmallOval(p, subtype, text, style);
    figure.textSide = RadialTextAnchor(p, style);
    const Point centre = figure.BesideAnchor(text, p[kAnchor]);
    figure.PlaceText(std::move(text), centre, style);
    DrawRadialLines(figure, isDiameter, style.settings.arrowsInside);
    return figure;
}

} // namespace measure

// The tools for angles, radii, diameters and centre marks.
#include "TOOLPROJ/DimMgr/Layout/Angular.h"
#include "TOOLPROJ/DimMgr/Records/Settings.h"
#include "TOOLPROJ/DimMgr/Tools/Picking.h"
#include "TOOLPROJ/DimMgr/Tools/Session.h"

#include <utility>

namespace measure {

namespace {

Outcome PlaceAtOval(const Click& click, double slack, Points (*pointsAt)(const Oval&, Point pointer)) {
    const std::optional<DimensionTarget> target = PickDimensionTarget(click.point, click.tool);
    if (!target) return Refuse();
    DimObjectRecord record = NewRecord(click.tool);
    record.linkedObject = target->object;
    const Oval& oval = target->oval;
    const auto follow = [&](const Hand& hand) {
        return pointsAt(oval, hand.constrain ? SnapRadialAngle(hand.pointer, oval.centre) : hand.pointer);
    };
    Session().object = PlaceDimension(record, slack, follow).object;
    return Outcome::kDone;
}

// Each press of the quadrant key goes on to the next angle at a crossing.
ObjectRef PlaceAngularDimension(const DimObjectRecord& record, Points points) {
    bool wasHeld = host->IsControlKeyDown();
    const auto follow = [&](const Hand& hand) {
        if (!std::exchange(wasHeld, hand.quadrant) && hand.quadrant) NextQuadrantArms(points);
        points[angular::kPlace] = hand.pointer;
        return points;
    };
    return PlaceDimension(record, 1, follow).object;
}

} // namespace

Outcome CreateAngularDimension(const Click& click) {
    using namespace angular;
    DimSessionState& session = Session();
    const std::optional<DimensionTarget> target = PickDimensionTarget(click.point, click.tool);
    if (!target) return Refuse();
    if (!std::exchange(session.waitsForSecond, true)) {
        session.pickedObject = target->object;
        session.pickedLine = target->piece;
        session.firstPoint = click.point;
        session.promptText = kTextClickSecondLine;
        return Outcome::kWaits;
    }
    const Segment lines[] = {session.pickedLine, target->piece};
    const std::optional<Point> vertex = IntersectPickedLines(lines[0], lines[1]);
    if (!vertex) return Refuse();

    Points points{*vertex};
    for (const int line : {0, 1}) {
        points[kLineStart + line] = lines[line].first;
        points[kLineEnd + line] = lines[line].second;
    }
    OrientArms(points, session.firstPoint, click.point);
    DimObjectRecord record = NewRecord(click.tool);
    record.linkedObject = session.pickedObject;
    if (target->object != session.pickedObject) record.linkedObject2 = target->object;
    session.object = PlaceAngularDimension(record, points);
    return Outcome::kDone;
}

Outcome CreateRadialDimension(const Click& click) {
    return PlaceAtOval(click, 0, RadialPoints);
}

Outcome CreateCentreMark(const Click& click) {
    return PlaceAtOval(click, 1, CentreMarkPoints);
}

} // namespace measure

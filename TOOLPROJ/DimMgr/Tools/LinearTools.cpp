// The eleven tools that measure a straight distance.
#include "TOOLPROJ/DimMgr/Layout/Linear.h"
#include "TOOLPROJ/DimMgr/Records/Record.h"
#include "TOOLPROJ/DimMgr/Records/Settings.h"
#include "TOOLPROJ/DimMgr/Tools/Picking.h"
#include "TOOLPROJ/DimMgr/Tools/Session.h"
#include "TOOLPROJ/kits/owners/Owned.h"

namespace measure {

namespace {

bool IsChain(int16_t tool) {
    return tool == kDimHorizontalChain || tool == kDimVerticalChain || tool == kDimObliqueChain;
}

bool IsRun(int16_t tool) {
    return IsChain(tool) || tool == kDimHorizontalDatum || tool == kDimVerticalDatum ||
           tool == kDimObliqueDatum;
}

// The points to measure, once the click has completed them.
std::optional<Segment> TakeLinearClick(const Click& click, DimSessionState& session) {
    if (session.waitsForSecond) return Segment{session.firstPoint, click.snapped};
    if (click.tool == kDimPerpendicular || click.tool == kDimObjectSide) {
        const std::optional<DimensionTarget> target = PickDimensionTarget(click.point, click.tool);
        if (!target) {
            Refuse();
            return {};
        }
        session.pickedObject = target->object;
        if (click.tool == kDimObjectSide) return target->piece;
        session.basePoint = target->piece.first;
        session.referenceAngle = AngleOf(target->piece.second, target->piece.first);
        session.promptText = kTextClickPoint;
    } else {
        session.basePoint = session.firstPoint = click.snapped;
        session.promptText = IsRun(click.tool) ? kTextClickNextPoint : kTextClickSecondPoint;
    }
    session.waitsForSecond = true;
    return {};
}

// Oblique runs keep the direction of their first dimension; a perpendicular begins at its foot.
Segment KeepDirection(Segment points, int16_t tool, const DimSessionState& session) {
    if (!session.referenceAngle) return points;
    const double angle = *session.referenceAngle;
    if (tool == kDimObliqueChain) points.second = FootOn(points.first, angle, points.second);
    if (tool == kDimObliqueDatum) points.first = FootOn(session.basePoint, angle + 90, points.second);
    if (tool == kDimPerpendicular) points.first = FootOn(session.basePoint, angle, points.second);
    return points;
}

// In line with the first dimension of the chain.
Point AlignWithChain(Point pointer, const Segment& points, int16_t tool, Point first) {
    if (tool == kDimHorizontalChain) return {first.v, pointer.h};
    if (tool == kDimVerticalChain) return {pointer.v, first.h};
    return PointAt(first, AngleOf(points.second, points.first), PointDistance(pointer, first));
}

Placed PlaceLinearDimension(const Segment& points, int16_t tool, const DimSessionState& session) {
    DimObjectRecord record = NewRecord(tool);
    record.subtype = LinearBaseKind(tool);
    record.linkedObject = session.pickedObject;
    ToolNumberIn(record) = tool;
    const bool followsChain = IsChain(tool) && session.referenceAngle;
    return PlaceDimension(record, 1, [&](const Hand& hand) {
        const bool isAligned = followsChain && hand.constrain;
        return Points{points.first, points.second,
                      isAligned ? AlignWithChain(hand.pointer, points, tool, session.chainLinePoint)
                                : hand.pointer};
    });
}

Point PlaceOf(ObjectRef dimension) {
    const std::optional<Figure> figure = FigureOf(dimension);
    return figure ? figure->points[linear::kPlace] : Point{};
}

// The group is made anew should the user have deleted it between two clicks.
bool AddToRun(ObjectRef dimension, DimSessionState& session) {
    const HostServices& services = *hostGlobals->hostServices;
    if (!services.pages->GetObjectLayer(session.object)) {
        OwnedObject group(host->NewGroupObject());
        if (!group || host->InsertObject(group.Get()) != 0) return false;
        session.object = group.Release();
    }
    if (services.groups->InsertGroupMember(session.object, dimension, -1) != kNoError) return false;
    host->RecalculateObject(session.object, true);
    return true;
}

} // namespace

Outcome CreateLinearDimension(const Click& click) {
    DimSessionState& session = Session();
    const std::optional<Segment> clicked = TakeLinearClick(click, session);
    if (!clicked) return Outcome::kWaits;
    const Segment points = KeepDirection(*clicked, click.tool, session);
    if (LinearMeasure(points.first, points.second, click.tool) < kShortest) return Refuse(Outcome::kDone);

    const Placed placed = PlaceLinearDimension(points, click.tool, session);
    if (!IsRun(click.tool)) {
        session.object = placed.object;
        return Outcome::kDone;
    }
    if (placed.object == kNoObject || !AddToRun(placed.object, session)) {
        host->DisposeObject(placed.object);
        return Outcome::kDone;
    }
    if (!session.referenceAngle) {
        session.referenceAngle = AngleOf(points.second, points.first);
        session.chainLinePoint = PlaceOf(placed.object);
    }
    if (IsChain(click.tool)) session.firstPoint = points.second;
    return placed.wasDoubleClick ? Outcome::kDone : Outcome::kWaits;
}

} // namespace measure

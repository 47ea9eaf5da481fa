#include "TOOLPROJ/connectors/Tool/Targets.h"

#include "TOOLPROJ/connectors/Records/Record.h"
#include "TOOLPROJ/connectors/Records/SeenPart.h"

#include <algorithm>

namespace connectors {

namespace {

constexpr int32_t kReach = 8; // pixels around an object

// In which third of the way a coordinate lies: 0, 1 or 2.
int ThirdOf(Fixed value, Fixed from, Fixed to) {
    constexpr Fixed kOneThird = 21845, kTwoThirds = 43691;
    const Fixed fraction = host->DivideFixed(Difference(value, from), Difference(to, from));
    return fraction < kOneThird ? 0 : fraction > kTwoThirds ? 2 : 1;
}

// The nearest anchor, when the point lies on what a clip has left.
std::optional<ConnectorAnchor> AnchorOfClipped(const LinkedObject& object, ZVFixedPoint onPage,
                                               ZVFixedPoint reach) {
    const Anchors anchors = AnchorsOf(object);
    FixedRect area = BoundsOf(anchors);
    host->InsetFixedRect(&area, -reach.h, -reach.v);
    if (!host->PointInFixedRect(&onPage, &area)) return {};
    const auto distance = [&](ZVFixedPoint anchor) { return FixedPointDistance(anchor, onPage); };
    return ConnectorAnchor(std::ranges::min_element(anchors, {}, distance) - anchors.begin());
}

ObjectRef TestObject(ObjectRef object, ObjectRef line, ZVFixedPoint onPage, ConnectorAnchor& anchor) {
    if (object == line || !host->IsObjectShown(object)) return {};
    const ZVFixedPoint point = InverseTransformPointByObject(object, onPage);
    const FixedRect box = GetConnectorBox(object);
    const Fixed reachH = host->PixelsToDocumentWidth(kReach), reachV = host->PixelsToDocumentHeight(kReach);
    FixedRect area = BoundsOfEnds(TopLeft(box), BottomRight(box));
    host->InsetFixedRect(&area, -reachH, -reachV);
    if (!host->PointInFixedRect(&point, &area)) return {};

    const LinkedObject linked = DescribeObject(object);
    const auto nearest =
        linked.seen ? AnchorOfClipped(linked, onPage, {reachV, reachH}) : std::optional<ConnectorAnchor>();
    if (linked.seen && !nearest) return {};
    if (host->GetObjectKind(object) == kObjKindGroup) {
        for (int32_t i = host->CountMembers(object) - 1; i >= 0; --i)
            if (const ObjectRef hit = TestObject(host->GetMember(object, i), line, onPage, anchor))
                return hit;
        return {};
    }
    if (nearest) {
        anchor = *nearest;
        return object;
    }
    int row = ThirdOf(point.v, box.top, box.bottom), column = ThirdOf(point.h, box.left, box.right);
    const bool isLine = IsConnector(object);
    if (isLine && Gap(box.left, box.right) <= reachH)
        column = row;
    else if (isLine && Gap(box.top, box.bottom) <= reachV)
        row = column;
    anchor = ConnectorAnchor(3 * row + column);
    return !isLine || anchor == kAnchorStart || anchor == kAnchorEnd ? object : ObjectRef();
}

} // namespace

ObjectRef FindAttachTarget(ObjectRef line, ZVFixedPoint point, ConnectorAnchor& anchor) {
    const PageSuite& pages = *hostGlobals->hostServices->pages;
    const LayerRef layer = pages.GetCurrentLayer();
    ObjectRef found;
    ConnectorAnchor foundAnchor = anchor;
    for (int32_t n = pages.CountLayerObjects(layer); n >= 1 && (!found || IsConnector(found)); --n)
        if (const ObjectRef hit = TestObject(pages.GetNthLayerObject(layer, n), line, point, anchor)) {
            found = hit;
            foundAnchor = anchor;
        }
    if (found) anchor = foundAnchor;
    return found;
}

} // namespace connectors

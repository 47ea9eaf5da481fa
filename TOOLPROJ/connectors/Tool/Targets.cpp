#include "TOOLPROJ/connectors/Tool/Targets.h"

#include "TOOLPROJ/connectors/Records/Record.h"
#include "TOOLPROJ/connectors/Records/SeenPart.h"
#include "TOOLPROJ/kits/drafting/Tools.h"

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

struct Target {
    ObjectRef object;
    ConnectorAnchor anchor;
    double distance; // from the pointer to the anchor, in points
};

bool IsText(ObjectRef object) {
    return host->GetObjectKind(object) == kObjKindText;
}

// Whether an end that reaches both is meant for the shape, of which `anchor` is `isNear` enough. On a wide
// ground texts keep their ends.
bool IsLabelOf(ObjectRef text, ObjectRef shape, ConnectorAnchor anchor, bool isNear) {
    constexpr double kHighestBox = 12, kWidestBox = 30; // in lines of its label
    const FixedRect label = PlacedBoundsOf(text), around = PlacedBoundsOf(shape);
    if (!IsWithin(label, around)) return isNear;
    const ZVFixedPoint room = SizeOf(around), size = SizeOf(label);
    const double line = std::min<double>(size.v, 2.0 * size.h); // the text may be turned
    const bool isBox = room.v <= kHighestBox * line && room.h <= kWidestBox * line;
    return isBox || (isNear && anchor != kAnchorCentre);
}

// Goes from the uppermost object down, until one takes the end.
class Search {
public:
    Search(ObjectRef itsLine, ZVFixedPoint pointer) : line(itsLine), onPage(pointer) {}

    std::optional<Target> found;

    bool Test(ObjectRef object) {
        if (object == line || !host->IsObjectShown(object)) return false;
        const ZVFixedPoint point = InverseTransformPointByObject(object, onPage);
        const FixedRect box = GetConnectorBox(object);
        FixedRect area = BoundsOfEnds(TopLeft(box), BottomRight(box));
        host->InsetFixedRect(&area, -reach.h, -reach.v);
        if (!host->PointInFixedRect(&point, &area)) return false;

        const LinkedObject linked = DescribeObject(object);
        const auto nearest =
            linked.seen ? AnchorOfClipped(linked, onPage, reach) : std::optional<ConnectorAnchor>();
        if (linked.seen && !nearest) return false;
        if (host->GetObjectKind(object) == kObjKindGroup) {
            for (int32_t i = host->CountMembers(object) - 1; i >= 0; --i)
                if (Test(host->GetMember(object, i))) return true;
            return false;
        }
        if (nearest) return Take(object, linked, *nearest);
        int row = ThirdOf(point.v, box.top, box.bottom), column = ThirdOf(point.h, box.left, box.right);
        const bool isLine = IsConnector(object);
        if (isLine && Gap(box.left, box.right) <= reach.h)
            column = row;
        else if (isLine && Gap(box.top, box.bottom) <= reach.v)
            row = column;
        const auto anchor = ConnectorAnchor(3 * row + column);
        return (!isLine || anchor == kAnchorStart || anchor == kAnchorEnd) && Take(object, linked, anchor);
    }

private:
    const ObjectRef line;
    const ZVFixedPoint onPage,
        reach{host->PixelsToDocumentHeight(kReach), host->PixelsToDocumentWidth(kReach)};

    // Smart lines give way to what lies below them, and so do texts to a shape that they label, or whose
    // anchor is about as near. Answers whether the search is over.
    bool Take(ObjectRef object, const LinkedObject& linked, ConnectorAnchor anchor) {
        const ZVFixedPoint place = linked.GetAnchorPoint(linked.box, anchor);
        const Target target{object, anchor, InPoints(FixedPointDistance(place, onPage))};
        const bool isShape = !IsConnector(object) && !IsText(object);
        if (!found || !IsText(found->object) ||
            (isShape && IsLabelOf(found->object, object, anchor,
                                  target.distance <= found->distance + InPoints(reach.h))))
            found = target;
        return isShape;
    }
};

} // namespace

ObjectRef FindAttachTarget(ObjectRef line, ZVFixedPoint point, ConnectorAnchor& anchor) {
    const PageSuite& pages = *hostGlobals->hostServices->pages;
    const LayerRef layer = pages.GetCurrentLayer();
    Search search(line, point);
    for (int32_t n = pages.CountLayerObjects(layer); n >= 1; --n)
        if (search.Test(pages.GetNthLayerObject(layer, n))) break;
    if (!search.found) return {};
    anchor = search.found->anchor;
    return search.found->object;
}

} // namespace connectors

// Where the objects of a web go.
#pragma once

#include "TOOLPROJ/connectors/Solver/LinkedObject.h"

#include <vector>

namespace connectors {

// How settled a point is: 0 not placed, kSettled by the change itself, else the visits of the link that set
// it.
using Mark = int16_t;
constexpr Mark kSettled = 10;

struct ChainItem {
    ObjectRef object;
    FixedRect rect; // as LinkedObject::box
    Mark startMark = 0, endMark = 0;

    // The end of a smart line that an anchor names.
    ZVFixedPoint End(ConnectorAnchor anchor) const {
        return anchor == kAnchorStart ? TopLeft(rect) : BottomRight(rect);
    }
    void SetEnd(ConnectorAnchor anchor, ZVFixedPoint point) {
        rect = anchor == kAnchorStart ? RectOf(point, BottomRight(rect)) : RectOf(TopLeft(rect), point);
    }
    Mark& MarkOf(ConnectorAnchor anchor) { return anchor == kAnchorStart ? startMark : endMark; }
};

constexpr ConnectorAnchor OtherEnd(ConnectorAnchor anchor) {
    return anchor == kAnchorStart ? kAnchorEnd : kAnchorStart;
}

struct ChainSolution {
    std::vector<ChainItem> items; // by reference

    // Null when it isn't there. The address holds until the next insertion.
    ChainItem* FindChainItem(ObjectRef object) {
        const auto found = PlaceOf(object);
        return found != items.end() && found->object == object ? &*found : nullptr;
    }
    ChainItem& InsertChainItem(const ChainItem& item) { return *items.insert(PlaceOf(item.object), item); }

private:
    std::vector<ChainItem>::iterator PlaceOf(ObjectRef object) {
        return std::ranges::lower_bound(items, object.value, {},
                                        [](const ChainItem& item) { return item.object.value; });
    }
};

} // namespace connectors

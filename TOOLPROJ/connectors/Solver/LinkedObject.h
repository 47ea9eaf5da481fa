// An object as links see it: its box, and where its anchors lie on the page when it has another one.
#pragma once

#include "Core/API/Connectors.h"
#include "TOOLPROJ/connectors/Solver/Constructions.h"

#include <array>
#include <optional>
#include <unordered_map>

namespace connectors {

using Anchors = std::array<ZVFixedPoint, kAnchorEnd + 1>;
using SeenPart = std::array<DoublePoint, kAnchorEnd + 1>; // anchors as fractions of the whole object's box

struct LinkedObject {
    // The frame before the matrix; for a smart line its start and its end.
    FixedRect box;
    std::optional<ConnectorRecord> record{}; // of a smart line
    std::optional<Matrix> matrix{};
    bool isOval = false;
    ZVFixedPoint cornerRadii{};
    std::optional<SeenPart> seen{}; // when a clip hides the rest
    bool isFrozen = false;          // no solution may move it

    ZVFixedPoint GetAnchorPoint(const FixedRect& rect, ConnectorAnchor anchor) const;

    // The box moved so that an anchor lies at a point of the page.
    FixedRect RectAtAnchor(ConnectorAnchor anchor, ZVFixedPoint point) const;

    // Between its own coordinates and the page's.
    ZVFixedPoint ToPage(ZVFixedPoint point) const;
    ZVFixedPoint FromPage(ZVFixedPoint point) const;
};

// All that links reach from some objects, by reference.
class LinkWeb {
public:
    std::unordered_map<int32_t, LinkedObject> objects;

    bool Has(ObjectRef object) const { return objects.contains(object.value); }
    LinkedObject& operator[](ObjectRef object) { return objects.at(object.value); }
    const LinkedObject& operator[](ObjectRef object) const { return objects.at(object.value); }
};

constexpr bool IsRigid(ConnectorLinkType type) {
    return type == kLinkLocked || type == kLinkInvisible;
}
constexpr bool FollowsFreely(ConnectorLinkType type) {
    return type == kLinkBasic || type == kLinkKinked;
}

// Whether a line between the two corners of `points` is what its record's type demands.
bool ConstraintHolds(const ConnectorRecord& record, const FixedRect& points);

} // namespace connectors

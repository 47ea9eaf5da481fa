#include "TOOLPROJ/connectors/Records/SeenPart.h"

#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/connectors/Records/Record.h"

#include <algorithm>

namespace connectors {

FixedRect BoundsOf(const Anchors& anchors) {
    FixedRect bounds = RectOf(anchors[0], anchors[0]);
    for (const ZVFixedPoint& anchor : anchors) host->ExtendRectToPoint(&anchor, &bounds);
    return bounds;
}

Anchors AnchorsOf(const LinkedObject& object) {
    Anchors anchors;
    for (ConnectorAnchor i = kAnchorStart; i <= kAnchorEnd; ++i)
        anchors[i] = object.GetAnchorPoint(object.box, i);
    return anchors;
}

namespace {

// On the page. The clip of an object lies in its coordinates.
Anchors AnchorsOfClip(ObjectRef clip, ObjectRef clipped) {
    Anchors anchors = AnchorsOf(DescribeShape(clip));
    if (Matrix matrix; host->GetObjectMatrix(clipped, &matrix))
        for (ZVFixedPoint& anchor : anchors) host->TransformPoint(&anchor, &matrix);
    return anchors;
}

} // namespace

std::optional<SeenPart> SeenPartOf(ObjectRef object, const LinkedObject& shape) {
    std::optional<Anchors> seen;
    // The box of a line runs from its start to its end, and so do its anchors.
    FixedRect box = BoundsOf(AnchorsOf({.box = shape.box}));
    for (ObjectRef each = object; each != kNoObject; each = host->GetEnclosingGroup(each)) {
        const ObjectRef clip = host->GetClipPathObject(each);
        if (clip == kNoObject) continue;
        Anchors anchors = AnchorsOfClip(clip, each);
        for (ZVFixedPoint& anchor : anchors) anchor = shape.FromPage(anchor);
        const FixedRect hole = BoundsOf(anchors);
        const FixedRect common{std::max(box.top, hole.top), std::max(box.left, hole.left),
                               std::min(box.bottom, hole.bottom), std::min(box.right, hole.right)};
        if (common == box || common.top > common.bottom || common.left > common.right) continue;
        box = common;
        seen = common == hole ? anchors : AnchorsOf({.box = common});
    }
    if (!seen) return {};
    SeenPart part;
    const auto fraction = [](Fixed at, Fixed low, Fixed high) {
        return high == low ? 0 : (double(at) - low) / (double(high) - low);
    };
    const auto third = [](size_t place, bool isReversed) { return isReversed ? 2 - place : place; };
    const auto& [top, left, bottom, right] = shape.box;
    for (size_t i = 0; i < part.size(); ++i) {
        const ZVFixedPoint anchor = (*seen)[third(i / 3, top > bottom) * 3 + third(i % 3, left > right)];
        part[i] = {fraction(anchor.v, top, bottom), fraction(anchor.h, left, right)};
    }
    return part;
}

} // namespace connectors

#include "TOOLPROJ/connectors/Solver/Joints.h"

#include <utility>

namespace connectors {

namespace {

// A smart line that takes part in a joint.
struct JointSide {
    ChainItem* item;
    ConnectorAnchor anchor; // its end at the link
    ObjectRef other;        // what that is attached to, and where
    ConnectorAnchor otherAnchor;
    ZVFixedPoint farEnd, jointEnd;
    ZVFixedPoint offset; // from its end to the gap, for a line further back along the chain
};

ConnectorLinkEntry Reversed(ConnectorLinkEntry link) {
    std::swap(link.objectA, link.objectB);
    std::swap(link.anchorA, link.anchorB);
    return link;
}

class GapCloser {
public:
    GapCloser(const LinkWeb& web, ChainSolution& solution) : web(web), solution(solution) {}

    ZVFixedPoint AnchorOfItemOrObject(ObjectRef object, ConnectorAnchor anchor) {
        const ChainItem* item = solution.FindChainItem(object);
        return web[object].GetAnchorPoint(item ? item->rect : web[object].box, anchor);
    }

    bool Close(const ConnectorLinkEntry& link, std::span<const ConnectorLinkEntry> before) {
        std::optional<JointSide> a = ConnectorEndPoints(link), b = ConnectorEndPoints(Reversed(link));
        if (a && b) return Join(a, b) || BasicEndFollows(a) || BasicEndFollows(b);
        if (BasicEndFollows(a) || BasicEndFollows(b)) return true;
        const auto [x, y] = FindFlexibleEnds(link, before);
        if (b) return Join(x, b) || Join(b, y);
        if (!a) return Join(x, y);
        if (Join(a, y)) return true;
        std::swap(a->farEnd, a->jointEnd);
        return Join(x, a);
    }

private:
    using Side = std::optional<JointSide>;

    const ConnectorRecord& RecordOf(const JointSide& side) const { return *web[side.item->object].record; }

    // Of the link's first object, when that is a smart line.
    Side ConnectorEndPoints(const ConnectorLinkEntry& link) {
        ChainItem* const item = solution.FindChainItem(link.objectA);
        if (!item || !web[link.objectA].record) return {};
        return JointSide{item,
                         link.anchorA,
                         link.objectB,
                         link.anchorB,
                         item->End(OtherEnd(link.anchorA)),
                         item->End(link.anchorA),
                         {}};
    }

    bool BasicEndFollows(const Side& side) {
        if (!side || !FollowsFreely(RecordOf(*side).linkType)) return false;
        side->item->SetEnd(side->anchor, AnchorOfItemOrObject(side->other, side->otherAnchor));
        ++side->item->MarkOf(side->anchor);
        return true;
    }

    // The nearest line behind an object that is linked flexibly.
    Side FindFlexibleEnd(ObjectRef object, ConnectorAnchor anchor,
                         std::span<const ConnectorLinkEntry> before) {
        const ZVFixedPoint point = AnchorOfItemOrObject(object, anchor);
        for (auto each = before.rbegin(); each != before.rend(); ++each) {
            const ConnectorLinkEntry link = each->objectB == object ? *each : Reversed(*each);
            if (link.objectB != object) continue;
            if (Side side = link.flexible ? ConnectorEndPoints(link) : Side()) {
                side->offset = point - side->jointEnd;
                return side;
            }
            object = link.objectA;
        }
        return {};
    }

    std::pair<Side, Side> FindFlexibleEnds(const ConnectorLinkEntry& link,
                                           std::span<const ConnectorLinkEntry> before) {
        return {FindFlexibleEnd(link.objectA, link.anchorA, before),
                FindFlexibleEnd(link.objectB, link.anchorB, before)};
    }

    Joint SolveJoint(const JointSide& a, const JointSide& b) const {
        const ConnectorRecord &first = RecordOf(a), &second = RecordOf(b);
        const auto isBound = [](const ConnectorRecord& record) {
            return record.linkType == kLinkFixedLength || record.linkType == kLinkFixedAngle;
        };
        if (!isBound(first)) return isBound(second) ? SolveJoint(b, a) : Joint{};
        const ZVFixedPoint farA = a.farEnd + a.offset, farB = b.farEnd + b.offset;
        const ZVFixedPoint end = a.jointEnd + a.offset;
        if (FollowsFreely(second.linkType)) return {1, {MoveConnectorEnd(first, a.anchor, farA, end)}};
        if (!isBound(second)) return {};
        if (first.linkType == kLinkFixedLength)
            return second.linkType == kLinkFixedLength
                       ? TwoLengthJoint(farA, first.fixedLength, farB, second.fixedLength)
                       : LengthAngleJoint(farA, first.fixedLength, farB, second.fixedAngle);
        return second.linkType == kLinkFixedLength
                   ? SolveJoint(b, a)
                   : TwoAngleJoint(farA, first.fixedAngle, farB, second.fixedAngle, end);
    }

    // The less settled end moves; when neither is, the whole line does.
    static ConnectorAnchor ReferenceEnd(const JointSide& side) {
        const ChainItem& item = *side.item;
        return item.startMark == item.endMark  ? side.anchor
               : item.startMark < item.endMark ? kAnchorStart
                                               : kAnchorEnd;
    }
    static ZVFixedPoint Reference(const JointSide& side) { return side.item->End(ReferenceEnd(side)); }

    static void MoveTo(const JointSide& side, ZVFixedPoint joint) {
        ChainItem& item = *side.item;
        if (item.startMark == item.endMark)
            item.rect = Shifted(item.rect, joint - side.offset - Reference(side));
        else
            item.SetEnd(ReferenceEnd(side), joint - side.offset);
    }

    void UpdateSharedObject(const JointSide& a, const JointSide& b) {
        ChainItem* const shared = a.other == b.other ? solution.FindChainItem(a.other) : nullptr;
        if (!shared) return;
        const FixedRect byA = web[a.other].RectAtAnchor(a.otherAnchor, Reference(a));
        const FixedRect byB = web[b.other].RectAtAnchor(b.otherAnchor, Reference(b));
        if (Coincide(TopLeft(byA), TopLeft(byB))) shared->rect = byA;
    }

    void ApplyJoint(const JointSide& a, const JointSide& b, const Joint& joint) {
        const auto cost = [&](ZVFixedPoint point) {
            return int64_t(FixedPointDistance(point - a.offset, Reference(a))) +
                   FixedPointDistance(point - b.offset, Reference(b));
        };
        const bool takesSecond = joint.count == 2 && cost(joint.points[1]) < cost(joint.points[0]);
        for (const JointSide* side : {&a, &b}) MoveTo(*side, joint.points[takesSecond]);
        UpdateSharedObject(a, b);
        for (ChainItem* item : {a.item, b.item}) {
            ++item->startMark;
            ++item->endMark;
        }
    }

    bool Join(const Side& a, const Side& b) {
        const Joint joint = a && b ? SolveJoint(*a, *b) : Joint{};
        if (joint.count != 1 && joint.count != 2) return false;
        ApplyJoint(*a, *b, joint);
        return true;
    }

    const LinkWeb& web;
    ChainSolution& solution;
};

} // namespace

ZVFixedPoint MoveConnectorEnd(const ConnectorRecord& record, ConnectorAnchor which, ZVFixedPoint far,
                              ZVFixedPoint end) {
    if (record.linkType == kLinkFixedLength) return FixedLengthPoint(end, far, record.fixedLength);
    if (record.linkType == kLinkFixedAngle) return FixedAnglePoint(far, record.fixedAngle, end);
    if (!IsRigid(record.linkType)) return end;
    const ZVFixedPoint way = record.endPoint - record.startPoint;
    return which == kAnchorStart ? far - way : far + way;
}

bool LinkHolds(const LinkWeb& web, ChainSolution& solution, const ConnectorLinkEntry& link) {
    for (const ObjectRef object : {link.objectA, link.objectB})
        if (const auto& record = web[object].record)
            if (!ConstraintHolds(*record, solution.FindChainItem(object)->rect)) return false;
    GapCloser closer(web, solution);
    return Coincide(closer.AnchorOfItemOrObject(link.objectA, link.anchorA),
                    closer.AnchorOfItemOrObject(link.objectB, link.anchorB));
}

bool CloseLinkGap(const LinkWeb& web, ChainSolution& solution, std::span<const ConnectorLinkEntry> links) {
    return GapCloser(web, solution).Close(links.back(), links.first(links.size() - 1));
}

} // namespace connectors

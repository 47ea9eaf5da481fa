#include "TOOLPROJ/connectors/Solver/Sweep.h"

#include "TOOLPROJ/connectors/Solver/Joints.h"

namespace connectors {

namespace {

class Sweep {
public:
    Sweep(const LinkChangeRecord& change, const ChainSolution* previous)
        : change(change), web(change.web), links(change.links), previous(previous), marks(links.size()) {
        solution.items.reserve(web.objects.size());
    }

    ChainSolution Run() {
        for (const ChainItem& item : change.changed)
            solution.InsertChainItem({item.object, item.rect, kSettled, kSettled});
        const size_t later = links.empty() ? 0 : EndOfGroup(0);
        for (size_t i = 0; i < later; ++i)
            if (!links[i].flexible) PlaceRigidLink(links[i], kSettled);
        for (size_t i = 0; i < later; ++i)
            if (links[i].flexible) FollowChangedObject(links[i]);

        // A stage that a conflict has broken off begins anew there, and counts twice.
        size_t passed = 0;
        for (size_t next = later; next < links.size() && passed < links.size() - later;) {
            const size_t end = EndOfGroup(next);
            passed += RunRigidPass(next, end) - next;
            next = RunFlexiblePass(next, end);
        }
        Finish();
        return std::move(solution);
    }

private:
    enum class Outcome { kSolved, kPreviousReused, kShapeKept };

    size_t EndOfGroup(size_t first) const {
        size_t end = first;
        while (end < links.size() && links[end].generation == links[first].generation) ++end;
        return end;
    }

    ChainItem& ItemOf(ObjectRef object) {
        ChainItem* const found = solution.FindChainItem(object);
        return found ? *found : solution.InsertChainItem({object, web[object].box});
    }

    ZVFixedPoint AnchorOf(ObjectRef object, ConnectorAnchor anchor) {
        return web[object].GetAnchorPoint(ItemOf(object).rect, anchor);
    }

    // False when the second object has been placed elsewhere.
    bool PlaceRigidLink(const ConnectorLinkEntry& link, Mark mark) {
        const LinkedObject &a = web[link.objectA], &b = web[link.objectB];
        ZVFixedPoint target = AnchorOf(link.objectA, link.anchorA);
        if (change.keepsOffsets)
            target = target + (b.GetAnchorPoint(b.box, link.anchorB) - a.GetAnchorPoint(a.box, link.anchorA));
        const FixedRect rect = b.RectAtAnchor(link.anchorB, target);
        if (const ChainItem* placed = solution.FindChainItem(link.objectB))
            return Coincide(TopLeft(placed->rect), TopLeft(rect)) &&
                   Coincide(BottomRight(placed->rect), BottomRight(rect));
        solution.InsertChainItem({link.objectB, rect, mark, mark});
        return true;
    }

    // A line that can stretch takes the point with its end; all else is moved there as a whole.
    void Attach(ObjectRef object, ConnectorAnchor anchor, ZVFixedPoint point, Mark mark) {
        const LinkedObject& linked = web[object];
        ChainItem& item = ItemOf(object);
        if (linked.record && !IsRigid(linked.record->linkType)) {
            item.SetEnd(anchor, point);
            item.MarkOf(anchor) = mark;
        } else {
            item = {object, linked.RectAtAnchor(anchor, point), mark, mark};
        }
    }

    void FollowChangedObject(const ConnectorLinkEntry& link) {
        if (ItemOf(link.objectB).MarkOf(link.anchorB) == kSettled) return;
        Attach(link.objectB, link.anchorB, AnchorOf(link.objectA, link.anchorA), kSettled);
    }

    // These two answer where they have ended.
    size_t RunRigidPass(size_t first, size_t end) {
        for (size_t i = first; i < end; ++i) {
            if (links[i].flexible || marks[i] == kSettled) continue;
            if (!PlaceRigidLink(links[i], ++marks[i]) && BreaksOff()) return i + 1;
        }
        return end;
    }

    size_t RunFlexiblePass(size_t first, size_t end) {
        for (size_t i = first; i < end; ++i) {
            if (!links[i].flexible || marks[i] == kSettled) continue;
            if (!VisitFlexibleLink(i) && BreaksOff()) return i;
        }
        return end;
    }

    bool VisitFlexibleLink(size_t index) {
        const ConnectorLinkEntry& link = links[index];
        const Mark mark = ++marks[index];
        ItemOf(link.objectB);
        ChainItem &a = ItemOf(link.objectA), &b = ItemOf(link.objectB);
        const auto& line = web[link.objectA].record;
        const Mark nearA = a.MarkOf(link.anchorA), farA = a.MarkOf(OtherEnd(link.anchorA));
        const Mark nearB = b.MarkOf(link.anchorB), farB = b.MarkOf(OtherEnd(link.anchorB));

        if (farB == 0 && (farA > 0 || (nearA > 0 && nearB == 0))) {
            if (line && nearA <= farA) {
                const ZVFixedPoint far = a.End(OtherEnd(link.anchorA));
                a.SetEnd(link.anchorA, MoveConnectorEnd(*line, link.anchorA, far, a.End(link.anchorA)));
                a.MarkOf(link.anchorA) = mark;
            }
            Attach(link.objectB, link.anchorB, AnchorOf(link.objectA, link.anchorA), mark);
            return true;
        }
        if (nearA == kSettled && nearB == kSettled) return true;
        if (!LinkHolds(web, solution, link)) return CloseLinkGap(web, solution, links.first(index + 1));
        b.MarkOf(link.anchorB) = mark;
        if (!web[link.objectB].record) b.startMark = b.endMark = mark;
        return true;
    }

    void RestorePreviousSolution() {
        solution.items = previous->items;
        for (ChainItem& item : solution.items) item.rect = item.rect + change.delta;
    }

    // Notes a conflict, and answers whether the pass ends with it.
    bool BreaksOff() {
        outcome = previous ? Outcome::kPreviousReused : Outcome::kShapeKept;
        if (previous) RestorePreviousSolution();
        return previous;
    }

    void Finish() {
        for (ChainItem& item : solution.items) {
            const LinkedObject& linked = web[item.object];
            if (outcome == Outcome::kShapeKept) item.rect = linked.box + change.delta;
            if (outcome != Outcome::kSolved || !linked.record || (item.startMark && item.endMark)) continue;
            const ConnectorAnchor free = item.startMark ? kAnchorEnd : kAnchorStart;
            item.SetEnd(free,
                        MoveConnectorEnd(*linked.record, free, item.End(OtherEnd(free)), item.End(free)));
        }
    }

    const LinkChangeRecord& change;
    const LinkWeb& web;
    const std::span<const ConnectorLinkEntry> links;
    const ChainSolution* const previous;
    std::vector<Mark> marks; // the visits of each link
    ChainSolution solution;
    Outcome outcome = Outcome::kSolved;
};

// Where an end belongs: ends on the ends of other lines all go to where the last of them is.
ZVFixedPoint PlaceOfEnd(const LinkWeb& web, ChainSolution& solution, const ChainItem* item,
                        ConnectorAnchor anchor) {
    // The count ends the way through lines that are joined in a circle.
    for (size_t steps = 0; web[item->object].record && steps < solution.items.size(); ++steps) {
        const ConnectorRecord& record = *web[item->object].record;
        const bool isStart = anchor == kAnchorStart;
        const ChainItem* const next = solution.FindChainItem(isStart ? record.startObject : record.endObject);
        if (!next) break;
        item = next;
        anchor = isStart ? record.startAnchor : record.endAnchor;
    }
    return web[item->object].GetAnchorPoint(item->rect, anchor);
}

} // namespace

ChainSolution SolveLinkChain(const LinkChangeRecord& change, const ChainSolution* previous) {
    return Sweep(change, previous).Run();
}

void PinEnds(const LinkWeb& web, ChainSolution& solution) {
    for (ChainItem& item : solution.items) {
        if (!web[item.object].record) continue;
        for (const ConnectorAnchor end : {kAnchorStart, kAnchorEnd})
            if (const ZVFixedPoint place = PlaceOfEnd(web, solution, &item, end);
                !Coincide(place, item.End(end)))
                item.SetEnd(end, place);
    }
}

} // namespace connectors

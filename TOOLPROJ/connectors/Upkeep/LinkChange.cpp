#include "TOOLPROJ/connectors/Upkeep/LinkChange.h"

#include "TOOLPROJ/connectors/Records/LinkStore.h"
#include "TOOLPROJ/connectors/Records/Record.h"
#include "TOOLPROJ/connectors/Records/Undo.h"
#include "TOOLPROJ/kits/drafting/Tools.h"
#include "TOOLPROJ/kits/owners/Owned.h"
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/kits/owners/Undo.h"

#include <memory>

namespace connectors {

namespace {

// Those that have begun; a module that hears of one may move something itself.
std::vector<std::unique_ptr<LinkChange>> changesInProgress;

// Where a rectangle goes when the one around it becomes another.
FixedRect Carried(FixedRect rect, const FixedRect& from, const FixedRect& to) {
    if (SizeOf(from) == SizeOf(to)) return Shifted(rect, TopLeft(to) - TopLeft(from));
    ZVFixedPoint corners[] = {TopLeft(rect), BottomRight(rect)};
    host->MapPointsToRect(corners, 2, &from, &to);
    return RectOf(corners[0], corners[1]);
}

FixedRect InverseTransformRectByObject(const LinkedObject& object, const FixedRect& rect) {
    return RectOf(object.FromPage(TopLeft(rect)), object.FromPage(BottomRight(rect)));
}

// Exact for a move; after a resize the ends are settled once more.
FixedRect PlacedToLocalRect(const LinkedObject& object, const FixedRect& box, const FixedRect& placed,
                            const FixedRect& rect) {
    return box + (InverseTransformRectByObject(object, rect) - InverseTransformRectByObject(object, placed));
}

ZVFixedPoint WayOnPage(const LinkedObject& object, const FixedRect& from, const FixedRect& to) {
    return object.ToPage(TopLeft(to)) - object.ToPage(TopLeft(from));
}

void KeepForUndo(ObjectRef object) {
    if (IsConnector(object)) return RecordConnectorUndo(object);
    const OwnedObjectList list(host->NewObjectList());
    if (list && host->AddToObjectList(list.Get(), object) == kNoError)
        host->ApplyObjectOperation(kOperationMove, list.Get());
}

// A labelled box keeps its label: what follows a line takes along the groups around it in which nothing else
// is linked.
ObjectRef WholeOf(ObjectRef object) {
    ObjectRef whole = object;
    for (ObjectRef group = host->GetEnclosingGroup(object); group != kNoObject;
         group = host->GetEnclosingGroup(group)) {
        if (std::ranges::count_if(ObjectsWithin(group), HasLinks) > 1) break;
        whole = group;
    }
    return whole;
}

bool IsLinkedByOthers(ObjectRef object) {
    return host->CountObjectLinks(object) > (HasLinks(object) ? 1 : 0);
}

} // namespace

LinkChange::LinkChange(ObjectRef object, const FixedRect& bounds)
    : startRect(bounds), currentRect(bounds), proposedRect(bounds) {
    std::vector<ObjectRef> linked;
    for (const ObjectRef each : ObjectsWithin(object)) {
        if (!HasLinks(each) || !isChanged.insert(each.value).second) continue;
        linked.push_back(each);
        changed.push_back({each, GetConnectorBox(each), PlacedBoundsOf(each)});
    }
    links = CollectLinks(linked);
    ReadWeb();
    linkedObjectsEditable = AreLinkedObjectsEditable();
}

void LinkChange::ReadWeb() {
    const auto read = [&](ObjectRef object) {
        if (web.Has(object)) return;
        hasFrozenObjects |= (web.objects[object.value] = DescribeObject(object)).isFrozen;
    };
    for (const Changed& each : changed) read(each.object);
    for (const ConnectorLinkEntry& link : links) read(link.objectB);
}

bool LinkChange::AreLinkedObjectsEditable() const {
    return std::ranges::none_of(changed, [&](const Changed& each) {
        const auto& record = web[each.object].record;
        const auto isLocked = [&](ObjectRef end) { return web.Has(end) && host->IsObjectEditLocked(end); };
        return record && (isLocked(record->startObject) || isLocked(record->endObject));
    });
}

std::vector<ChainItem> LinkChange::ChangedItems(const FixedRect& bounds) const {
    std::vector<ChainItem> items;
    for (const auto& [object, box, placed] : changed) {
        const LinkedObject& linked = web[object];
        FixedRect rect = Carried(box, startRect, bounds);
        if (linked.record)
            rect = OrientConnectorRect(*linked.record, Carried(linked.record->bounds, startRect, bounds));
        if (linked.matrix) rect = PlacedToLocalRect(linked, box, placed, Carried(placed, startRect, bounds));
        items.push_back({object, rect});
    }
    return items;
}

// When the solution would move a frozen object: another one that begins at that, where it stands.
std::optional<ChainSolution> LinkChange::SolveFromAnchor(const ChainSolution& solution) const {
    const auto anchor = std::ranges::find_if(solution.items, [&](const ChainItem& item) {
        const LinkedObject& linked = web[item.object];
        return linked.isFrozen && !isChanged.contains(item.object.value) &&
               !Coincide(TopLeft(item.rect), TopLeft(linked.box));
    });
    if (anchor == solution.items.end()) return {};
    const ChainItem standing{anchor->object, web[anchor->object].box};
    LinkWeb solved = web;
    for (const ChainItem& item : solution.items) solved[item.object].box = item.rect;
    const std::vector<ConnectorLinkEntry> anchorLinks = CollectLinks({&standing.object, 1});
    return SolveLinkChain({solved, anchorLinks, {&standing, 1}},
                          currentSolution ? &*currentSolution : nullptr);
}

// Brings the bounds to where a solution lets the changed objects go.
void LinkChange::HoldBack(FixedRect& bounds, std::span<const ChainItem> items, ChainSolution& allowed) const {
    for (const ChainItem& item : items)
        if (const ChainItem* place = allowed.FindChainItem(item.object)) {
            bounds = Shifted(bounds, WayOnPage(web[item.object], item.rect, place->rect));
            return;
        }
}

// Without bounds the changed objects can't be held back.
ChainSolution LinkChange::Solve(std::vector<ChainItem> items, FixedRect* bounds) {
    const bool movesAsOne = bounds && !hasFrozenObjects && SizeOf(*bounds) == SizeOf(currentRect);
    const LinkChangeRecord change{web, links, items, movesAsOne ? *bounds - currentRect : FixedRect{},
                                  bool(bounds)};
    ChainSolution solution = SolveLinkChain(change, currentSolution ? &*currentSolution : nullptr);
    std::optional<ChainSolution> anchored = bounds ? SolveFromAnchor(solution) : std::nullopt;
    if (anchored) {
        HoldBack(*bounds, items, *anchored);
        items = ChangedItems(*bounds);
    }

    // Each object goes where the last of these wants it: the web as a whole, the links, the links as seen
    // from a frozen object, such an object itself, which stays, and the host, for what it changes.
    for (const auto& [reference, linked] : web.objects) {
        ChainItem* item = solution.FindChainItem({reference});
        if (!item)
            item = &solution.InsertChainItem({{reference}, linked.box + change.delta});
        else if (const ChainItem* const allowed = anchored ? anchored->FindChainItem({reference}) : nullptr)
            *item = *allowed;
        if (linked.isFrozen) item->rect = linked.box;
    }
    for (const ChainItem& item : items) solution.FindChainItem(item.object)->rect = item.rect;
    // Lines then hold on to where their objects have gone.
    PinEnds(web, solution);
    return solution;
}

void LinkChange::PlaceChainItem(const ChainItem& item) {
    const LinkedObject& linked = web[item.object];
    if (!host->GetObjectHeader(item.object)) return;
    const auto [entry, isFirstMove] = moved.try_emplace(item.object.value);
    auto& [whole, wayOfAll] = entry->second;
    if (isFirstMove) KeepForUndo(whole = WholeOf(item.object));
    if (linked.record) {
        ConnectorRecord& record = RecordOf(item.object) = *linked.record;
        SetEnds(record, item.rect);
        return UpdateConnectorBounds(item.object);
    }
    const ZVFixedPoint way = WayOnPage(linked, linked.box, item.rect);
    wayOfAll = wayOfAll + way;
    host->InvalidateObject(whole, true);
    host->OffsetObject(whole, way.h, way.v);
    host->InvalidateObject(whole, true);
}

void LinkChange::ApplyChainSolution(ChainSolution solution, bool placesChanged) {
    const UndoGroup group;
    const ReplacedValue mode(ModuleState().trackingMode, kPlacing);
    for (const ChainItem& item : solution.items) {
        if (item.rect == web[item.object].box) continue;
        if (placesChanged || !isChanged.contains(item.object.value)) PlaceChainItem(item);
        web[item.object].box = item.rect;
    }
    currentSolution = std::move(solution);
}

void LinkChange::Track(FixedRect& bounds) {
    if (links.empty()) return;
    if (linkedObjectsEditable && bounds != proposedRect) {
        proposedRect = bounds;
        ApplyChainSolution(Solve(ChangedItems(bounds), &bounds), false);
        currentRect = bounds;
    }
    bounds = currentRect;
}

// The whole way once more, for the other modules that have linked the object.
void LinkChange::MoveLinkedObject(ObjectRef object, ZVFixedPoint way) {
    if (way == ZVFixedPoint{} || std::ranges::none_of(ObjectsWithin(object), IsLinkedByOthers)) return;
    const LinkRef link = ConnectorObjectLink();
    host->DeactivateObjectLink(link);
    const OnExit resume([&] { host->ActivateObjectLink(link); });
    host->OffsetObject(object, Difference(0, way.h), Difference(0, way.v));
    host->MoveObjectBy(object, way.h, way.v);
}

void LinkChange::Commit() {
    const ReplacedValue mode(ModuleState().trackingMode, kCommitting);
    for (const auto& [item, move] : moved) MoveLinkedObject(move.whole, move.way);
}

void LinkChange::Settle() {
    const auto isClosed = [&](const ConnectorLinkEntry& link) {
        const LinkedObject &a = web[link.objectA], &b = web[link.objectB];
        return Coincide(a.GetAnchorPoint(a.box, link.anchorA), b.GetAnchorPoint(b.box, link.anchorB));
    };
    if (std::ranges::all_of(links, isClosed)) return;
    std::vector<ChainItem> items;
    for (const Changed& each : changed) items.push_back({each.object, each.box});
    ApplyChainSolution(Solve(items, nullptr), true);
    Commit();
}

void TrackLinkedObjectChange(uint32_t message, const LinkMessageParams& params) {
    if (message == kMsgObjectChangeBegin || message == kMsgObjectReshapeBegin) {
        changesInProgress.push_back(std::make_unique<LinkChange>(params.object, *params.bounds));
        return;
    }
    if (changesInProgress.empty()) return;
    if (params.isReal) changesInProgress.back()->Track(*params.bounds);
    if (message != kMsgObjectChangeEnd && message != kMsgObjectReshapeEnd) return;
    const std::unique_ptr<LinkChange> change = std::move(changesInProgress.back());
    changesInProgress.pop_back();
    change->Commit();
}

void SettleLinks(ObjectRef object) {
    if (changesInProgress.empty()) LinkChange(object, {}).Settle();
}

} // namespace connectors

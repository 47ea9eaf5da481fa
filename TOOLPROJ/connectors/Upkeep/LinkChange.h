// A move or resize of linked objects, from its begin to its end: all that their links reach follows.
#pragma once

#include "TOOLPROJ/connectors/Module.h"
#include "TOOLPROJ/connectors/Solver/Sweep.h"

#include <unordered_set>

namespace connectors {

class LinkChange {
public:
    // The object may be a group or the selection; it lies in `bounds` of the page now.
    LinkChange(ObjectRef object, const FixedRect& bounds);

    // Places the others for where the object goes, and corrects that when links hold it back.
    void Track(FixedRect& bounds);
    void Commit();

    // For an object that is in its place already: ends that are off their anchors go there.
    void Settle();

private:
    struct Changed {
        ObjectRef object;
        FixedRect box, placed; // at the begin
    };
    struct Move {
        ObjectRef whole; // the object, or the group that comes along
        ZVFixedPoint way;
    };

    void ReadWeb();
    bool AreLinkedObjectsEditable() const;
    std::vector<ChainItem> ChangedItems(const FixedRect& bounds) const;
    void HoldBack(FixedRect& bounds, std::span<const ChainItem> items, ChainSolution& allowed) const;
    ChainSolution Solve(std::vector<ChainItem> items, FixedRect* bounds);
    std::optional<ChainSolution> SolveFromAnchor(const ChainSolution& solution) const;
    void ApplyChainSolution(ChainSolution solution, bool placesChanged);
    void PlaceChainItem(const ChainItem& item);
    void MoveLinkedObject(ObjectRef object, ZVFixedPoint way);

    const FixedRect startRect;
    FixedRect currentRect, proposedRect;
    std::vector<Changed> changed;
    std::unordered_set<int32_t> isChanged;
    std::vector<ConnectorLinkEntry> links;
    LinkWeb web; // follows the steps; the matrices and the lines' records stay those of the begin
    std::optional<ChainSolution> currentSolution;
    std::unordered_map<int32_t, Move> moved; // what is kept for undo, and how far it went on the page
    bool linkedObjectsEditable = true;
    bool hasFrozenObjects = false;
};

// The messages about a move or resize.
void TrackLinkedObjectChange(uint32_t message, const LinkMessageParams& params);

// After an object was turned, reshaped or edited.
void SettleLinks(ObjectRef object);

} // namespace connectors

// The chain solver: one sweep over the links, outwards from what has changed. It doesn't touch the document.
#pragma once

#include "Core/API/Links.h"
#include "TOOLPROJ/connectors/Solver/ChainSolution.h"

#include <span>

namespace connectors {

struct LinkChangeRecord {
    const LinkWeb& web;                        // with the boxes of the step before
    std::span<const ConnectorLinkEntry> links; // as CollectConnectorLinks orders them
    std::span<const ChainItem> changed;        // the objects that they begin at, with their new boxes
    FixedRect delta{};                         // by which all goes as one piece when links contradict
    bool keepsOffsets = true;                  // of rigid links whose anchors don't meet
};

// Without a previous solution a conflict leaves the web in the shape that it has.
ChainSolution SolveLinkChain(const LinkChangeRecord& change, const ChainSolution* previous);

// Puts every attached end on its anchor, whatever becomes of its line's length and angle. A solution without
// conflicts stays as it is.
void PinEnds(const LinkWeb& web, ChainSolution& solution);

} // namespace connectors

// Links whose two sides are both placed: whether they hold, and closing the gap when they don't.
#pragma once

#include "Core/API/Links.h"
#include "TOOLPROJ/connectors/Solver/ChainSolution.h"

#include <span>

namespace connectors {

// Where the end of a smart line has to be, seen from its other end, when it would like to be at `end`.
ZVFixedPoint MoveConnectorEnd(const ConnectorRecord& record, ConnectorAnchor which, ZVFixedPoint far,
                              ZVFixedPoint end);

// Both objects of the link must be in the solution.
bool LinkHolds(const LinkWeb& web, ChainSolution& solution, const ConnectorLinkEntry& link);

// Of the last link; the ones before it tell which lines can give way. False for a conflict.
bool CloseLinkGap(const LinkWeb& web, ChainSolution& solution, std::span<const ConnectorLinkEntry> links);

} // namespace connectors

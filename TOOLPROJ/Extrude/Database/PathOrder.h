// The order in which the paths of a solid are drawn.
#pragma once

#include <cstddef>
#include <vector>

namespace extrude {
// The numbers of the paths, the farthest first. Those of equal depth come as from a sort that holds each
// place against all later ones and exchanges the two whenever the later is farther: drawings rely on that.
std::vector<size_t> OrderOfPaths(const std::vector<double>& depths);
} // namespace extrude

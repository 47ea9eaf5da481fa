// Paths as PostScript, each point told from the one before it. A shape that comes again, as letters do,
// becomes a procedure.
#pragma once

#include "Platform/Host/Document/Objects/Affine.h"

#include <string>
#include <unordered_map>
#include <unordered_set>

class PathWriter {
public:
    // Bezier segments of four points each when it is curved. Readers join the last dash of a closed path to
    // its first one, so dashed ones stay open.
    std::string Operators(const Affine& toDevice, const PathPoint* points, int32_t count, bool isCurved,
                          bool isDashed);

private:
    std::unordered_set<size_t> seen; // hashes of the shapes that came once
    std::unordered_map<std::string, size_t> procedures;
};

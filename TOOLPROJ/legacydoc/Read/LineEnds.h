#pragma once

#include "TOOLPROJ/kits/owners/Owned.h"
#include "TOOLPROJ/legacydoc/Format/DocState.h"

// One block serves both ends; it is null when the record has none, or none that can be drawn.
struct LineEnds {
    OwnedBlock<LineEndRecord> block;
    bool atStart = false, atEnd = false;
};

LineEnds ConvertLineEnds(const LegacyDocState& state, const ObjectRecord& record);

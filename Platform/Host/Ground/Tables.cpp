#include "Platform/Host/Ground/Tables.h"

#include "Platform/Host/Ground/Unbuilt.h"

namespace {
HostProcs theProcs;
HostProcs theBuiltProcs;
HostGlobals theGlobals;
HostServices theServices;
} // namespace

HostProcs* const host = &theProcs;
HostGlobals* const hostGlobals = &theGlobals;

void FillTables(std::span<const DomainBuilder> domains) {
    theGlobals = {};
    theServices = {};
    theGlobals.hostServices = &theServices;
    FillUnbuilt(theProcs);
    for (const DomainBuilder build : domains) build(theProcs);
    theBuiltProcs = theProcs;
}

const HostProcs& BuiltProcs() {
    return theBuiltProcs;
}

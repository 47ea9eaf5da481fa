// The host's tables as the modules see them.
#pragma once

#include "Core/API/HostGlobals.h"
#include "Core/API/HostProcs.h"

#include <span>

// What modules call. The host's own code calls the functions themselves, which the headers of their folders
// declare.
extern HostProcs* const host;
extern HostGlobals* const hostGlobals;

// Begins all tables anew and lets each domain fill in what it has built; an operation that none has built
// ends the program with its name. See BuildTables.h.
using DomainBuilder = void (*)(HostProcs& procs);
void FillTables(std::span<const DomainBuilder> domains);

// The table as it was built, without what modules replaced.
const HostProcs& BuiltProcs();

#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Build.h"

void BuildTools(HostProcs& procs) {
    BuildModules(procs);
    BuildListeners(procs);
    BuildNotifications(procs);
    BuildDeferredCalls(procs);
    BuildTrackers(procs);
    BuildVariables(procs);
    BuildToolbox(procs);
    BuildPropertyLists(procs);
    BuildSuites(procs);
}

#include "Platform/Host/Tables.h"
#include "Platform/Host/Tools/Build.h"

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

#include "Platform/Host/Tables.h"
#include "Platform/Host/Tools/Build.h"

void BuildTools(HostProcs& procs) {
    BuildSuites(procs);
}

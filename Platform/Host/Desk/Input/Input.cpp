#include "Platform/Host/Desk/Input/EditPaths.h"
#include "Platform/Host/Desk/Input/ViewInput.h"
#include "Platform/Host/Ground/Tables.h"

void BuildInput(HostProcs& procs) {
    BuildContextMenu(procs);
    BuildEditPaths(procs);
}

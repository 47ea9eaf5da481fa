#include "Platform/Host/Desk/Commands/EditPaths.h"
#include "Platform/Host/Desk/Input/ViewInput.h"
#include "Platform/Host/Document/Views/Additions.h"
#include "Platform/Host/Ground/Tables.h"

static struct ViewInput : ViewAddition {
    bool TakeInput(UINT message, WPARAM wParam) override { return TakeViewInput(message, wParam); }
} viewInput;

void BuildInput(HostProcs& procs) {
    AddToViews(viewInput);
    BuildContextMenu(procs);
    BuildEditPaths(procs);
    BuildPolygonTool();
}

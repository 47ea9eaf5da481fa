#include "Platform/Host/Desk/Dialogs/DialogItem.h"
#include "Platform/Host/Desk/Dialogs/DrawnItem.h"
#include "Platform/Host/Desk/Dialogs/WindowStates.h"
#include "Platform/Host/Ground/Tables.h"

void BuildDialogs(HostProcs& procs) {
    BuildDialogWindows(procs);
    BuildItems(procs);
    BuildButtons(procs);
    BuildFields(procs);
    BuildChoices(procs);
    BuildSliders(procs);
    BuildGrids(procs);
    BuildCanvases(procs);
    BuildObjectItems(procs);
    BuildItemDrawing(procs);
    BuildPopUps(procs);
    BuildAttributePopUps(procs);
    BuildFillDrag(procs);
    BuildWindowStates(procs);
}

#include "Platform/Host/Desk/Paint/Build.h"
#include "Platform/Host/Desk/Paint/PaintMode.h"
#include "Platform/Host/Desk/Paint/PaintTools.h"
#include "Platform/Host/Document/Documents/Documents.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Toolbox.h"

void BuildPaint(HostProcs& procs) {
    BuildPaintCommands(procs);
    BuildPaintUtils();
    BuildPaintSession();
    BuildFreeform(procs);
    BuildChannelsPalette();
    BuildBrushes();
    BuildFilterMenu();
    BuildPaintMarks();
    EndBeforeClosing(StopPainting);
    FollowToolChoice([](bool isChosen) {
        if (!isChosen) HideBrushOutline();
        TellPaintTool(isChosen ? kMsgPaintToolActivate : kMsgPaintToolDeactivate);
    });
}

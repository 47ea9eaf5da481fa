#include "Platform/Host/Desk/Paint/Build.h"
#include "Platform/Host/Ground/Tables.h"

void BuildPaint(HostProcs& procs) {
    BuildPaintCommands(procs);
    BuildPaintUtils();
    BuildPaintSession();
    BuildFreeform(procs);
    BuildChannelsPalette();
    BuildBrushes();
}

#include "Platform/Host/Desk/Paint/ChannelsPalette.h"
#include "Platform/Host/Desk/Paint/PaintObjects.h"
#include "Platform/Host/Desk/Paint/Selection.h"
#include "Platform/Host/Document/Images/PaintDocuments.h"
#include "Platform/Host/Ground/Tables.h"

void BuildPaint(HostProcs& procs) {
    BuildPaintDocuments(procs);
    BuildPaintCommands(procs);
    BuildPaintUtils();
    BuildPaintSession();
    BuildFreeform(procs);
    BuildChannelsPalette();
    BuildBrushes();
    BuildPaintObjects();
    BuildPaintProxies();
}

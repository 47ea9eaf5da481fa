#include "Platform/Host/Paint/ChannelsPalette.h"
#include "Platform/Host/Paint/PaintDocuments.h"
#include "Platform/Host/Paint/PaintObjects.h"
#include "Platform/Host/Paint/Selection.h"
#include "Platform/Host/Tables.h"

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

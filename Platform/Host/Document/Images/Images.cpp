#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Document/Images/PaintDocuments.h"
#include "Platform/Host/Document/Images/PaintObjects.h"
#include "Platform/Host/Document/Images/PixelOps/PixelOps.h"
#include "Platform/Host/Ground/Tables.h"

void BuildImages(HostProcs& procs) {
    static HostImageOps imageOps;
    BuildBlendRows(imageOps);
    BuildDissolveRows(imageOps);
    BuildSimpleRows(imageOps);
    BuildConvolution(imageOps);
    BuildNeighbourhoods(imageOps);

    hostGlobals->hostServices->imageOps = &imageOps;

    BuildChannelSuite();
    BuildImageDocSuite();
    BuildImageModeSuites();
    BuildPolygonSuite();
    BuildPixelMaps(procs);
    BuildColorTables(procs);
    BuildPaintDocuments(procs);
    BuildPaintObjects();
    BuildPaintProxies();
}

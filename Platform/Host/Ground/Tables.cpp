#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Unbuilt.h"

namespace {
HostProcs theProcs;
HostProcs theBuiltProcs;
HostGlobals theGlobals;
HostServices theServices;
} // namespace

HostProcs* const host = &theProcs;
HostGlobals* const hostGlobals = &theGlobals;

void BuildTables() {
    theGlobals = {};
    theServices = {};
    theGlobals.hostServices = &theServices;
    FillUnbuilt(theProcs);
    BuildAlerts(theProcs);
    BuildAttributes(theProcs);
    BuildBlocks(theProcs);
    BuildDialogs(theProcs);
    BuildDocuments(theProcs);
    BuildExport(theProcs);
    BuildFiles(theProcs);
    BuildFonts(theProcs);
    BuildImages(theProcs);
    BuildInput(theProcs);
    BuildLayers(theProcs);
    BuildLinks(theProcs);
    BuildMathematics(theProcs);
    BuildMenus(theProcs);
    BuildObjects(theProcs);
    BuildPaint(theProcs);
    BuildPalettes(theProcs);
    BuildPreferences(theProcs);
    BuildStreams(theProcs);
    BuildStrings(theProcs);
    BuildText(theProcs);
    BuildTools(theProcs);
    BuildUndo(theProcs);
    BuildViews(theProcs);
    theBuiltProcs = theProcs;
}

const HostProcs& BuiltProcs() {
    return theBuiltProcs;
}

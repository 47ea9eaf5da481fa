#include "Platform/Host/BuildTables.h"

void BuildBlocks(HostProcs& procs);
void BuildTools(HostProcs& procs);
void BuildAlerts(HostProcs& procs);
void BuildFiles(HostProcs& procs);
void BuildFonts(HostProcs& procs);
void BuildMathematics(HostProcs& procs);
void BuildStreams(HostProcs& procs);
void BuildStrings(HostProcs& procs);
void BuildPreferences(HostProcs& procs);
void BuildUndo(HostProcs& procs);
void BuildMenus(HostProcs& procs);

void BuildAttributes(HostProcs& procs);
void BuildObjects(HostProcs& procs);
void BuildLinks(HostProcs& procs);
void BuildLayers(HostProcs& procs);
void BuildImages(HostProcs& procs);
void BuildViews(HostProcs& procs);
void BuildText(HostProcs& procs);
void BuildDocuments(HostProcs& procs);

void BuildDialogs(HostProcs& procs);
void BuildPalettes(HostProcs& procs);
void BuildPaint(HostProcs& procs);
void BuildCommands(HostProcs& procs);
void BuildInput(HostProcs& procs);

void BuildExport(HostProcs& procs);

// From the ground up, since those above add themselves to what is below them.
void BuildTables() {
    constexpr DomainBuilder kDomains[] = {
        BuildBlocks,      BuildTools,      BuildAlerts,   BuildFiles,       BuildFonts,
        BuildMathematics, BuildStreams,    BuildStrings,  BuildPreferences, BuildUndo,
        BuildMenus,       BuildAttributes, BuildObjects,  BuildLinks,       BuildLayers,
        BuildImages,      BuildViews,      BuildText,     BuildDocuments,   BuildDialogs,
        BuildPalettes,    BuildPaint,      BuildCommands, BuildInput,       BuildExport};
    FillTables(kDomains);
}

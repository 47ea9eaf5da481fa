// The host's tables as the modules see them, and who fills them.
#pragma once

#include "Core/API/HostGlobals.h"
#include "Core/API/HostProcs.h"

// The one live table: the host's own code calls operations through it too, since modules replace entries.
extern HostProcs* const host;
extern HostGlobals* const hostGlobals;

// Puts the host's own procedures into every table and the first values into the globals.
void BuildTables();

// The table as it was built, without what modules replaced.
const HostProcs& BuiltProcs();

// Each domain fills in what it has built; an operation that none has built ends the program with its name.
void BuildAlerts(HostProcs& procs);
void BuildAttributes(HostProcs& procs);
void BuildBlocks(HostProcs& procs);
void BuildDialogs(HostProcs& procs);
void BuildDocuments(HostProcs& procs);
void BuildExport(HostProcs& procs);
void BuildFiles(HostProcs& procs);
void BuildFonts(HostProcs& procs);
void BuildImages(HostProcs& procs);
void BuildInput(HostProcs& procs);
void BuildLayers(HostProcs& procs);
void BuildLinks(HostProcs& procs);
void BuildMathematics(HostProcs& procs);
void BuildMenus(HostProcs& procs);
void BuildObjects(HostProcs& procs);
void BuildPaint(HostProcs& procs);
void BuildPalettes(HostProcs& procs);
void BuildPreferences(HostProcs& procs);
void BuildStreams(HostProcs& procs);
void BuildStrings(HostProcs& procs);
void BuildText(HostProcs& procs);
void BuildTools(HostProcs& procs);
void BuildUndo(HostProcs& procs);
void BuildViews(HostProcs& procs);

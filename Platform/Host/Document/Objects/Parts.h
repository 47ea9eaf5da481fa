// The parts that BuildObjects puts together.
#pragma once

#include "Core/API/HostProcs.h"

void BuildMaking(ObjectProcs& procs);
void BuildProperties(ObjectProcs& procs);
void BuildChanges(HostProcs& procs);
void BuildToolObjects(ObjectProcs& procs);
void BuildSaving(HostProcs& procs);
void BuildGeometry(ObjectGeometryProcs& procs);
void BuildGroups(ObjectGroupProcs& procs);
void BuildPictures(ObjectDrawingProcs& procs);
void BuildSelection(ObjectSelectionProcs& procs);

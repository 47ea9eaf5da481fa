// The parts that BuildObjects puts together.
#pragma once

#include "Core/API/HostProcs.h"

void BuildOpenDocuments(DocumentProcs& procs);
void BuildDocumentSuite();
void BuildMaking(ObjectProcs& procs);
void BuildProperties(ObjectProcs& procs);
void BuildObjectAttributes(AttributeProcs& procs);
void BuildCurrentPaint(AttributeProcs& procs);
void BuildObjectStyles(AttributeProcs& procs);
void BuildChanges(HostProcs& procs);
void BuildToolObjects(ObjectProcs& procs);
void BuildGeometry(ObjectGeometryProcs& procs);
void BuildGroups(ObjectGroupProcs& procs);
void BuildPictures(ObjectDrawingProcs& procs);
void BuildSelection(ObjectSelectionProcs& procs);

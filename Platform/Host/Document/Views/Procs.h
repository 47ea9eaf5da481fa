// The parts that BuildViews puts together.
#pragma once

#include "Core/API/Drawing.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Unbuilt.h"

void BuildInks(ViewDrawProcs& procs);
void BuildShapes(ViewDrawProcs& procs);
void BuildPixelShapes(ViewDrawProcs& procs);
void BuildPixelImages(ViewDrawProcs& procs);
void BuildPixelText(ViewDrawProcs& procs);
void BuildObjectProcs(ObjectDrawProcs& procs);
void BuildDocumentImages(ViewProcs& procs);
void BuildCoordinates(ViewProcs& procs);
void BuildHandles(ObjectDrawingProcs& procs);
void BuildUnderPointer(ObjectSelectionProcs& procs);
void BuildImageDrawing(ViewProcs& procs);
void BuildMasks(ViewProcs& procs);
void BuildMouse(HostProcs& procs);
void BuildObjectDrawing(HostProcs& procs);
void BuildOffscreens(OffscreenProcs& procs);
void BuildPathConversion(ObjectProcs& procs);
void BuildPen(ViewProcs& procs);
void BuildPorts(ViewProcs& procs);
void BuildPreviewFiles(ImageProcs& procs);
void BuildRecording(ObjectDrawingProcs& procs);
void BuildMetafiles(ObjectDrawingProcs& procs);
void BuildRendering(ViewProcs& procs);
void BuildRequests(ViewProcs& procs);
void BuildTracking(InputProcs& procs);
void BuildWindows(HostProcs& procs);

// An object on the screen and on printers: its preview, a crossed box, or its own PostScript.
#pragma once

#include "Core/API/Drawing.h"
#include "Core/API/ObjectMessages.h"
#include "TOOLPROJ/epsgate/Objects/Record.h"

// ViewSettings.outputFlags
constexpr uint32_t kPrintsSeparations = 0x1, kPrintsCustomAsProcess = 0x80;

void DrawFramePass(const DrawObjectParams& request);
void DrawFillPass(const DrawObjectParams& request);
void DrawFromStream(const ObjectDataParams& request);

// Wrapped so that it can't disturb the job around it, with its bounding box on the rectangle.
void WriteEpsfPostScript(const EpsfRecord& record, const FixedRect& placed);

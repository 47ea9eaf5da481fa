#include "TOOLPROJ/DXF/Run.h"

#include "Core/API/ZVTOOL.h"
#include "Platform/Windows/Modules.h"
#include "TOOLPROJ/DXF/Colors.h"
#include "TOOLPROJ/DXF/Coordinates.h"
#include "TOOLPROJ/DXF/Stream.h"

DxfRun dxfRun;

void ResetDxfRunState() {
    dxfRun.status = kNoError;
    dxfRun.cancelled = false;
    FreeDxfStream();
    dxfStream = {};
    dxfScaling = {};
    dxfColors = {};
}

void LoadModuleText(char* text, int32_t id) {
    text[0] = 0;
    LoadStringA(moduleInstance, UINT(id), text, 80);
}

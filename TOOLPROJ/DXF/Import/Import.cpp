#include "TOOLPROJ/DXF/Import/Import.h"

#include "TOOLPROJ/DXF/Run.h"

Status ImportDxf(const ImportFileParams&) {
    ResetDxfRunState();
    return dxfRun.status = kNothingImported;
}

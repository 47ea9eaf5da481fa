#include "TOOLPROJ/DXF/Export.h"

#include "TOOLPROJ/DXF/Run.h"

bool ExportDxf(ExportFileParams&) {
    ResetDxfRunState();
    dxfRun.status = kBadParameter;
    return false;
}

Status ExportDxfToFile(const ExportScript&) {
    ResetDxfRunState();
    return dxfRun.status = kBadParameter;
}

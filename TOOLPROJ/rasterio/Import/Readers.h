// The procedures of the import table.
#pragma once

#include "TOOLPROJ/rasterio/Formats.h"

Status ReadWithLibrary(AcquireRecord& record, ImportRequest& request);
Status ReadIconFile(AcquireRecord& record, ImportRequest& request);
Status ReadFromScanner(AcquireRecord& record, ImportRequest& request);

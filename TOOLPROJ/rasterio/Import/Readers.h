// The procedures of the import table.
#pragma once

#include "TOOLPROJ/rasterio/Formats.h"

Status ImportFormatEntry(AcquireRecord& record, ImportRequest& request);
Status ReadIconFile(AcquireRecord& record, ImportRequest& request);
Status TwainAcquireEntry(AcquireRecord& record, ImportRequest& request);

// The statuses that stand for what the system reports about files.
#pragma once

#include "Core/API/Types.h"

Status StatusOfError(int error); // of an errno
Status LatestFileError();        // of errno as it is now

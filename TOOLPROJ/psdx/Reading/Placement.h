// What was read becomes objects of the document.
#pragma once

#include "TOOLPROJ/psdx/Reading/Reader.h"

// The host's request; answers kFile...
int32_t ImportPsdFile(ImportFileParams& request);

// The menu's command: the chosen files lie staggered in the middle of the view.
Status AcquirePsdFiles();

#pragma once

#include "TOOLPROJ/epsgate/Module.h"

// Asks what is to become of a file, and places it or has the import module convert it.
Status ServeImport(ImportFileParams& request);

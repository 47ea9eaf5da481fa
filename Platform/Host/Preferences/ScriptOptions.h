// Options for file formats that a script or the command line gives beforehand.
#pragma once

#include "Core/API/HostProcs.h"

#include <string>

// Gives the options of a format, named by the extension of its files: SetScriptOptions("tif", "compres=LZW").
void SetScriptOptions(const std::string& extension, const std::string& options);

void BuildScriptOptions(HostProcs& procs);

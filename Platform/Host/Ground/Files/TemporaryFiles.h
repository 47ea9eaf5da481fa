// Files that stand in for others for a while.
#pragma once

#include <string>
#include <sys/types.h>

// A name in the folder of another file that no file there has.
std::string UnusedNameBeside(const std::string& path);

// Makes an empty one; "", with errno, when that fails. A crash takes it away.
std::string MakeFileBeside(const std::string& path, mode_t permissions);

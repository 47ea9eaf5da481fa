// Names for files that stand in for others for a while.
#pragma once

#include <string>

// A name in the folder of another file that no file there has.
std::string UnusedNameBeside(const std::string& path);

// Creates such a file, open for writing; -1 and errno when that fails.
int CreateTemporaryFile(const std::string& beside, std::string* path);

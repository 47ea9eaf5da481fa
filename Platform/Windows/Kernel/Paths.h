// File paths as the modules write them, and as this system does.
#pragma once

#include <string>

// The path of a file for the system's own functions, in UTF-8: backslashes become slashes, a drive letter
// goes, and each part is found in whatever case it was written. A part that isn't UTF-8 is taken for code
// page 1252, unless there is a file of just that name.
std::string NativePath(const std::string& path);

// A name or path in code page 1252, as modules show it; one that has other characters, or would then name
// another file, stays as it is, so that the file is still found by it.
std::string ModuleText(const std::string& nativePath);

// The folder that ORVANE_SETTINGS names, which is made when it is missing. Without one, an empty folder that
// lasts until ForgetPassingSettings or the program's end. It ends with a slash.
std::string SettingsFolder();
bool AreSettingsKept();
void ForgetPassingSettings();

// The system's folder for temporary files, whole and with a slash at its end. A TMPDIR that isn't there
// counts for nothing.
std::string TemporaryFolder();

// A new folder for what is needed only for a while; empty, with errno, when it can't be made. First it takes
// away what programs that were killed have left in that place.
std::string MakePassingFolder(const std::string& place);

// Half-written files don't outlast a crash.
#pragma once

#include <string>

// Names a temporary file or folder. Its name must not be used for anything else while the program runs.
void RemoveAtCrash(const std::string& path);

// From now on the signals of a crash, and the program's quick exit, remove the last few of those before they
// take their course.
void CatchCrashes();

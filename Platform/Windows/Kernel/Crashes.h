// Half-written files don't outlast a sudden end of the program.
#pragma once

#include <string>

// Names a temporary file or folder, whose name must not be used for anything else while the program runs.
// Those that MakePassingFolder makes are known already.
void RemoveAtCrash(const std::string& path);

// From now on the signals of a crash remove the last few of those before they take their course.
void CatchCrashes();

// Removes them too, and ends the program wherever it is. A signal handler may call it.
[[noreturn]] void EndAtOnce(int status);

// While one lives, earlier files are being replaced, and whoever would end the program at once waits.
class Replacing {
public:
    Replacing();
    ~Replacing();
    Replacing(const Replacing&) = delete;
    Replacing& operator=(const Replacing&) = delete;

    static bool IsGoingOn();
};

// How the reading or writing of a file went.
#pragma once

#include "Core/API/Export.h"

#include <string>

struct FileOutcome {
    int32_t result; // kFile...
    Status status;
    std::string message; // for the user; may be empty

    bool Succeeded() const { return result == kFileDone; }
};

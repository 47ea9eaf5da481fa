// The window classes that are there from the start.
#pragma once

#include "Platform/Windows/User.h"

#include <span>

namespace user {

struct SystemClass {
    const char* name;
    WNDPROC procedure;
    UINT style;
    WORD cursor;         // a number of the system's own
    int background = -1; // a system colour
    int extraBytes = 0;
};
extern const std::span<const SystemClass> kSystemClasses;

} // namespace user

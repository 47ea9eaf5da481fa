// Functions of system libraries that bring many others along. Each library is loaded when one of its
// functions is first called, and then stays, with its threads and memory.
#pragma once

// LATE("/usr/lib/libm.so", cos)(1.0), for functions that a header declares.
#define LATE(library, function)                                                                              \
    ([] {                                                                                                    \
        static const auto found =                                                                            \
            reinterpret_cast<decltype(&function)>(FindLateFunction(library, #function));                     \
        return found;                                                                                        \
    }())

// A library that can't be loaded mostly has no room, since the build needed it, too: says why, and throws
// std::bad_alloc.
void* FindLateFunction(const char* library, const char* name);

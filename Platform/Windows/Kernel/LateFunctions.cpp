#include "Platform/Windows/Kernel/LateFunctions.h"

#include <cstdio>
#include <dlfcn.h>
#include <new>

void* FindLateFunction(const char* library, const char* name) {
    void* const loaded = dlopen(library, RTLD_LAZY | RTLD_NODELETE);
    void* const function = loaded ? dlsym(loaded, name) : nullptr;
    if (function) return function;
    std::fprintf(stderr, "A library can't be loaded: %s.\n", dlerror());
    throw std::bad_alloc();
}

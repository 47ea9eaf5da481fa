#pragma once

#include "Platform/GraphicsFilters/Filters.h"

// Unloads a library at the end of a scope.
class LoadedLibrary {
public:
    explicit LoadedLibrary(HMODULE library) : library(library) {}
    LoadedLibrary(const LoadedLibrary&) = delete;
    LoadedLibrary& operator=(const LoadedLibrary&) = delete;
    ~LoadedLibrary() { UnloadFilterLibrary(library); }

    explicit operator bool() const { return bool(library); }
    HMODULE Get() const { return library; }

private:
    HMODULE library;
};

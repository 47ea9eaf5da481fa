// The application's library of macros: drawings that are kept under a name, to be placed again and again.
#pragma once

#include "Core/API/Objects.h"

struct MacroEntry {
    char name[32] = {};
    uint8_t isInUse = 1;
    FixedRect bounds{};
    uint32_t stamp[4] = {}; // the time when it was made; objects that show the macro name it by this
    int32_t version = 1;
    SavedObjectInfo description{};
};

struct MacroLibrarySuite {
    static constexpr char kName[] = "KTR ZV Macro Library Suite";

    // The object is one that SerializeObject saved; the library copies it. False without memory.
    bool (*AddMacroToLibrary)(const MacroEntry* entry, const void* saved, int32_t size);

    // Macros count from 1. The caller frees the saved object; null when there is no such macro.
    AnyBlock (*GetNthMacro)(int32_t number, MacroEntry* entry);
};

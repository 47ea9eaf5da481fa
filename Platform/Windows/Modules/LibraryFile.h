// The file of a library, looked at before the system loads it: the system trusts what stands in it, and a
// damaged one would end the program.
#pragma once

#include "Platform/Windows/Modules/OpenFile.h"

namespace loader {

struct LoadedSection {
    uint64_t address = 0; // from where the library begins in memory
    uint64_t size = 0;
};

// Checks the file, and finds its section .rsrc; that is empty when there is none. False for a file that is no
// library, or a damaged one.
bool FindLibraryResources(const OpenFile& file, LoadedSection& resources);

} // namespace loader

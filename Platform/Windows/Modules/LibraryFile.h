// The file of a library, looked at before the system loads it: the system trusts what stands in it, and a
// damaged one would end the program.
#pragma once

#include <cstddef>
#include <span>

namespace loader {

// Checks the file, and finds its section .rsrc; that is empty when there is none. False for a file that is no
// library, or a damaged one.
bool FindLibraryResources(std::span<const std::byte> file, std::span<const std::byte>& resources);

} // namespace loader

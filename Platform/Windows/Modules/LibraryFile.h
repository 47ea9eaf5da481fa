// The file of a library, looked at before the system loads it: the system trusts what stands in it, and a
// damaged one would end the program.
#pragma once

#include <cstddef>
#include <string>
#include <vector>

namespace loader {

// Checks the file, and copies the section .rsrc when there is one. Answers what is wrong, in one sentence, or
// nothing.
std::string ReadLibraryResources(const std::string& path, std::vector<std::byte>& resources);

} // namespace loader

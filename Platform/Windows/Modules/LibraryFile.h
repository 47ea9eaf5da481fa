// The file of a library, looked at before the system loads it: a damaged one could end the program.
#pragma once

#include <cstddef>
#include <string>
#include <vector>

// Checks the file, and reads the section .rsrc when there is one. Answers what is wrong, in one sentence, or
// nothing.
std::string ReadLibraryResources(const char* path, std::vector<std::byte>& resources);

std::string ReadWholeFile(const char* path, std::vector<std::byte>& bytes);

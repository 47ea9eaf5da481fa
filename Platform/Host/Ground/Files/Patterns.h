#pragma once

#include <string>

// Whether a file's name fits one of some patterns, in capitals or not: "*.jpg;*.jpeg".
bool FitsPatterns(const std::string& patterns, const std::string& path);

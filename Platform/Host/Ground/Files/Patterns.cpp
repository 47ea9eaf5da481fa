#include "Platform/Host/Ground/Files/Patterns.h"

#include <filesystem>
#include <fnmatch.h>
#include <sstream>
#include <strings.h>

bool FitsPatterns(const std::string& patterns, const std::string& path) {
    std::filesystem::path name = std::filesystem::path(path).filename();
    if (strcasecmp(name.extension().c_str(), ".tiff") == 0) name.replace_extension(".tif");
    std::istringstream list(patterns);
    for (std::string pattern; std::getline(list >> std::ws, pattern, ';');)
        if (fnmatch(pattern.c_str(), name.c_str(), FNM_CASEFOLD) == 0) return true;
    return false;
}

// The pictures of the current document, and the filters that change them.
#pragma once

#include "Core/API/Types.h"

#include <string>
#include <vector>

// A Failure when no module has it.
PluginRef FilterOfName(const std::string& name);

// Of all paint objects; a Failure that names the file when there is none.
std::vector<ImageRef> PicturesOf(const std::string& path);
inline ImageRef OnlyPicture(const std::string& path) {
    return PicturesOf(path).front();
}

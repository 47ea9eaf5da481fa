// A dialog resource, read into records.
#pragma once

#include "Platform/Windows/User.h"

#include <optional>
#include <span>
#include <string>
#include <vector>

namespace user {

struct DialogItemTemplate {
    DWORD style = 0, extendedStyle = 0;
    int x = 0, y = 0, width = 0, height = 0; // dialog units
    int id = 0;
    std::string className, text; // a text "#100" is the number of a resource
    std::vector<std::byte> data;
};

struct DialogTemplate {
    DWORD style = 0, extendedStyle = 0;
    int x = 0, y = 0, width = 0, height = 0;
    std::string menu, className, text;
    int pointSize = 0; // 0 for the system font
    int weight = 0;
    bool italic = false;
    std::string face;
    std::vector<DialogItemTemplate> items;
};

// Both forms of such resources, DIALOG and DIALOGEX. Nothing when the data is damaged.
std::optional<DialogTemplate> ReadDialogTemplate(std::span<const std::byte> data);

} // namespace user

// Settings that are given by name before anything asks for them, as on a command line. Who takes settings
// asks for each that it knows: an item of a dialog, a file format, a filter.
#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

using Settings = std::vector<std::pair<std::string, std::string>>; // names, in capitals or not, and values

void GiveSettings(const Settings& settings);

// The value that was given for a name, null when there is none. An item of a dialog is known by its number
// too.
const std::string* TakeSetting(const std::string& name, int32_t item = 0);

// The settings that nothing has asked for yet, and all names that something has asked for.
Settings UnknownSettings();
std::vector<std::string> KnownSettings();

// The preferences file.
#pragma once

#include "Core/API/Types.h"

#include <string>
#include <vector>

struct StoredPreference {
    OwnerCode type;
    int32_t number;
    bool isModuleData; // written by its module, which has to read it back
    std::string bytes;
};

std::string PreferencesPath();

// False when the file is damaged; a missing one has no preferences.
bool ReadPreferencesFile(const std::string& path, std::vector<StoredPreference>* preferences);

Status WritePreferencesFile(const std::string& path, const std::vector<StoredPreference>& preferences);

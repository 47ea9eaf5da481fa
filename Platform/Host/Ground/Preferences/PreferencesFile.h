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

    bool operator==(const StoredPreference&) const = default;
};

std::string PreferencesPath();

// False when the file is damaged; a missing one has no preferences.
bool ReadPreferencesFile(const std::string& path, std::vector<StoredPreference>* preferences);

// Writes what differs between the two lists into the file, in which other runs may have changed the rest
// since.
Status ChangePreferencesFile(const std::string& path, const std::vector<StoredPreference>& asRead,
                             const std::vector<StoredPreference>& asLeft);

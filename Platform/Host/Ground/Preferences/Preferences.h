// The preferences from one run of the application to the next.
#pragma once

#include "Core/API/Preferences.h"
#include "Core/API/Types.h"

// Hands the records that modules keep in a form of their own back to them; after all modules are installed.
void ReadModulePreferences();

// Has the modules write such records; when the application quits, before they are told to go.
void CollectModulePreferences();

// Writes everything to the user's preferences file; after the modules have gone, since they store settings on
// their way out.
Status SavePreferences();

// Begins with the settings of a new installation, and leaves the stored ones as they are; before modules are
// loaded.
void LeavePreferencesAlone();

// Operations that modules get too: Core/API/Preferences.h tells what they do.
PrefResourceRef GetPrefResource(OwnerCode type, int32_t number);
PrefResourceRef NewPrefResource(OwnerCode type, int32_t number);
void RemovePrefResource(PrefResourceRef entry);
int32_t GetPrefResourceSize(PrefResourceRef entry);
Status SetPrefResourceSize(PrefResourceRef entry, int32_t size);
void* GetPrefResourcePtr(PrefResourceRef entry);

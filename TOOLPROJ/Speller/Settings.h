// The module's records in the host's preferences.
#pragma once

#include "Core/API/SpellerSuite.h"

constexpr int32_t kDictionarySettingsRecord = 0, kOptionsRecord = 1, kReplacementsRecord = 2;

// False when there is none of that size.
bool ReadSettingsRecord(int32_t id, void* data, int32_t size);
bool WriteSettingsRecord(int32_t id, const void* data, int32_t size);
void RemoveSettingsRecord(int32_t id);

struct AutoCorrectOptions {
    uint8_t twoInitialCapitals = 0, capitalizeSentences = 0, capitalizeDayNames = 0, correctCapsLock = 0;
    uint8_t replaceAsYouType = 1;
};
static_assert(sizeof(AutoCorrectOptions) == 5);
AutoCorrectOptions ReadAutoCorrectOptions();

// The open dictionaries.
#pragma once

#include "Core/API/Types.h"
#include "TOOLPROJ/kits/dictionary/Engine.h"

// Null while none is open.
DictionaryEngine* Dictionary();

inline bool IsMisspelled(std::string_view word) {
    return !word.empty() && Dictionary()->LookupWord(word) < 0;
}

// Asks the user for files that can't be found; tells of those that can't be used.
bool OpenDictionariesWithAlert();
// Saves the user's words.
void CloseDictionaries();

// The open dictionaries.
#pragma once

#include "Core/API/Types.h"
#include "TOOLPROJ/kits/dictionary/Engine.h"

// Null while none is open.
DictionaryEngine* Dictionary();

inline bool IsMisspelled(std::string_view word) {
    return !word.empty() && Dictionary()->LookupWord(word) < 0;
}

// For a misspelled word, both as texts have them.
std::vector<std::string> SuggestionsFor(std::string_view word);

// Asks the user for files that can't be found, and tells of those that can't be used. Where nothing was
// chosen yet and the usual dictionary is there, it is opened when a word is first looked up: most work needs
// none.
bool ProvideDictionaries();
// Words are read from the file from then on.
void FreeDictionaryMemory();
// Saves the user's words.
void CloseDictionaries();

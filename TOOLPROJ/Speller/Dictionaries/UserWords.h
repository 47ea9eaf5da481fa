// The words that the user adds or ignores.
#pragma once

#include <optional>
#include <string>

// Both answer an AddWordResult, or none for a word with a two-byte character; and tell the user of a refusal.
std::optional<int> AddUserWord(const std::string& word);
std::optional<int> IgnoreWord(const std::string& word);

void RunUserWordsDialog();

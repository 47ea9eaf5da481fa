// Makes dictionary files from a list of words.
#pragma once

#include <string>
#include <vector>

// The lines of a file, with plain letters for accented ones, and the usual abbreviations. Words with yet
// other characters are left out.
std::vector<std::string> ReadWordList(const std::string& path);

// The bytes of the files.
std::string MakeMainDictionary(const std::vector<std::string>& words);
std::string MakeEmptyUserDictionary();

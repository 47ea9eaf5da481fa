// Makes dictionary files from a list of words.
#pragma once

#include <string>
#include <vector>

// The lines of a file. Words with other than ASCII characters are left out, since no scanner hands them over
// whole.
std::vector<std::string> ReadWordList(const std::string& path);

// The bytes of the files.
std::string MakeMainDictionary(const std::vector<std::string>& words);
std::string MakeEmptyUserDictionary();

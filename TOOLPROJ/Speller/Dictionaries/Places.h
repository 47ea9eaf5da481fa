// Where the two dictionaries are: as stored, by default, by the registry, or as the user chooses.
#pragma once

#include "TOOLPROJ/Speller/Texts.h"

#include <optional>
#include <string>

struct DictionaryPaths {
    std::string main, user;
};

// Whether no paths are stored, and the default dictionary is there.
bool HasOnlyUsualDictionary();
// The stored paths, or else the default ones.
std::optional<DictionaryPaths> LoadDictionarySettings();
// None when a file is missing. The user's is made from the template when it isn't there yet.
std::optional<DictionaryPaths> DefaultDictionarySettings();
// Paths that are too long for the record remove it.
void SaveDictionarySettings(const DictionaryPaths& paths);

// A dictionary in the folder of that name below one of the registry's; empty when there is none.
std::string LocateDictionaryFile(TextId folderName);
// Empty when the user cancels.
std::string ChooseDictionaryFile(TextId prompt);

// The host's specification of a path, as long as it lives.
class FileAt {
public:
    explicit FileAt(const std::string& path);
    FileAt(const FileAt&) = delete;
    FileAt& operator=(const FileAt&) = delete;
    ~FileAt();

    operator const FileSpec*() const { return spec; } // null without memory

private:
    FileSpec* spec = nullptr;
};

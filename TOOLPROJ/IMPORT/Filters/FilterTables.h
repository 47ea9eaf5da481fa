// The formats that the module knows, and which filter library reads each.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

struct FilterTableRow {
    const char* shortName;
    const char* pattern;
    const char* filterFile;
    int32_t textId;
    const char* macTypes = "";
    int32_t formatKind = 1;
    bool notRegistered = false; // serves identification and requests by row only

    bool Is(std::string_view name) const { return name == shortName; }
};

constexpr int32_t kNoRow = -1;

int32_t FilterRowCount();
const FilterTableRow& GetFilterRow(int32_t row);

// The first row of that name, or kNoRow. The second asks for its filter too.
int32_t FindFilterRow(std::string_view shortName);
int32_t FindInstalledRow(std::string_view shortName);

// Ends with a backslash. Empty when the host can't tell its own folder: then nothing counts as installed.
std::string GetFilterFolder();
std::string GetSupportLibraryName();
std::vector<std::string> FilesInFilterFolder();
bool Holds(const std::vector<std::string>& files, const std::string& file); // in whatever case

// The row that reads a file, by what the identifier says of its contents; kNoRow when there is none.
int32_t IdentifyFile(const char* path);

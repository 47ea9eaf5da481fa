#include "Platform/Windows/HandleTable.h"
#include "Platform/Windows/Kernel.h"
#include "Platform/Windows/Kernel/Paths.h"

#include <algorithm>
#include <cstring>
#include <dirent.h>
#include <string>
#include <sys/stat.h>
#include <unistd.h>

namespace {
struct Search {
    std::string folder; // ends with a slash, or is empty
    std::vector<std::string> names;
    size_t next = 0;
};

HandleTable<Search> searches(0x24);

FILETIME ToFileTime(const timespec& time) {
    constexpr uint64_t kSecondsFrom1601To1970 = 11644473600;
    const uint64_t value =
        (uint64_t(time.tv_sec) + kSecondsFrom1601To1970) * 10'000'000 + uint64_t(time.tv_nsec) / 100;
    return {DWORD(value), DWORD(value >> 32)};
}

DWORD AttributesOf(const std::string& name, const struct stat& info) {
    DWORD attributes = 0;
    if (S_ISDIR(info.st_mode)) attributes |= FILE_ATTRIBUTE_DIRECTORY;
    if (!(info.st_mode & S_IWUSR)) attributes |= FILE_ATTRIBUTE_READONLY;
    if (name[0] == '.' && name != "." && name != "..") attributes |= FILE_ATTRIBUTE_HIDDEN;
    return attributes ? attributes : FILE_ATTRIBUTE_NORMAL;
}

// Whether a name fits a pattern in which * stands for any text and ? for any character.
bool Fits(const char* name, const char* pattern) {
    if (*pattern == '*') return Fits(name, pattern + 1) || (*name && Fits(name + 1, pattern));
    if (!*name || !*pattern) return *name == *pattern;
    return (*pattern == '?' || std::tolower(uint8_t(*name)) == std::tolower(uint8_t(*pattern))) &&
           Fits(name + 1, pattern + 1);
}

// The names in a folder that fit the pattern; "*.*" fits names without a dot too.
std::vector<std::string> NamesLike(const std::string& folder, const std::string& pattern) {
    if (pattern.find_first_of("*?") == pattern.npos) return {pattern}; // there or not
    std::vector<std::string> names;
    DIR* directory = opendir(folder.empty() ? "." : folder.c_str());
    while (const dirent* entry = directory ? readdir(directory) : nullptr)
        if (pattern == "*.*" || Fits(entry->d_name, pattern.c_str())) names.push_back(entry->d_name);
    if (directory) closedir(directory);
    std::sort(names.begin(), names.end());
    return names;
}
} // namespace

HANDLE FindFirstFileA(const char* pattern, WIN32_FIND_DATAA* found) {
    const std::string path = NativePath(pattern);
    const size_t nameStart = path.rfind('/') + 1;
    auto search = std::make_unique<Search>();
    search->folder = path.substr(0, nameStart);
    search->names = NamesLike(search->folder, path.substr(nameStart));

    const HANDLE handle(searches.Add(std::move(search)));
    if (FindNextFileA(handle, found)) return handle;
    FindClose(handle);
    SetLastError(ERROR_FILE_NOT_FOUND);
    return INVALID_HANDLE_VALUE;
}

BOOL FindNextFileA(HANDLE handle, WIN32_FIND_DATAA* found) {
    Search* search = searches.Find(handle.Number());
    if (!search) {
        SetLastError(ERROR_INVALID_HANDLE);
        return FALSE;
    }
    while (search->next < search->names.size()) {
        const std::string& name = search->names[search->next++];
        const std::string shown = ModuleText(name);
        struct stat info;
        // A file may have gone since, and a longer name than the record holds would name another file.
        if (stat((search->folder + name).c_str(), &info) != 0 || shown.size() >= sizeof found->cFileName)
            continue;
        *found = {};
        found->dwFileAttributes = AttributesOf(name, info);
        found->ftCreationTime = ToFileTime(info.st_ctim);
        found->ftLastAccessTime = ToFileTime(info.st_atim);
        found->ftLastWriteTime = ToFileTime(info.st_mtim);
        found->nFileSizeHigh = DWORD(uint64_t(info.st_size) >> 32);
        found->nFileSizeLow = DWORD(info.st_size);
        shown.copy(found->cFileName, shown.size());
        return TRUE;
    }
    SetLastError(ERROR_NO_MORE_FILES);
    return FALSE;
}

BOOL FindClose(HANDLE search) {
    return searches.Remove(search.Number()) != nullptr;
}

DWORD GetCurrentDirectoryA(DWORD size, char* path) {
    char* folder = getcwd(nullptr, 0);
    const std::string text = folder ? ModuleText(folder) : "";
    std::free(folder);
    if (text.size() >= size) return DWORD(text.size()) + 1;
    path[text.copy(path, text.size())] = 0;
    return DWORD(text.size());
}

#include "Platform/Windows/HandleTable.h"
#include "Platform/Windows/Kernel.h"
#include "Platform/Windows/Kernel/Profile.h"

#include <algorithm>
#include <string>
#include <strings.h>

using kernel::Profile;

namespace {
constexpr char kRegistryFile[] = "registry.ini";

HandleTable<std::string> keys(0x25); // their whole paths

// A key exists when values stand under it or under a key below it.
bool KeyExists(const std::string& path) {
    const std::vector<std::string> sections = Profile(kRegistryFile).Sections();
    return std::any_of(sections.begin(), sections.end(), [&](const std::string& section) {
        return strncasecmp(section.c_str(), path.c_str(), path.size()) == 0 &&
               (section.size() == path.size() || section[path.size()] == '\\');
    });
}

std::string PathOf(HKEY key) {
    if (key == HKEY_CLASSES_ROOT) return "HKEY_CLASSES_ROOT";
    if (key == HKEY_CURRENT_USER) return "HKEY_CURRENT_USER";
    if (key == HKEY_LOCAL_MACHINE) return "HKEY_LOCAL_MACHINE";
    const std::string* path = keys.Find(key.Number());
    return path ? *path : std::string();
}
} // namespace

LONG RegOpenKeyExA(HKEY parent, const char* name, DWORD, DWORD, HKEY* key) {
    std::string path = PathOf(parent);
    if (path.empty()) return ERROR_INVALID_HANDLE;
    if (name && name[0]) path += '\\' + std::string(name);
    if (!KeyExists(path)) return ERROR_FILE_NOT_FOUND;
    *key = HKEY(keys.Add(std::make_unique<std::string>(path)));
    return ERROR_SUCCESS;
}

LONG RegQueryValueExA(HKEY key, const char* name, DWORD*, DWORD* type, BYTE* data, DWORD* size) {
    const std::string path = PathOf(key);
    if (path.empty()) return ERROR_INVALID_HANDLE;
    const std::optional<std::string> value = Profile(kRegistryFile).Value(path, name);
    if (!value) return ERROR_FILE_NOT_FOUND;

    const DWORD room = size ? *size : 0;
    const DWORD needed = DWORD(value->size()) + 1;
    if (type) *type = REG_SZ;
    if (size) *size = needed;
    if (!data) return ERROR_SUCCESS;
    if (room < needed) return ERROR_MORE_DATA;
    std::copy_n(value->c_str(), needed, data);
    return ERROR_SUCCESS;
}

LONG RegCloseKey(HKEY key) {
    keys.Remove(key.Number());
    return ERROR_SUCCESS;
}

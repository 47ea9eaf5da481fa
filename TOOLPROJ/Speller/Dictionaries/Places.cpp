#include "TOOLPROJ/Speller/Dictionaries/Places.h"

#include "Core/API/HostServices.h"
#include "Platform/Windows/Kernel.h"
#include "Platform/Windows/Modules.h"
#include "TOOLPROJ/Speller/Settings.h"

#include <cstring>

namespace {
constexpr size_t kPathRoom = 260;

struct DictionarySettings {
    struct Slot {
        int32_t folderReferences[2];
        char path[64];

        std::string Path() const { return {path, strnlen(path, sizeof path - 1)}; }
        bool SetPath(const std::string& text) { return text.copy(path, sizeof path) < sizeof path; }
    };
    Slot main, unused1[3], user, unused5[7];
};
static_assert(sizeof(DictionarySettings) == 864 && offsetof(DictionarySettings, user) == 288);

const FileSystemSuite& Files() {
    return *hostGlobals->hostServices->files;
}

std::string Text(TextId id) {
    return LoadResString(id).GetResString();
}

// The name of the first file that matches; empty when none does.
std::string FirstMatch(const std::string& pattern) {
    WIN32_FIND_DATAA found;
    const HANDLE search =
        pattern.size() < kPathRoom ? FindFirstFileA(pattern.c_str(), &found) : INVALID_HANDLE_VALUE;
    if (search == INVALID_HANDLE_VALUE) return "";
    FindClose(search);
    return found.cFileName;
}

bool Exists(const std::string& path) {
    return !FirstMatch(path).empty();
}

int16_t FileCopyCallback(int32_t done, int32_t total) {
    host->NotifyFileCopy(total, done);
    return 0;
}

std::string UserFileName() {
    char name[kPathRoom] = {};
    DWORD size = sizeof name;
    WNetGetUserA("", name, &size);
    return std::string(name) + ".DIC";
}

// Empty when the key or the value is missing.
std::string RegistryFolder(const char* keyName, const char* valueName) {
    HKEY key;
    if (RegOpenKeyExA(HKEY_CURRENT_USER, keyName, 0, KEY_QUERY_VALUE, &key) != 0) return "";
    char folder[kPathRoom + 1] = {};
    DWORD size = kPathRoom;
    const LONG status =
        RegQueryValueExA(key, valueName, nullptr, nullptr, reinterpret_cast<BYTE*>(folder), &size);
    RegCloseKey(key);
    return status == 0 ? folder : "";
}
} // namespace

FileAt::FileAt(const std::string& path) {
    if (Files().NewFileSpec(&spec) == kNoError) Files().SetFileSpecPath(spec, path.c_str());
}

FileAt::~FileAt() {
    if (spec) Files().DisposeFileSpec(spec);
}

// A dictionary in the folder of the user's settings is stored without that, so that a copy of the folder has
// its own.
static std::string UserFolder() {
    char folder[kPathRoom];
    return host->GetUserDictionaryFolder(folder, kPathRoom) ? folder : "";
}

// Empty when the host has no folder for it.
static std::string UsualMainFile() {
    char folder[kPathRoom];
    return host->GetMainDictionaryFolder(folder, kPathRoom) ? folder + Text(kTextMainFile) : "";
}

bool HasOnlyUsualDictionary() {
    DictionarySettings stored;
    const std::string main = UsualMainFile();
    return !ReadSettingsRecord(kDictionarySettingsRecord, &stored, sizeof stored) && !main.empty() &&
           Exists(main);
}

std::optional<DictionaryPaths> LoadDictionarySettings() {
    DictionarySettings stored;
    if (!ReadSettingsRecord(kDictionarySettingsRecord, &stored, sizeof stored))
        return DefaultDictionarySettings();
    const std::string user = stored.user.Path();
    return DictionaryPaths{stored.main.Path(), user.starts_with('\\') ? UserFolder() + user : user};
}

std::optional<DictionaryPaths> DefaultDictionarySettings() {
    char userFolder[kPathRoom];
    DictionaryPaths paths{UsualMainFile(), ""};
    if (paths.main.empty() || !Exists(paths.main) || !host->GetUserDictionaryFolder(userFolder, kPathRoom))
        return {};
    paths.user = userFolder + ("\\" + UserFileName());
    if (!Exists(paths.user)) {
        const FileAt source(userFolder + Text(kTextTemplateFile)), copy(paths.user);
        if (source && copy) Files().CopyHostFile(source, copy, FileCopyCallback, 0);
        if (!Exists(paths.user)) return {};
    }
    SaveDictionarySettings(paths);
    return paths;
}

void SaveDictionarySettings(const DictionaryPaths& paths) {
    DictionarySettings settings{};
    const std::string folder = UserFolder() + '\\';
    const std::string user =
        paths.user.starts_with(folder) ? paths.user.substr(folder.size() - 1) : paths.user;
    if (settings.main.SetPath(paths.main) && settings.user.SetPath(user))
        WriteSettingsRecord(kDictionarySettingsRecord, &settings, sizeof settings);
    else
        RemoveSettingsRecord(kDictionarySettingsRecord);
}

std::string LocateDictionaryFile(TextId folderName) {
    constexpr const char* kPlaces[][2] = {{"Software\\Kestro\\Orvane 5\\Dictionaries", "Dict_Dir"},
                                          {"Software\\Kestro\\Orvane 5\\User", "User_Dir"}};
    for (const auto& [key, value] : kPlaces) {
        const std::string above = RegistryFolder(key, value);
        if (above.empty()) break;
        const std::string folder = above + '\\' + Text(folderName);
        if (const std::string name = FirstMatch(folder + Text(kTextFilePattern)); !name.empty())
            return folder + '\\' + name;
    }
    return "";
}

std::string ChooseDictionaryFile(TextId prompt) {
    char folder[kPathRoom] = {}, path[kPathRoom] = {}, filter[kPathRoom] = {};
    GetCurrentDirectoryA(sizeof folder, folder);
    LoadStringA(moduleInstance, prompt == kTextChooseMain ? kTextMainFilter : kTextUserFilter, filter,
                sizeof filter - 1);
    const std::string title =
        Text(prompt) + " (" + Text(prompt == kTextChooseMain ? kTextDefaultMain : kTextDefaultUser) + ')';
    return host->RunOpenFileDialog(nullptr, folder, path, title.c_str(), filter, nullptr) ? path : "";
}

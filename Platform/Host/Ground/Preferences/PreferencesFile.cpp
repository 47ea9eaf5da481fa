#include "Platform/Host/Ground/Preferences/PreferencesFile.h"

#include "Platform/Host/Ground/Files/FileWriter.h"
#include "Platform/Windows/Kernel/Paths.h"

#include <algorithm>
#include <cstring>
#include <fstream>
#include <sstream>

namespace {
constexpr char kSignature[] = "Orvane preferences 1\n";

struct EntryHeader {
    OwnerCode type;
    int32_t number;
    uint32_t isModuleData;
    uint32_t size; // of the bytes that follow
};

// FNV-1a, the last thing in the file.
uint64_t Checksum(std::string_view bytes) {
    uint64_t sum = 0xcbf29ce484222325;
    for (const char byte : bytes) sum = (sum ^ uint8_t(byte)) * 0x100000001b3;
    return sum;
}

template <class T> void Append(std::string& file, const T& value) {
    file.append(reinterpret_cast<const char*>(&value), sizeof value);
}

template <class T> bool Take(std::string_view& file, T* value) {
    if (file.size() < sizeof *value) return false;
    std::memcpy(value, file.data(), sizeof *value);
    file.remove_prefix(sizeof *value);
    return true;
}

bool ReadEntries(std::string_view file, std::vector<StoredPreference>* preferences) {
    while (!file.empty()) {
        EntryHeader header;
        if (!Take(file, &header) || header.size > file.size()) return false;
        preferences->push_back(
            {header.type, header.number, header.isModuleData != 0, std::string(file.substr(0, header.size))});
        file.remove_prefix(header.size);
    }
    return true;
}

// False when there is none; a folder or a bad disk gives an empty content.
bool ReadFile(const std::string& path, std::string* content) {
    std::ifstream stream(path, std::ios::binary);
    if (!stream) return false;
    std::ostringstream bytes;
    bytes << stream.rdbuf();
    *content = bytes.str();
    return true;
}

Status WritePreferencesFile(const std::string& path, const std::vector<StoredPreference>& preferences) {
    std::string file = kSignature;
    for (const StoredPreference& entry : preferences) {
        Append(file, EntryHeader{entry.type, entry.number, entry.isModuleData, uint32_t(entry.bytes.size())});
        file += entry.bytes;
    }
    Append(file, Checksum(file));
    FileWriter writer;
    Status status = writer.Open(path);
    if (!status) status = writer.Write(file.data(), file.size());
    return status ? status : writer.Finish();
}

bool HaveOneName(const StoredPreference& a, const StoredPreference& b) {
    return a.type == b.type && a.number == b.number;
}

// The entry of that name; null when there is none.
template <class Entries> auto* Find(Entries& entries, const StoredPreference& entry) {
    const auto found =
        std::ranges::find_if(entries, [&](const auto& each) { return HaveOneName(each, entry); });
    return found == entries.end() ? nullptr : &*found;
}
} // namespace

std::string PreferencesPath() {
    return SettingsFolder() + "preferences";
}

bool ReadPreferencesFile(const std::string& path, std::vector<StoredPreference>* preferences) {
    preferences->clear();
    std::string file;
    if (!ReadFile(path, &file)) return true;

    uint64_t checksum;
    if (!file.starts_with(kSignature) || file.size() < sizeof kSignature - 1 + sizeof checksum) return false;
    const std::string_view checked(file.data(), file.size() - sizeof checksum);
    std::memcpy(&checksum, checked.end(), sizeof checksum);
    return checksum == Checksum(checked) && ReadEntries(checked.substr(sizeof kSignature - 1), preferences);
}

Status ChangePreferencesFile(const std::string& path, const std::vector<StoredPreference>& asRead,
                             const std::vector<StoredPreference>& asLeft) {
    // Most runs change nothing, and some may write nowhere.
    if (asLeft == asRead) return kNoError;
    std::vector<StoredPreference> present;
    if (!ReadPreferencesFile(path, &present)) present = asRead;
    for (const StoredPreference& entry : asRead)
        if (!Find(asLeft, entry))
            std::erase_if(present, [&](const auto& other) { return HaveOneName(other, entry); });
    for (const StoredPreference& entry : asLeft) {
        if (const StoredPreference* const before = Find(asRead, entry); before && *before == entry) continue;
        if (StoredPreference* const stored = Find(present, entry))
            *stored = entry;
        else
            present.push_back(entry);
    }
    return WritePreferencesFile(path, present);
}

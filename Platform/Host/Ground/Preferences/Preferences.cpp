#include "Platform/Host/Ground/Preferences/Preferences.h"

#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/Preferences/MacroLibrary.h"
#include "Platform/Host/Ground/Preferences/PreferencesFile.h"
#include "Platform/Host/Ground/Preferences/ScriptOptions.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Streams/Streams.h"
#include "Platform/Host/Ground/Tools/Modules.h"
#include "Platform/Host/Ground/Tools/Suites.h"
#include "Platform/Windows/Kernel/Paths.h"

#include <cstdio>
#include <cstring>
#include <map>
#include <pwd.h>
#include <unistd.h>

namespace {
struct Entry {
    OwnerCode type;
    int32_t number;
    AnyBlock data;
    std::string moduleData; // as its module wrote it; stands for the data until it is read back
};

struct Preferences {
    bool isStored = AreSettingsKept();
    bool isLoaded = !isStored;
    int32_t latest = 0;
    std::vector<StoredPreference> asRead;
    std::map<int32_t, Entry> entries; // by their reference

    ~Preferences() {
        for (const auto& [reference, entry] : entries) DisposeBlock(entry.data);
    }

    PrefResourceRef Add(Entry entry) {
        entries.emplace(++latest, std::move(entry));
        return {latest};
    }
};

void Load(Preferences& preferences) {
    const std::string path = PreferencesPath();
    std::vector<StoredPreference> stored;
    if (!ReadPreferencesFile(path, &stored)) {
        const std::string kept = path + ".damaged";
        std::rename(path.c_str(), kept.c_str());
        const std::string message = "The preferences file is damaged, so the settings are those of a new "
                                    "installation. It was kept as " +
                                    kept + ".";
        ShowNotice(message.c_str(), "OK");
        return;
    }
    preferences.asRead = stored;
    for (const StoredPreference& entry : stored) {
        AnyBlock data;
        const std::string& bytes = entry.bytes;
        if (entry.isModuleData) {
            preferences.Add({entry.type, entry.number, nullptr, bytes});
        } else if (bytes.empty() || NewBlock(&data, int64_t(bytes.size())) == kNoError) {
            MoveBytes(bytes.data(), data, int64_t(bytes.size()));
            preferences.Add({entry.type, entry.number, data, {}});
        }
    }
}

Preferences& All() {
    auto& preferences = State<Preferences>();
    if (!preferences.isLoaded) {
        preferences.isLoaded = true;
        Load(preferences);
    }
    return preferences;
}

Entry* Find(PrefResourceRef reference) {
    auto& entries = All().entries;
    const auto found = entries.find(reference.value);
    return found == entries.end() ? nullptr : &found->second;
}
} // namespace

PrefResourceRef GetPrefResource(OwnerCode type, int32_t number) {
    for (const auto& [reference, entry] : All().entries)
        if (entry.type == type && entry.number == number) return {reference};
    return {};
}

PrefResourceRef NewPrefResource(OwnerCode type, int32_t number) {
    RemovePrefResource(GetPrefResource(type, number));
    return All().Add({type, number, nullptr, {}});
}

void RemovePrefResource(PrefResourceRef reference) {
    Entry* const entry = Find(reference);
    if (!entry) return;
    DisposeBlock(entry->data);
    All().entries.erase(reference.value);
}

int32_t GetPrefResourceSize(PrefResourceRef reference) {
    const Entry* const entry = Find(reference);
    return entry ? GetBlockSize(entry->data) : 0;
}

Status SetPrefResourceSize(PrefResourceRef reference, int32_t size) {
    Entry* const entry = Find(reference);
    if (!entry || size < 0) return kBadParameter;
    if (size == 0) {
        DisposeBlock(entry->data);
        entry->data = nullptr;
        return kNoError;
    }
    const int32_t before = GetBlockSize(entry->data);
    const Status status = ResizeBlock(&entry->data, size);
    if (!status) ZeroBytes(static_cast<char*>(static_cast<void*>(entry->data)) + before, size - before);
    return status;
}

void* GetPrefResourcePtr(PrefResourceRef reference) {
    const Entry* const entry = Find(reference);
    return entry ? entry->data : AnyBlock();
}

// Has a module write its own record; false when it has none of that number.
static bool AskModule(int16_t toolIndex, int32_t number, std::string* bytes) {
    PrefDataSize size{number, 0};
    CallTool(toolIndex, nullptr, kMsgGetPrefDataSize, &size);
    if (!size.size) return false;

    Block<char> written;
    PrefData data{number, {}, 0, 0};
    if (NewBlockStream(&data.stream, &written)) return false;
    CallTool(toolIndex, nullptr, kMsgWritePrefData, &data);
    CloseOutputFile(data.stream, kNoError);
    DisposeFileReference(data.stream);
    const bool isDone = data.answered && data.done;
    if (isDone) bytes->assign(written, size_t(GetBlockSize(written)));
    DisposeBlock(written);
    return isDone;
}

static Status GetRegisteredUserName(char* name, int32_t size) {
    const passwd* const user = getpwuid(getuid());
    const std::string full = user ? ModuleText({user->pw_gecos, std::strcspn(user->pw_gecos, ",")}) : "";
    if (full.empty() || int64_t(full.size()) >= size) return kBadParameter;
    name[full.copy(name, full.size())] = 0;
    return kNoError;
}

// The entries as they are now, since modules change them while they are asked.
static std::vector<PrefResourceRef> AllReferences() {
    std::vector<PrefResourceRef> references;
    for (const auto& [reference, entry] : All().entries) references.push_back({reference});
    return references;
}

void ReadModulePreferences() {
    for (const PrefResourceRef reference : AllReferences()) {
        Entry* entry = Find(reference);
        if (!entry || entry->moduleData.empty()) continue;
        const std::string bytes = entry->moduleData;
        PrefData data{entry->number, {}, 0, 0};
        if (OpenMemoryInputStream(&data.stream, bytes.data(), uint32_t(bytes.size()))) continue;
        CallTool(FindToolIndex(entry->type), nullptr, kMsgReadPrefData, &data);
        CloseInputFile(data.stream);
        entry = Find(reference);
        if (entry && data.answered) entry->moduleData.clear();
    }
}

void CollectModulePreferences() {
    for (const PrefResourceRef reference : AllReferences()) {
        const Entry* const entry = Find(reference);
        std::string bytes;
        if (!entry || !AskModule(FindToolIndex(entry->type), entry->number, &bytes)) continue;
        if (Entry* const asked = Find(reference)) asked->moduleData = bytes;
    }
}

void LeavePreferencesAlone() {
    State<Preferences>().isLoaded = true;
    State<Preferences>().isStored = false;
}

Status SavePreferences() {
    if (!State<Preferences>().isStored) return kNoError;
    std::vector<StoredPreference> stored;
    for (const auto& [reference, entry] : All().entries) {
        const Block<char> data = entry.data;
        const bool isModuleData = !entry.moduleData.empty();
        stored.push_back({entry.type, entry.number, isModuleData, entry.moduleData});
        if (data && !isModuleData) stored.back().bytes.assign(data, size_t(GetBlockSize(data)));
    }
    return ChangePreferencesFile(PreferencesPath(), State<Preferences>().asRead, stored);
}

void BuildPreferences(HostProcs& procs) {
    BuildScriptOptions(procs);
    BuildMacroLibrary();
    procs.GetPrefResource = GetPrefResource;
    procs.NewPrefResource = NewPrefResource;
    procs.RemovePrefResource = RemovePrefResource;
    procs.SetPrefResourceSize = SetPrefResourceSize;
    procs.GetPrefResourceSize = GetPrefResourceSize;
    procs.GetPrefResourcePtr = GetPrefResourcePtr;

    auto& user = HostSuite<RegisteredUserSuite>("KTR ZV Reg User Suite", 1);
    user.GetRegisteredUserName = GetRegisteredUserName;
}

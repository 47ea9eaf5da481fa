#include "Platform/Host/Ground/Tools/Modules.h"

#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Build.h"
#include "Platform/Host/Ground/Tools/Suites.h"
#include "Platform/Windows/Modules.h"

#include <algorithm>
#include <cstring>
#include <dlfcn.h>
#include <filesystem>

namespace {
struct LoadedModule {
    HMODULE library;
    ModuleEntry entry = nullptr;
    const void* base = nullptr; // where the library lies
    OwnerCode code = 0;
    std::string name, file;
};

constexpr size_t kRoomForModules = 256;

std::vector<void (*)(int16_t toolIndex)> droppers;

struct Modules {
    // Index 0 stays free: it means "no module" wherever modules keep an index.
    std::vector<LoadedModule> loaded{1};
};

LoadedModule* FindModule(int16_t toolIndex) {
    auto& loaded = State<Modules>().loaded;
    const size_t place = size_t(toolIndex);
    return toolIndex > 0 && place < loaded.size() && loaded[place].entry ? &loaded[place] : nullptr;
}

const void* LibraryBase(const void* address) {
    Dl_info info;
    return dladdr(address, &info) ? info.dli_fbase : nullptr;
}

// The bytes of a resource, empty when the module has none of that type and number.
std::string ReadResource(HMODULE library, const char* type, WORD number) {
    const HRSRC resource = FindResourceA(library, MAKEINTRESOURCEA(number), type);
    if (!resource) return {};
    const void* data = LockResource(LoadResource(library, resource));
    return {static_cast<const char*>(data), SizeofResource(library, resource)};
}

std::string ReadName(const LoadedModule& module) {
    char name[128];
    for (const UINT id : {1, 100})
        if (LoadStringA(module.library, id, name, sizeof name)) return name;
    return module.file;
}

// What is wrong with a module, empty when it can be used; fills in what is known of it.
std::string Examine(LoadedModule& module) {
    constexpr size_t kToolListSize = 28;
    constexpr char kInterface[] = "\x00\x07\x00\x00\x20";

    const std::string list = ReadResource(module.library, "TLST", 1);
    const std::string version = ReadResource(module.library, "ZVER", 1);
    module.entry = reinterpret_cast<ModuleEntry>(GetProcAddress(module.library, "stdtool"));
    if (!module.entry || list.size() != kToolListSize || version.size() != sizeof kInterface - 1)
        return "it isn't a tool module";
    if (std::memcmp(version.data(), kInterface, version.size()) > 0) return "it needs a newer application";

    const char code[5] = {list[0], list[1], list[2], list[3], 0};
    module.code = FourCC(code);
    if (FindToolIndex(module.code) > 0) return "another module has its tool code";
    return {};
}
} // namespace

int16_t FindToolIndex(OwnerCode code) {
    const auto& loaded = State<Modules>().loaded;
    const auto found = std::find_if(loaded.begin() + 1, loaded.end(), [code](const LoadedModule& module) {
        return module.entry && module.code == code;
    });
    return found == loaded.end() ? int16_t(-1) : int16_t(found - loaded.begin());
}

ToolRecord* GetToolEntry(int16_t toolIndex) {
    return FindModule(toolIndex) ? &hostGlobals->toolRecords[toolIndex] : nullptr;
}

int32_t CallTool(int16_t toolIndex, void* auxData, uint32_t message, void* params) {
    const LoadedModule* module = FindModule(toolIndex);
    if (!module) return -1;

    ToolRecord& record = hostGlobals->toolRecords[toolIndex];
    ToolCall call{};
    call.privateData = record.privateData;
    call.auxData = auxData;
    module->name.copy(call.toolName, sizeof call.toolName - 1);
    call.params = params;
    call.message = message;
    call.toolIndex = toolIndex;
    call.hostGlobals = hostGlobals;
    call.hostProcs = host;
    const AnyBlock before = call.privateData;
    const int32_t result = module->entry(&call);
    // A module that left the word alone may have changed its record meanwhile.
    if (call.privateData != before) record.privateData = call.privateData;
    return result;
}

static Status ResizeToolData(int16_t toolIndex, int32_t size) {
    ToolRecord* record = GetToolEntry(toolIndex);
    return record ? ResizeZeroed(record->privateData, size) : Status(-1);
}

static void* GetToolData(int16_t toolIndex) {
    const ToolRecord* record = GetToolEntry(toolIndex);
    return record ? record->privateData : nullptr;
}

// A module that put procedures of its own into the host's table may not have taken them back.
static void RestoreProcedures(int16_t toolIndex) {
    static_assert(sizeof(HostProcs) % sizeof(void*) == 0);
    constexpr size_t kEntries = sizeof(HostProcs) / sizeof(void*);
    void* now[kEntries];
    void* built[kEntries];
    std::memcpy(now, static_cast<void*>(host), sizeof now);
    std::memcpy(built, static_cast<const void*>(&BuiltProcs()), sizeof built);
    for (size_t i = 0; i < kEntries; ++i)
        if (now[i] != built[i] && ModuleOfProcedure(now[i]) == toolIndex) now[i] = built[i];
    std::memcpy(static_cast<void*>(host), now, sizeof now);
}

static int16_t Add(LoadedModule module) {
    if (!hostGlobals->toolRecords)
        hostGlobals->toolRecords = AllocateBlock(kRoomForModules * sizeof(ToolRecord), kMovableZeroed);
    module.base = LibraryBase(reinterpret_cast<const void*>(module.entry));
    auto& loaded = State<Modules>().loaded;
    loaded.push_back(std::move(module));
    return int16_t(loaded.size() - 1);
}

int16_t AddModule(OwnerCode code, ModuleEntry entry) {
    LoadedModule module;
    module.code = code;
    module.entry = entry;
    return Add(std::move(module));
}

int16_t LoadModule(const std::string& path, std::string& problem) {
    LoadedModule module;
    problem.clear();
    module.library = LoadLibraryA(path.c_str());
    if (!module.library) {
        problem = GetModuleLoadError();
        if (problem.ends_with('.')) problem.pop_back();
    } else if (State<Modules>().loaded.size() == kRoomForModules) {
        problem = "there are too many modules";
    } else {
        problem = Examine(module);
    }
    if (!problem.empty()) {
        if (module.library) FreeLibrary(module.library);
        return 0;
    }
    module.file = std::filesystem::path(path).stem().string();
    module.name = ReadName(module);
    return Add(std::move(module));
}

std::vector<int16_t> LoadedModules() {
    std::vector<int16_t> indexes;
    for (size_t i = 1; i < State<Modules>().loaded.size(); ++i)
        if (FindModule(int16_t(i))) indexes.push_back(int16_t(i));
    return indexes;
}

HINSTANCE ModuleInstance(int16_t toolIndex) {
    const LoadedModule* module = FindModule(toolIndex);
    return module ? module->library : HINSTANCE();
}

OwnerCode ModuleCode(int16_t toolIndex) {
    const LoadedModule* module = FindModule(toolIndex);
    return module ? module->code : 0;
}

std::string ModuleName(int16_t toolIndex) {
    const LoadedModule* module = FindModule(toolIndex);
    return module ? module->name : std::string();
}

std::string ModuleFile(int16_t toolIndex) {
    const LoadedModule* module = FindModule(toolIndex);
    return module ? module->file : std::string();
}

int16_t ModuleOfProcedure(const void* procedure) {
    const auto& loaded = State<Modules>().loaded;
    const auto found = std::ranges::find(loaded, LibraryBase(procedure), &LoadedModule::base);
    return int16_t(found == loaded.end() ? 0 : found - loaded.begin());
}

void UnloadModule(int16_t toolIndex) {
    LoadedModule* module = FindModule(toolIndex);
    if (!module) return;
    DropListenersOf(toolIndex);
    DropSuitesOf(module->code);
    for (auto* const drop : droppers) drop(toolIndex);
    RestoreProcedures(toolIndex);
    hostGlobals->toolRecords[toolIndex] = {};
    const HMODULE library = module->library;
    *module = {};
    FreeLibrary(library);
}

void DropAtUnload(void (*drop)(int16_t toolIndex)) {
    if (std::ranges::count(droppers, drop) == 0) droppers.push_back(drop);
}

// The host and its modules are always built alike.
static int32_t DebugValueCheck(int32_t value, int32_t least, int32_t most, int32_t, int32_t) {
    return std::clamp(value, least, most);
}

void BuildModules(ToolProcs& procs) {
    procs.DebugValueCheck = DebugValueCheck;
    procs.FindToolIndex = FindToolIndex;
    procs.GetToolEntry = GetToolEntry;
    procs.CallTool = CallTool;
    procs.ResizeToolData = ResizeToolData;
    procs.GetToolData = GetToolData;
}

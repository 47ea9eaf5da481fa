#include "Platform/Windows/Modules.h"

#include "Platform/Windows/Kernel.h"
#include "Platform/Windows/Kernel/CodePages.h"
#include "Platform/Windows/Kernel/CopyText.h"
#include "Platform/Windows/Kernel/Paths.h"
#include "Platform/Windows/Modules/LibraryFile.h"
#include "Platform/Windows/Modules/OpenFile.h"
#include "Platform/Windows/Modules/ResourceReader.h"
#include "Platform/Windows/Modules/Resources.h"

#include <algorithm>
#include <climits>
#include <cstdlib>
#include <cstring>
#include <deque>
#include <dlfcn.h>
#include <link.h>
#include <vector>

using namespace loader;

namespace {
struct Module {
    std::string path;
    void* library = nullptr; // null for a resource file, and after the module was unloaded
    int uses = 0;
    std::vector<std::byte> file; // of a resource file; the resources of a module lie in the library
    Resources resources;
};

// A module's place never changes: when its file is loaded again it keeps its handle, since the system may
// have kept the library, and with it the module's own variables.
std::deque<Module> modules;
HMODULE beingLoaded;
std::string loadError;

// The upper half of a handle tells the module, the lower half of a resource's handle the resource.
HMODULE HandleOfPlace(size_t place) {
    return HMODULE(uint32_t(place + 1) << 16);
}

Module* FindModule(HANDLE handle) {
    const size_t place = handle.Number() >> 16;
    return place >= 1 && place <= modules.size() && modules[place - 1].uses > 0 ? &modules[place - 1]
                                                                                : nullptr;
}

const Resource* FindResourceByHandle(HANDLE handle) {
    const Module* module = FindModule(handle);
    const size_t number = handle.Number() & 0xFFFF;
    return module && number >= 1 && number <= module->resources.All().size()
               ? &module->resources.All()[number - 1]
               : nullptr;
}

std::string WholePath(const std::string& path) {
    char* whole = realpath(path.c_str(), nullptr);
    const std::string result = whole ? whole : path;
    std::free(whole);
    return result;
}

size_t PlaceFor(const std::string& path) {
    const auto known = std::find_if(modules.begin(), modules.end(),
                                    [&](const Module& module) { return module.path == path; });
    if (known != modules.end()) return size_t(known - modules.begin());
    modules.emplace_back().path = path;
    return modules.size() - 1;
}

HMODULE Fail(const std::string& sentence) {
    loadError = sentence;
    SetLastError(ERROR_FILE_NOT_FOUND);
    return {};
}

// What the system knows of a library that it has loaded.
const link_map* MapOf(void* library) {
    const link_map* map = nullptr;
    dlinfo(library, RTLD_DI_LINKMAP, &map);
    return map;
}

// The system's libraries that a module brings along stay: they keep threads and memory of their own, which
// they don't give back when they are closed.
void KeepSystemLibraries(void* library) {
    const link_map* map = MapOf(library);
    while ((map = map->l_next)) {
        const std::string path = WholePath(map->l_name);
        if (std::ranges::count(modules, path, &Module::path)) continue;
        if (void* kept = dlopen(map->l_name, RTLD_LAZY | RTLD_NOLOAD | RTLD_NODELETE)) dlclose(kept);
    }
}

// Opens the library while its start-up code can ask for its handle; such code may load other modules.
void* Open(const std::string& path, HMODULE handle) {
    const HMODULE outer = beingLoaded;
    beingLoaded = handle;
    void* library = dlopen(path.c_str(), RTLD_NOW | RTLD_LOCAL);
    beingLoaded = outer;
    if (library) KeepSystemLibraries(library);
    return library;
}
} // namespace

HMODULE LoadLibraryA(const char* path) {
    const OpenFile file(NativePath(path));
    if (!file.Problem().empty()) return Fail(file.Problem());
    const std::string whole = file.WholePath();
    const size_t place = PlaceFor(whole);
    Module& module = modules[place];
    if (module.uses > 0) {
        module.uses++;
        return HandleOfPlace(place);
    }

    LoadedSection resources;
    if (!FindLibraryResources(file, resources))
        return Fail("The file " + whole + " is no library, or it is damaged.");

    module.uses = 1; // its start-up code may ask for its file
    module.library = Open(whole, HandleOfPlace(place));
    if (!module.library) {
        module.uses = 0;
        return Fail("The library can't be loaded: " + std::string(dlerror()) + ".");
    }
    const auto* const start = reinterpret_cast<const std::byte*>(MapOf(module.library)->l_addr);
    if (!module.resources.Read({start + resources.address, resources.size})) {
        FreeLibrary(HandleOfPlace(place));
        return Fail("The resources of " + whole + " are damaged.");
    }
    return HandleOfPlace(place);
}

HMODULE AddResourceFile(const char* path) {
    const OpenFile file(NativePath(path));
    if (!file.Problem().empty()) return Fail(file.Problem());
    const std::string whole = file.WholePath();
    const size_t place = PlaceFor(whole);
    Module& module = modules[place];
    if (module.uses == 0) {
        module.file = file.ReadTable<std::byte>(0, file.Size()).value_or(std::vector<std::byte>());
        if (!module.resources.Read(module.file) || module.resources.All().empty())
            return Fail("The file " + whole + " holds no resources, or it is damaged.");
    }
    module.uses++;
    return HandleOfPlace(place);
}

BOOL FreeLibrary(HMODULE handle) {
    Module* module = FindModule(handle);
    if (!module) {
        SetLastError(ERROR_INVALID_HANDLE);
        return FALSE;
    }
    if (module->uses > 1) {
        module->uses--;
        return TRUE;
    }
    // Its closing code runs first, and may still use its resources.
    if (module->library) dlclose(module->library);
    module->library = nullptr;
    module->uses = 0;
    module->resources = {};
    module->file.clear();
    return TRUE;
}

FARPROC GetProcAddress(HMODULE handle, const char* name) {
    const Module* module = FindModule(handle);
    if (!module || !module->library) return nullptr;
    void* address = dlsym(module->library, name);

    // The system also looks into the libraries that this one uses; what they export isn't the module's.
    Dl_info found;
    const bool isOwn = address && dladdr(address, &found) &&
                       found.dli_fbase == reinterpret_cast<void*>(MapOf(module->library)->l_addr);
    return isOwn ? reinterpret_cast<FARPROC>(address) : nullptr;
}

HMODULE GetModuleBeingLoaded() {
    return beingLoaded;
}
const char* GetModuleLoadError() {
    return loadError.c_str();
}

HRSRC FindResourceA(HMODULE handle, const char* name, const char* type) {
    const Module* module = FindModule(handle);
    const int place = module ? module->resources.Find(ResourceKey(type), ResourceKey(name)) : -1;
    return place < 0 ? HRSRC() : HRSRC(handle.Number() + uint32_t(place) + 1);
}

HGLOBAL LoadResource(HMODULE, HRSRC resource) {
    return FindResourceByHandle(resource) ? HGLOBAL(resource.Number()) : HGLOBAL();
}

void* LockResource(HGLOBAL data) {
    const Resource* resource = FindResourceByHandle(data);
    return resource ? const_cast<std::byte*>(resource->data.data()) : nullptr;
}

std::span<const std::byte> loader::FindResourceData(HMODULE module, ResourceKind kind, const char* name) {
    const Resource* resource =
        FindResourceByHandle(FindResourceA(module, name, MAKEINTRESOURCEA(WORD(kind))));
    return resource ? resource->data : std::span<const std::byte>();
}

BOOL FreeResource(HGLOBAL) {
    return FALSE;
} // as Windows has it: nothing to free, and no failure

DWORD SizeofResource(HMODULE, HRSRC handle) {
    const Resource* resource = FindResourceByHandle(handle);
    return resource ? DWORD(resource->data.size()) : 0;
}

BOOL EnumResourceNamesA(HMODULE handle, const char* typeName, ENUMRESNAMEPROCA procedure, LPARAM data) {
    const Module* module = FindModule(handle);
    const ResourceKey type(typeName);
    bool any = false;
    for (size_t i = 0; module && i < module->resources.All().size(); i++) {
        const Resource& resource = module->resources.All()[i];
        if (resource.type != type) continue;
        any = true;
        std::string text = FromUnicode(resource.name.text);
        char* name = text.empty() ? const_cast<char*>(MAKEINTRESOURCEA(resource.name.number)) : text.data();
        if (!procedure(handle, typeName, name, data)) return FALSE;
    }
    return any;
}

int LoadStringA(HINSTANCE instance, UINT id, char* text, int size) {
    constexpr UINT kTextsInTable = 16;
    if (size <= 0) return 0;
    const WORD table = WORD(id / kTextsInTable + 1);
    ResourceReader reader(FindResourceData(instance, kStringTable, MAKEINTRESOURCEA(table)));
    // Each text is its length and then its characters.
    for (UINT i = 0; i < id % kTextsInTable; i++) reader.Skip(reader.Next() * sizeof(char16_t));
    std::u16string wide(reader.Next(), 0);
    for (char16_t& character : wide) character = reader.Next();

    return int(CopyText(reader.Damaged() ? std::string() : FromUnicode(wide), text, size_t(size)));
}

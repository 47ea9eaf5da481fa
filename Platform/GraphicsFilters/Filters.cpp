#include "Platform/GraphicsFilters/Filters.h"

#include "Platform/Windows/Modules.h"

#include <string>

// An entry by the name that the library exports it with, or null.
template <class Procedure> static Procedure* FindEntry(HMODULE library, const char* name) {
    return reinterpret_cast<Procedure*>(GetProcAddress(library, name));
}

HMODULE LoadFilterLibrary(const char* path) {
    return LoadLibraryA(path);
}

HMODULE LoadIsgdiBesideFilter(const char* filterPath) {
    const std::string path = filterPath;
    size_t end = path.find_last_of("\\/");
    if (end == std::string::npos) end = path.rfind(':');
    return LoadLibraryA(
        (path.substr(0, end + 1) + "ISGDI32.DLL").c_str()); // a bare name when there's neither
}

int32_t UnloadFilterLibrary(HMODULE library) {
    if (!library) return 1;
    FreeLibrary(library);
    return 0;
}

int32_t CallCreateSetup(HMODULE filter) {
    const auto create = FindEntry<CreateSetupProcedure>(filter, "CreateSetup");
    return create ? create(0, 0, 0, 0) : 0;
}

int32_t CallDestroySetup(HMODULE filter, int32_t setup) {
    const auto destroy = FindEntry<DestroySetupProcedure>(filter, "DestroySetup");
    return destroy ? destroy(setup) : 1;
}

uint32_t CallGetFilterVersion(HMODULE filter) {
    const auto version = FindEntry<FilterVersionProcedure>(filter, "IMSGetFilterVersion");
    return version ? version() : 0;
}

void CallEscapeSetup(HMODULE filter, int32_t setup, FilterStreamProcedure* stream) {
    if (const auto escape = FindEntry<EscapeSetupProcedure>(filter, "EscapeSetup"))
        escape(setup, kEscapeReadThroughStream, 4, stream, 0, 0);
}

int32_t CallImportFile(HMODULE filter, const char* file, const FilterImportParams& parameters) {
    static const int32_t zero = 0;
    const auto import = FindEntry<ImportFileProcedure>(filter, "ImportFile");
    return import ? import(0, &zero, &zero, file, &parameters) : 1;
}

uint16_t CallGetFileTypeInstalled(HMODULE identifier, const char* file, const FileTypeRow* rows,
                                  int32_t count) {
    const auto identify = FindEntry<FileTypeProcedure>(identifier, "IMSGetFileTypeInstalled");
    if (!identify) return kNoFileType;
    const auto index = uint16_t(identify(0, file, rows, count * int32_t(sizeof *rows), 0, 0));
    return index < count ? index : kNoFileType;
}

ElementContext OpenElementContext(HMODULE support) {
    const auto open = FindEntry<OpenContextProcedure>(support, "C_OpenCGI");
    const auto findElements = FindEntry<ElementTableProcedure>(support, "C_GetGDSFAddr");
    if (!open || !findElements) return {};
    void* context = open(support);
    return context ? ElementContext{context, findElements(context)} : ElementContext{};
}

void CloseElementContext(ElementContext& context) {
    if (context.context) context.Call<void>(Element::CCloseContext);
    context = {};
}

OutputBinding BindOutput(HMODULE filter) {
    return {.reserved = {}, .filterEntry = GetProcAddress(filter, "dd_entry32")};
}

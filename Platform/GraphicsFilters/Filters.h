// Loads the outside graphics filters and calls their entries. A filter or an entry that is missing is nothing
// unusual: each function says what it answers then, and no message is shown.
#pragma once

#include "Platform/GraphicsFilters/Elements.h"
#include "Platform/GraphicsFilters/Interface.h"

// 0 when it can't be loaded.
HMODULE LoadFilterLibrary(const char* path);
// ISGDI32.DLL from the folder of the filter's path; it has to stay loaded as long as the filter.
HMODULE LoadIsgdiBesideFilter(const char* filterPath);
// Answers 1 when there is nothing to unload, else 0.
int32_t UnloadFilterLibrary(HMODULE library);

// The setup, or 0.
int32_t CallCreateSetup(HMODULE filter);
// 1 without the entry.
int32_t CallDestroySetup(HMODULE filter, int32_t setup);
// 0 without the entry.
uint32_t CallGetFilterVersion(HMODULE filter);
void CallEscapeSetup(HMODULE filter, int32_t setup, FilterStreamProcedure* stream);
// 0 for success, else the filter's result code; 1 without the entry.
int32_t CallImportFile(HMODULE filter, const char* file, const FilterImportParams& parameters);
// The index of the row whose library reads the file, or kNoFileType.
uint16_t CallGetFileTypeInstalled(HMODULE identifier, const char* file, const FileTypeRow* rows,
                                  int32_t count);

// The drawing elements of one file that is being written.
struct ElementContext {
    void* context = nullptr; // null when it isn't open
    const FARPROC* elements = nullptr;

    // Calls an element; the arguments have exactly the types that it takes.
    template <class Result, class... Arguments> Result Call(Element element, Arguments... arguments) const {
        return reinterpret_cast<Result (*)(void*, Arguments...)>(elements[int(element)])(context,
                                                                                         arguments...);
    }
};
ElementContext OpenElementContext(HMODULE support);
void CloseElementContext(ElementContext& context);
OutputBinding BindOutput(HMODULE filter);

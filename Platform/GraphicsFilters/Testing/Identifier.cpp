// The identifier library: a file is of the type whose filter is named in it.
#include "Platform/GraphicsFilters/Interface.h"

#include <cstdio>
#include <cstring>

extern "C" [[gnu::visibility("default")]] uint32_t
IMSGetFileTypeInstalled(int32_t, const char* path, const FileTypeRow* rows, int32_t size, int32_t, int32_t) {
    char text[80] = "";
    FILE* file = std::fopen(path, "rb");
    if (!file) return kNoFileType;
    text[std::fread(text, 1, sizeof text - 1, file)] = 0;
    std::fclose(file);
    for (uint32_t i = 0; i < size / sizeof *rows; i++)
        if (std::strcmp(rows[i].filterFile, text) == 0) return 0xABCD0000 | i;
    return kNoFileType;
}

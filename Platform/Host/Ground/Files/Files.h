#pragma once

#include "Core/API/Files.h"

// Operations that modules get too: Core/API/Files.h tells what they do.
void DisposeFileSpec(FileSpec* spec);
bool GetMainDictionaryFolder(char* folder, int32_t size);

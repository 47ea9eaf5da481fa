#pragma once

#include "Core/API/Files.h"

// Copies bytes from a place in one open file to a place in another.
Status CopyFileBytes(HostFile* from, int32_t start, int32_t count, HostFile* to, int32_t place);

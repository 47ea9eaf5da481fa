// Which format a file has, by its first bytes.
#pragma once

#include "Platform/Imaging/Imaging.h"

#include <cstddef>
#include <span>

using FileBytes = std::span<const uint8_t>;

// 0 for a file of no known format.
int32_t FormatOf(FileBytes bytes);

// What only these formats' readers can tell.
bool IsBrooktrout(FileBytes bytes);
bool IsIoca(FileBytes bytes);

// The name under which GraphicsMagick reads and writes a format; null for those that it isn't needed for.
const char* MagickNameOf(int32_t format);

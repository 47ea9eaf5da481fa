// A file's preview, of whatever kind, as the object keeps it.
#pragma once

#include "TOOLPROJ/epsgate/Objects/Record.h"
#include "TOOLPROJ/epsgate/Reading/EpsfFile.h"

#include <array>

// An EpsfPreviewRecord with its pixels and palette; the empty one when there is no preview that can be read.
std::vector<uint8_t> ReadEpsfPreview(const EpsfFile& file, const EpsfHeaderInfo& info);

// 256 reds, 256 greens, 256 blues.
using PlanarPalette = std::array<uint8_t, kPaletteSize>;
PlanarPalette StandardPalette();

// A point for each of the box's, as far as coordinates go.
FixedRect FrameOf(const ShortRect& box);

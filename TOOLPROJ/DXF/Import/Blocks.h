// Blocks aren't kept: their place in the file is, and each insert reads them anew.
#pragma once

#include "TOOLPROJ/DXF/Import/Entity.h"

constexpr int kDeepestDxfInsert = 16;

void ReadDxfBlocksSection();

// For the insert that lies so far to the right and up of the first one, along its own axes.
DxfBlockTransform InsertTransform(const DxfEntity& entity, double right, double up);

// Blocks aren't kept: their place in the file is, and each insert reads them anew.
#pragma once

#include "TOOLPROJ/DXF/Import/Entity.h"

constexpr int kDeepestDxfInsert = 16;

void ReadDxfBlocksSection();

// An insert shows its block once, or in columns and rows along its own axes.
struct DxfCopies {
    int columns, rows;
};
DxfCopies CopiesOf(const DxfEntity& insert);
DxfBlockTransform InsertTransform(const DxfEntity& insert, int column, int row);

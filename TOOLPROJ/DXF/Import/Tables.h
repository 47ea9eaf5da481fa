// The sections before the objects: HEADER and TABLES.
#pragma once

#include "TOOLPROJ/DXF/Import/Drawing.h"

#include <string_view>

void ReadDxfHeader();
void ReadDxfTables();

// Reads on behind the next group code of 0; the word that follows it comes next.
void SkipDxfEntity();

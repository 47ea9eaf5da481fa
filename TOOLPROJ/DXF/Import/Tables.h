// The sections before the objects: HEADER and TABLES.
#pragma once

#include "TOOLPROJ/DXF/Import/Drawing.h"

#include <string_view>

void ReadDxfHeader();
void ReadDxfTables();

// Reads over comments and the next group code, which must be this one; its value comes next.
void ExpectDxfGroup(int16_t code);

// Reads on behind the next group code of 0; the word that follows it comes next.
void SkipDxfEntity();

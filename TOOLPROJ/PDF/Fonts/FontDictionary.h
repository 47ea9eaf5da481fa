// The objects that stand for a font in the file.
#pragma once

#include "TOOLPROJ/PDF/Fonts/FontRecord.h"
#include "TOOLPROJ/PDF/Objects/Streams.h"

// They belong to the table, and none is written yet.
struct FontObjects {
    CPdfDictionary* font = nullptr;
    CPdfDictionary* descriptor = nullptr; // not of a standard font
    CPdfStream* fontFileStream = nullptr; // that of a TrueType font is still empty
};

FontObjects BuildFontDictionary(CPdfObjectTable& table, const FontRecord& record, NameId resourceName);

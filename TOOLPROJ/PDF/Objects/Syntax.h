// How single values are spelled in a PDF file.
#pragma once

#include "TOOLPROJ/PDF/Objects/Names.h"
#include "TOOLPROJ/kits/exportfilter/Support/TextOutput.h"

// These begin a new line when the present one is long.
void WriteInteger(TextOutput& out, int64_t value);
void WriteReal(TextOutput& out, float value); // with five decimals at most
void WriteReference(TextOutput& out, int32_t number);

// False, with an error, for an id without a text.
bool WriteName(TextOutput& out, NameId id);

// Long ones are broken into lines.
void WriteString(TextOutput& out, std::string_view text);
void WriteWideString(TextOutput& out, std::u16string_view text);

#include "Platform/Host/Ground/Strings/Strings.h"

#include "Platform/Host/Ground/Tables.h"

#include <algorithm>
#include <cstring>

namespace {
void ConvertToPascalString(char* text) {
    const size_t length = std::min<size_t>(std::strlen(text), 255);
    std::memmove(text + 1, text, length);
    *text = char(length);
}

void PascalToCString(char* text) {
    const size_t length = uint8_t(*text);
    std::memmove(text, text + 1, length);
    text[length] = 0;
}

void LengthPrefixedToText(const uint8_t* string, char* text) {
    std::memcpy(text, string + 1, *string);
    text[*string] = 0;
}
} // namespace

void StoreString(std::string_view text, uint8_t* string) {
    *string = uint8_t(text.copy(reinterpret_cast<char*>(string + 1), 255));
}

void BuildStrings(HostProcs& procs) {
    hostGlobals->decimalSeparator = '.';
    procs.ConvertToPascalString = ConvertToPascalString;
    procs.PascalToCString = PascalToCString;
    procs.LengthPrefixedToText = LengthPrefixedToText;
    BuildNumberTexts(procs);
    BuildDoubleByte(procs);
}

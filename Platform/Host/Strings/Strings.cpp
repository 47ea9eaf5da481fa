#include "Platform/Host/Strings/Strings.h"

#include "Platform/Host/Tables.h"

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

void AppendLengthPrefixed(uint8_t* string, const uint8_t* added) {
    const uint8_t count = uint8_t(std::min(255 - *string, int(*added)));
    std::memcpy(string + 1 + *string, added + 1, count);
    *string = uint8_t(*string + count);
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
    procs.AppendLengthPrefixed = AppendLengthPrefixed;
    BuildNumberTexts(procs);
    BuildDoubleByte(procs);
}

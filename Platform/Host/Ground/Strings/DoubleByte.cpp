// Texts of a Japanese system (Shift-JIS), where a character takes one or two bytes.
#include "Platform/Host/Ground/Strings/Strings.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/Kernel/CodePages.h"

#include <cctype>

constexpr int16_t kSingle = 0, kLead = -1, kTrail = 1;

static bool IsLeadByte(uint8_t byte) {
    return (byte >= 0x81 && byte <= 0x9F) || (byte >= 0xE0 && byte <= 0xFC);
}

// A byte that can't be a first one ends a character; those behind it go in pairs.
static int16_t ByteTypeFrom(const char* text, int64_t offset) {
    int64_t start = offset;
    while (start > 0 && IsLeadByte(uint8_t(text[start - 1]))) --start;
    if ((offset - start) % 2) return kTrail;
    return IsLeadByte(uint8_t(text[offset])) ? kLead : kSingle;
}

static int16_t GetCharByteType(const char* text, int32_t offset) {
    if (!hostGlobals->doubleByteSystem) return kSingle;
    const char* const active = hostGlobals->activeTextBytes;
    const bool isWithin = active && text >= active && text < active + hostGlobals->activeTextLength;
    return isWithin ? ByteTypeFrom(active, text - active + offset) : ByteTypeFrom(text, offset);
}

int16_t GetScriptByteType(const char* text, int32_t offset, int16_t script) {
    return script ? ByteTypeFrom(text, offset) : kSingle;
}

// The wide forms of signs, by their second byte after 0x81.
constexpr struct {
    uint8_t second;
    char narrow;
} kWideSigns[] = {{0x40, ' '}, {0x43, ','}, {0x44, '.'}, {0x46, ':'}, {0x47, ';'}, {0x48, '?'},
                  {0x49, '!'}, {0x4F, '^'}, {0x51, '_'}, {0x5E, '/'}, {0x62, '|'}, {0x66, '\''},
                  {0x68, '"'}, {0x69, '('}, {0x6A, ')'}, {0x6D, '['}, {0x6E, ']'}, {0x6F, '{'},
                  {0x70, '}'}, {0x7B, '+'}, {0x7C, '-'}, {0x81, '='}, {0x83, '<'}, {0x84, '>'},
                  {0x90, '$'}, {0x93, '%'}, {0x94, '#'}, {0x95, '&'}, {0x96, '*'}, {0x97, '@'}};

// The single-byte form of a two-byte character, 0 when it has none.
static char NarrowForm(const char* text) {
    const uint8_t first = uint8_t(text[0]), second = uint8_t(text[1]);
    if (first == 0x82) {
        if (second >= 0x4F && second <= 0x58) return char('0' + second - 0x4F);
        if (second >= 0x60 && second <= 0x79) return char('A' + second - 0x60);
        if (second >= 0x81 && second <= 0x9A) return char('a' + second - 0x81);
    }
    if (first == 0x81) {
        for (const auto& sign : kWideSigns)
            if (sign.second == second) return sign.narrow;
    }
    return 0;
}

// Letters of code page 1252; on a Japanese system the upper half has other characters.
static bool IsRomanLetter(uint8_t character) {
    if (character < 0x80) return std::isalpha(character);
    if (hostGlobals->doubleByteSystem) return false;
    if (character >= 0xC0) return character != 0xD7 && character != 0xF7;
    constexpr std::string_view kOthers = "\x83\x8A\x8C\x8E\x9A\x9C\x9E\x9F\xAA\xBA";
    return kOthers.find(char(character)) != std::string_view::npos;
}

static bool IsRomanCharacter(const char* text, int32_t offset, int16_t byteType) {
    if (byteType == kTrail) return false;
    return IsRomanLetter(uint8_t(byteType == kLead ? NarrowForm(text + offset) : text[offset]));
}

static char ConvertDoubleByteChar(const char* text, int32_t* bytesUsed) {
    const char narrow = IsLeadByte(uint8_t(*text)) ? NarrowForm(text) : 0;
    if (bytesUsed) *bytesUsed = narrow ? 2 : 1;
    return narrow ? narrow : *text;
}

void BuildDoubleByte(StringProcs& procs) {
    procs.GetCharByteType = GetCharByteType;
    procs.GetScriptByteType = GetScriptByteType;
    procs.IsRomanCharacter = IsRomanCharacter;
    procs.ConvertDoubleByteChar = ConvertDoubleByteChar;
}

// Zero-terminated texts of one- and two-byte characters (Shift-JIS), whatever the system's character set is.
//
// The code of a pair is lead * 256 + trail. A lead byte right before the terminator is no character.
#pragma once

#include <cstdint>

constexpr bool IsLeadByte(uint8_t byte) {
    return (byte >= 0x81 && byte <= 0x9f) || (byte >= 0xe0 && byte <= 0xfe);
}

// The next character. It never steps over the terminator of a text that ends in a lead byte.
template <typename Char> Char* StepChar(Char* at) {
    return at + (IsLeadByte(uint8_t(at[0])) && at[1] ? 2 : 1);
}

int32_t CountChars(const char* text);

// Null when there is none; code 0 finds the terminator.
const char* FindCharCode(const char* text, uint32_t code);
// As FindCharCode, but a text that ends in a lead byte gives its terminator instead of null.
const char* FindLastCharCode(const char* text, uint32_t code);
const char* FindSubstring(const char* text, const char* pattern);
const char* FindAnyOfSet(const char* text, const char* set);

// Writes a zero for each character that the source lacks, and no terminator otherwise. Answers the end of the
// copied characters.
char* CopyChars(char* destination, const char* source, int32_t count);
// Always terminates; a lead byte alone at the end of either text is dropped.
void AppendChars(char* destination, const char* source, int32_t count);

// -1, 0 or 1, by the characters' codes.
int32_t CompareCharsN(const char* a, const char* b, int32_t count);
int32_t CompareMbcsStrings(const char* a, const char* b);

enum ByteType : int32_t { kBytePastEnd = -1, kByteSingle = 0, kByteLead = 1, kByteTrail = 2 };
ByteType ByteTypeAt(const char* text, int32_t offset);
// -1 on the second byte of a pair, else 0.
int32_t IsTrailPosition(const char* start, const char* position);

void ReverseChars(char* text);
void ReverseBytes(char* text);

// Texts: length-prefixed strings, numbers as text, double-byte characters.
//
// Length-prefixed strings hold up to 255 characters; whoever receives one gives room for 256 bytes.
#pragma once

#include "Core/API/Types.h"

struct StringProcs {
    // Turn a zero-terminated text into a length-prefixed one, cut to 255 characters, and back, in place.
    void (*ConvertToPascalString)(char* text);
    void (*PascalToCString)(char* text);

    // Copies a length-prefixed string as a zero-terminated text.
    void (*LengthPrefixedToText)(const uint8_t* string, char* text);

    // Numbers as length-prefixed text. Fractions have HostGlobals.decimalSeparator.
    void (*FormatNumber)(double value, uint8_t* string, int16_t decimals);

    // Rounds to 1 / `precision` and leaves out zeros at the end: 10000 gives up to four decimals.
    void (*FixedToPascalString)(Fixed value, uint8_t* string, int32_t precision);

    // Points as a number of units: 1 inches, 5 centimetres, 8 points, 10 picas, 0 the document's own.
    void (*FormatMeasure)(double points, int16_t decimals, int16_t unit, uint8_t* string, int32_t unused);

    // The number at the start of a text as the user types it, 0 when there is none.
    double (*ParseNumber)(const char* text);

    // What the byte at an offset is: 0 a character of its own, -1 the first byte of a two-byte character, 1
    // the second one. When `text` lies in HostGlobals.activeTextBytes, the text is read from there on.
    int16_t (*GetCharByteType)(const char* text, int32_t offset);

    // The same for a text in a font of the given script; 0 is roman, where every byte is a character.
    int16_t (*GetScriptByteType)(const char* text, int32_t offset, int16_t script);

    // Whether the character there is a roman letter of either width. `byteType` is what GetCharByteType
    // answered.
    bool (*IsRomanCharacter)(const char* text, int32_t offset, int16_t byteType);

    // The single-byte form of the character at `text`, itself when it has none, and how many bytes it took.
    char (*ConvertDoubleByteChar)(const char* text, int32_t* bytesUsed);
};

struct StringGlobals {
    uint8_t doubleByteSystem; // non-zero on a Japanese system; may change at any time
    char decimalSeparator;
    int32_t measureSystem; // 0 inches, otherwise metric

    // The text that GetCharByteType walks; set around its calls and put back.
    const char* activeTextBytes;
    int32_t activeTextLength;
};

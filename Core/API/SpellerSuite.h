// The suite of the Speller module, with which others check and correct their own texts. It is missing when
// no dictionary could be opened.
#pragma once

#include "Core/API/Types.h"

constexpr OwnerCode kToolCodeSpeller = FourCC("SPEL");
// The Speller's preferences with this number hold the tick count at which the user's words changed last.
constexpr int32_t kDictionaryStampRecord = 3;

// The misspelled words of a text, in bytes from its start. A block of the caller's, which the checks grow.
struct MisspellingRun {
    int16_t count;
    int16_t unused;
    struct Entry {
        int16_t offset, length;
    } entries[];
};
static_assert(sizeof(MisspellingRun) == 4);

struct SpellerSuite {
    static constexpr char kName[] = "KTR ZV Speller Suite";
    static constexpr int32_t kVersion = 1;

    // The caller sets the count to 0 before. Answers a status, -1 without a dictionary.
    int32_t (*CheckTextRun)(const char* text, int32_t length, Block<MisspellingRun>* run,
                            uint8_t checkFirstWord);
    // 1 when `out`, of 256 bytes, holds a correction by the user's rules. The word may be made lower case.
    int16_t (*AutoCorrectWord)(char* word, char* out);
    // For a text with double-byte characters; it sets the count itself. Answers a status.
    int32_t (*CheckTextRunDbcs)(const char* text, int32_t length, Block<MisspellingRun>* run);
};

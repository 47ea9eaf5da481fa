// The files of the spelling dictionaries. Numbers in them are little-endian.
//
// A main dictionary is its header, the word area and the block index. The word area is a row of groups; a
// group is a packed text (Packing.h) with a first entry in full, and for each further one a byte
// kFrontCode + n (keep all but the last n characters) and its new end. Entries are in collating order. The
// index has the first four characters of the last word of each block.
//
// A user dictionary is its header and a word area with one entry in each group.
#pragma once

#include <cstddef>
#include <cstdint>

constexpr int32_t kBlockBytes = 512;
constexpr int32_t kIndexKeyBytes = 4;
constexpr size_t kLongestGroup = 256;      // packed
constexpr size_t kLongestExpansion = 1792; // a group's entries, each with a terminator
constexpr size_t kLongestWord = 255;

// An entry is the word with a small initial, its variant marks, a period, the capital mark, its class.
constexpr char kVariantMark = '\x1f'; // the same spelling once more, with other marks or another case
constexpr char kIgnoredMark = '\xee';
constexpr char kCapitalMark = '\xef';
constexpr uint8_t kFrontCode = 0xf0;

// Punctuation has the codes of the Mac Roman character set.
constexpr char kTradeMark = '\xaa', kEllipsis = '\xc9', kEnDash = '\xd0', kEmDash = '\xd1';
constexpr char kClosingQuote = '\xd3', kCurlyApostrophe = '\xd5';

constexpr int16_t kOpenReadOnly = 1, kOpenReadWrite = 2;
constexpr int16_t kFreshIdentity = 11164; // of a user dictionary that fits any main one

// A user dictionary's replace those of the main one.
struct DictionaryOptions {
    int16_t lookupScale;
    int16_t mainAreaLoaded;
    int16_t wantedOpenMode;
    int16_t unused6[2];
    int16_t keepCache; // cached words are saved with the user's
    int16_t cacheStopped;
    int16_t unused14;
    int16_t identity; // never 0
    int16_t unused18[7];
};

struct DictionaryHeader {
    int32_t dataBytes, indexBytes, userAreaBytes;
    DictionaryOptions options;
    int32_t classRadix;
    char classAlphabet[16];
    int16_t classLength; // characters in a main entry; negative: the last one tells
    int16_t ignoreMarker;
    int16_t unused68[6];
    uint8_t unused80[146];
    uint8_t collation[256];
    uint8_t oneNibbleChars[15], twoNibbleChars[15];
    uint8_t oneNibbleCode[256], twoNibbleCode[256];
};
static_assert(sizeof(DictionaryHeader) == 1024 && offsetof(DictionaryHeader, collation) == 226);

struct UserDictionaryHeader {
    int32_t userAreaBytes;
    DictionaryOptions options;
    uint8_t unused36[200];
};
static_assert(sizeof(UserDictionaryHeader) == 236);

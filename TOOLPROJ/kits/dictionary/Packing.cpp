#include "TOOLPROJ/kits/dictionary/Packing.h"

#include "TOOLPROJ/kits/dictionary/Letters.h"

#include <algorithm>

namespace {
constexpr int kEndCode = 12, kPadding = 15;
constexpr int kFirstCoded = 31, kCodeDigits = 15; // of characters that take four nibbles

size_t DigitOf(const DictionaryHeader& header, char character) {
    const size_t index = std::string_view(header.classAlphabet, sizeof header.classAlphabet).find(character);
    return index == std::string_view::npos ? 0 : index;
}

// The least significant digit comes first.
int32_t ComputeClassValue(const DictionaryHeader& header, std::string_view digits) {
    uint32_t value = 0;
    for (size_t i = digits.size(); i-- > 0;)
        value = value * uint32_t(header.classRadix) + uint32_t(DigitOf(header, digits[i]));
    return int32_t(value);
}

// Takes the class characters off the entry.
int32_t DecodeEntryClass(const DictionaryHeader& header, std::string_view& entry, int16_t classLength) {
    if (classLength == 0 || entry.empty()) return 0;
    auto count = size_t(classLength);
    if (classLength < 0) {
        count = DigitOf(header, entry.back()) + 1;
        entry.remove_suffix(1);
    }
    const std::string_view digits = entry.substr(entry.size() - std::min(count, entry.size()));
    entry.remove_suffix(digits.size());
    return ComputeClassValue(header, digits);
}
} // namespace

std::string EncodeWord(const DictionaryHeader& header, std::string_view text) {
    std::string packed;
    bool isHalf = false;
    const auto put = [&](auto... nibbles) {
        for (const int nibble : {int(nibbles)...}) {
            if (isHalf)
                packed.back() = char(packed.back() | (nibble & 0xf));
            else
                packed += char(nibble << 4);
            isHalf = !isHalf;
        }
    };
    for (const char character : text) {
        const auto c = uint8_t(character);
        if (c < kFirstCoded) continue;
        if (header.oneNibbleCode[c])
            put(header.oneNibbleCode[c]);
        else if (header.twoNibbleCode[c])
            put(0, header.twoNibbleCode[c]);
        else
            put(0, 0, (c - kFirstCoded) / kCodeDigits + 1, (c - kFirstCoded) % kCodeDigits + 1);
    }
    put(0, kEndCode);
    if (isHalf) put(kPadding);
    return packed;
}

size_t EncodedSize(const DictionaryHeader& header, std::string_view text) {
    size_t nibbles = 2;
    for (const char character : text)
        if (const auto c = uint8_t(character); c >= kFirstCoded)
            nibbles += header.oneNibbleCode[c] ? 1 : header.twoNibbleCode[c] ? 2 : 4;
    return (nibbles + 1) / 2;
}

size_t DecodeGroup(const DictionaryHeader& header, std::string_view packed, bool stopAtMarker, char* text) {
    const size_t nibbles = 2 * packed.size();
    const auto nibble = [&](size_t at) { return uint8_t(packed[at / 2]) >> (at % 2 ? 0 : 4) & 0xf; };
    size_t length = 0;
    for (size_t at = 0; at < nibbles;) {
        uint8_t c = 0;
        if (const int first = nibble(at)) {
            c = header.oneNibbleChars[first - 1];
            at += 1;
        } else if (at + 1 < nibbles && nibble(at + 1)) {
            c = header.twoNibbleChars[nibble(at + 1) - 1];
            at += 2;
        } else if (at + 3 < nibbles) {
            c = uint8_t((nibble(at + 2) - 1) * kCodeDigits + nibble(at + 3) - 1 + kFirstCoded);
            at += 4;
        }
        if (c == 0 || (stopAtMarker && c >= kFrontCode)) break;
        text[length++] = char(c);
    }
    return length;
}

std::string WordEntry::Stored() const {
    std::string text = word;
    if (periodFlag) text += '.';
    if (capitalFlag) text += kCapitalMark;
    return text;
}

std::string WordEntry::Written() const {
    std::string text = word;
    while (text.size() > 1 && text.back() == kVariantMark) text.pop_back();
    if (capitalFlag && !text.empty()) text[0] = Raise(text[0]);
    return periodFlag ? text + '.' : text;
}

WordEntry StripEntrySuffix(const DictionaryHeader& header, std::string_view text, int16_t classLength) {
    const int32_t wordClass = DecodeEntryClass(header, text, classLength);
    const bool hasCapital = text.ends_with(kCapitalMark);
    text.remove_suffix(hasCapital);
    const bool hasPeriod = text.ends_with('.');
    text.remove_suffix(hasPeriod);
    WordEntry entry{std::string(text), hasPeriod, hasCapital, wordClass};
    if (header.ignoreMarker) std::erase(entry.word, kIgnoredMark);
    return entry;
}

int CompareCollated(const DictionaryHeader& header, std::string_view first, std::string_view second) {
    for (size_t i = 0, count = std::min(first.size(), second.size()); i < count; ++i)
        if (const int order = header.collation[uint8_t(first[i])] - header.collation[uint8_t(second[i])])
            return order;
    return 0;
}

int CompareWords(const DictionaryHeader& header, std::string_view first, std::string_view second) {
    const int order = CompareCollated(header, first, second);
    return order ? order : int(first.size()) - int(second.size());
}

std::string CollationKey(const DictionaryHeader& header, std::string_view word) {
    std::string key(word);
    for (char& c : key) c = char(header.collation[uint8_t(c)]);
    return key;
}

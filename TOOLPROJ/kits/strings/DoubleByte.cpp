#include "TOOLPROJ/kits/strings/DoubleByte.h"

#include <algorithm>
#include <cstring>
#include <limits>

namespace {
// 0 at the end of the text, and for a lead byte that has no trail.
uint32_t CodeAt(const char* at) {
    const auto first = uint8_t(at[0]);
    if (!IsLeadByte(first)) return first;
    return at[1] ? uint32_t(first) << 8 | uint8_t(at[1]) : 0;
}

const char* SkipChars(const char* text, int32_t count) {
    for (; count > 0 && CodeAt(text); --count) text = StepChar(text);
    return text;
}

constexpr int32_t kAll = std::numeric_limits<int32_t>::max();
} // namespace

int32_t CountChars(const char* text) {
    int32_t count = 0;
    for (; CodeAt(text); text = StepChar(text)) ++count;
    return count;
}

const char* FindCharCode(const char* text, uint32_t code) {
    for (; CodeAt(text); text = StepChar(text))
        if (CodeAt(text) == code) return text;
    return code == 0 && !*text ? text : nullptr;
}

const char* FindLastCharCode(const char* text, uint32_t code) {
    const char* found = nullptr;
    for (; CodeAt(text); text = StepChar(text))
        if (CodeAt(text) == code) found = text;
    if (found) return found;
    if (*text) return text + 1;
    return code == 0 ? text : nullptr;
}

const char* FindSubstring(const char* text, const char* pattern) {
    const size_t length = std::strlen(pattern);
    for (const char* end = text + std::strlen(text); size_t(end - text) >= length; text = StepChar(text))
        if (std::memcmp(text, pattern, length) == 0) return text;
    return nullptr;
}

const char* FindAnyOfSet(const char* text, const char* set) {
    for (; CodeAt(text); text = StepChar(text))
        if (FindCharCode(set, CodeAt(text))) return text;
    return nullptr;
}

char* CopyChars(char* destination, const char* source, int32_t count) {
    for (; count > 0 && CodeAt(source); --count) {
        const char* next = StepChar(source);
        while (source != next) *destination++ = *source++;
    }
    std::fill_n(destination, std::max(count, 0), '\0');
    return destination;
}

void AppendChars(char* destination, const char* source, int32_t count) {
    char* end = destination + (SkipChars(destination, kAll) - destination);
    const auto bytes = size_t(SkipChars(source, count) - source);
    std::memmove(end, source, bytes);
    end[bytes] = 0;
}

int32_t CompareCharsN(const char* a, const char* b, int32_t count) {
    for (; count > 0; --count, a = StepChar(a), b = StepChar(b)) {
        const uint32_t first = CodeAt(a), second = CodeAt(b);
        if (first != second) return first > second ? 1 : -1;
        if (first == 0) break;
    }
    return 0;
}

int32_t CompareMbcsStrings(const char* a, const char* b) {
    return CompareCharsN(a, b, kAll);
}

ByteType ByteTypeAt(const char* text, int32_t offset) {
    if (offset < 0 || size_t(offset) >= std::strlen(text)) return kBytePastEnd;
    if (IsTrailPosition(text, text + offset)) return kByteTrail;
    return IsLeadByte(uint8_t(text[offset])) ? kByteLead : kByteSingle;
}

int32_t IsTrailPosition(const char* start, const char* position) {
    while (start < position && *start) start = StepChar(start);
    return start == position + 1 ? -1 : 0;
}

void ReverseChars(char* text) {
    for (char* at = text; CodeAt(at);) {
        char* next = StepChar(at);
        std::reverse(at, next);
        at = next;
    }
    ReverseBytes(text);
}

void ReverseBytes(char* text) {
    std::reverse(text, text + std::strlen(text));
}

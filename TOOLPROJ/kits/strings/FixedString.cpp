#include "TOOLPROJ/kits/strings/FixedString.h"

#include "Core/API/ZVTOOL.h"
#include "Platform/Windows/Modules.h"
#include "TOOLPROJ/kits/strings/DoubleByte.h"

#include <algorithm>
#include <cstring>
#include <strings.h>

namespace {
bool IsDoubleByte() {
    return hostGlobals->doubleByteSystem != 0;
}

// Signed, so that a byte from 0x80 on is no character's code.
uint32_t CodeOf(char character) {
    return uint32_t(int32_t(int8_t(character)));
}

// The bytes that up to `count` whole characters take.
int32_t BytesOf(const char* text, int32_t count) {
    if (!IsDoubleByte()) return int32_t(strnlen(text, size_t(count)));
    const char* end = text;
    for (count = std::min(count, CountChars(text)); count > 0; --count) end = StepChar(end);
    return int32_t(end - text);
}
} // namespace

const char* NextChar(const char* at) {
    return IsDoubleByte() ? StepChar(at) : at + 1;
}

char* NextChar(char* at) {
    return IsDoubleByte() ? StepChar(at) : at + 1;
}

int32_t CompareNoCase(const char* a, const char* b) {
    return strcasecmp(a, b);
}

CFixedString::CFixedString(const char* source) {
    InsertText(0, source);
}

int32_t CFixedString::Length() const {
    return IsDoubleByte() ? CountChars(text) : ByteLength();
}

int32_t CFixedString::ByteLength() const {
    return int32_t(std::strlen(text));
}

void CFixedString::Append(const char* source, int32_t start, int32_t count) {
    const auto available = int32_t(std::strlen(source));
    if (start < 0 || start > available) return;
    if (count == kRest) count = available - start;
    const int32_t length = ByteLength();
    if (count <= 0 || count > kCapacity - length) return;
    const int32_t bytes = BytesOf(source + start, count);
    if (bytes > kCapacity - length) return;
    if (IsDoubleByte()) return AppendChars(text, source + start, count);
    std::memmove(text + length, source + start, size_t(bytes));
    text[length + bytes] = 0;
}

void CFixedString::AssignSubstring(const CFixedString& other, int32_t start, int32_t count) {
    const int32_t bytes = other.IsInside(start) && count > 0 ? BytesOf(other.text + start, count) : 0;
    if (bytes > 0) std::memmove(text, other.text + start, size_t(bytes));
    text[bytes] = 0;
}

void CFixedString::Fill(char character, int32_t count) {
    text[0] = 0;
    InsertFill(0, count, character);
}

bool CFixedString::LoadString(int32_t id) {
    return LoadStringA(moduleInstance, UINT(id), text, sizeof text) != 0 ||
           LoadStringA(hostGlobals->hostInstance, UINT(id), text, sizeof text) != 0;
}

int32_t CFixedString::Find(const char* pattern, int32_t start) const {
    if (!IsInside(start)) return -1;
    return OffsetOf(IsDoubleByte() ? FindSubstring(text + start, pattern)
                                   : std::strstr(text + start, pattern));
}

int32_t CFixedString::FindChar(char character, int32_t start) const {
    if (!IsInside(start)) return -1;
    return OffsetOf(IsDoubleByte() ? FindCharCode(text + start, CodeOf(character))
                                   : std::strchr(text + start, character));
}

int32_t CFixedString::FindCharReverse(char character, int32_t end) const {
    if (end > ByteLength())
        return OffsetOf(IsDoubleByte() ? FindLastCharCode(text, CodeOf(character))
                                       : std::strrchr(text, character));
    for (int32_t at = end; at >= 0; --at)
        if (text[at] == character) return at;
    return -1;
}

int32_t CFixedString::FindAnyOf(const char* set, int32_t start) const {
    if (!IsInside(start)) return -1;
    return OffsetOf(IsDoubleByte() ? FindAnyOfSet(text + start, set) : std::strpbrk(text + start, set));
}

int32_t CFixedString::FindFirstNotOf(const char* set, int32_t start) const {
    if (!IsInside(start)) return -1;
    for (const char* at = text + start; *at; at = NextChar(at))
        if ((IsDoubleByte() ? FindAnyOfSet(at, set) != at : !std::strchr(set, *at))) return OffsetOf(at);
    return -1;
}

// The second byte of a pair may look like a letter.
void CFixedString::ShiftLetters(char first, char newFirst) {
    constexpr int kLetters = 26;
    for (char* at = text; *at; at = NextChar(at))
        if (*at >= first && *at < first + kLetters) *at = char(*at - first + newFirst);
}

void CFixedString::ToUpper() {
    ShiftLetters('a', 'A');
}

void CFixedString::ToLower() {
    ShiftLetters('A', 'a');
}

void CFixedString::TrimLeft(char character) {
    const char* at = text;
    while (*at && *at == character) at = NextChar(at);
    Delete(0, OffsetOf(at));
}

void CFixedString::TrimRight(char character) {
    if (IsDoubleByte()) return;
    for (int32_t at = ByteLength() - 1; at >= 0 && text[at] == character; --at) text[at] = 0;
}

void CFixedString::Trim(char character) {
    TrimRight(character);
    TrimLeft(character);
}

void CFixedString::TrimLeftSet(const CFixedString& set) {
    const char* at = text;
    while (*at && set.FindChar(*at) >= 0) at = NextChar(at);
    Delete(0, OffsetOf(at));
}

void CFixedString::TrimRightSet(const CFixedString& set) {
    char* end = text;
    for (char* at = text; *at; at = NextChar(at))
        if (set.FindChar(*at) < 0) end = NextChar(at);
    *end = 0;
}

void CFixedString::TrimSet(const CFixedString& set) {
    TrimRightSet(set);
    TrimLeftSet(set);
}

void CFixedString::Delete(int32_t position, int32_t count) {
    if (!IsInside(position) || count <= 0) return;
    const char* rest = text + position + std::min(count, ByteLength() - position);
    std::memmove(text + position, rest, std::strlen(rest) + 1);
}

bool CFixedString::OpenGap(int32_t position, int32_t count) {
    const int32_t length = ByteLength();
    if (position < 0 || position > length || count <= 0 || count > kCapacity - length) return false;
    std::memmove(text + position + count, text + position, size_t(length - position) + 1);
    return true;
}

void CFixedString::InsertFill(int32_t position, int32_t count, char character) {
    if (OpenGap(position, count)) std::fill_n(text + position, count, character);
}

void CFixedString::InsertText(int32_t position, const char* inserted) {
    const auto count = int32_t(strnlen(inserted, kCapacity + 1));
    char copy[kCapacity + 1]; // it may be this very text
    std::copy_n(inserted, count, copy);
    if (OpenGap(position, count)) std::copy_n(copy, count, text + position);
}

void CFixedString::Overwrite(int32_t position, int32_t count, char character) {
    if (IsInside(position)) std::fill_n(text + position, std::min(count, ByteLength() - position), character);
}

void CFixedString::ReplaceChar(char from, char to) {
    for (char *at = text, *next = nullptr; *at; at = next) {
        next = NextChar(at);
        if (*at == from && next == at + 1) *at = to;
    }
}

void CFixedString::ReplaceAllText(const char* pattern, const char* replacement) {
    if (std::strstr(replacement, pattern)) return;
    const auto removed = int32_t(std::strlen(pattern)), added = int32_t(std::strlen(replacement));
    for (int32_t at = Find(pattern); at >= 0 && ByteLength() - removed + added <= kCapacity;
         at = Find(pattern)) {
        Delete(at, removed);
        InsertText(at, replacement);
    }
}

void CFixedString::SetLength(int32_t length, char padding) {
    const int32_t present = ByteLength();
    if (length > present && length < kCapacity) InsertFill(present, length - present, padding);
    if (IsInside(length)) text[length] = 0;
}

void CFixedString::Reverse() {
    (IsDoubleByte() ? ReverseChars : ReverseBytes)(text);
}

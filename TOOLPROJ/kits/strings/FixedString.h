// A text of at most 256 bytes as a value. On a double-byte system (asked at each call) its operations step
// over pairs. Positions are byte offsets, -1 is "not found", and what wouldn't fit is left undone.
#pragma once

#include <cstdint>

class CFixedString {
public:
    static constexpr int32_t kCapacity = 256;
    static constexpr int32_t kRest = 0x7fffffff; // as a count: up to the end

    CFixedString() = default;
    CFixedString(const char* source); // empty when it is too long

    const char* Text() const { return text; }
    char* Text() { return text; } // room for kCapacity bytes and the terminator
    operator const char*() const { return text; }

    int32_t Length() const; // in characters
    int32_t ByteLength() const;

    // `count` is in characters.
    void Append(const char* source, int32_t start = 0, int32_t count = kRest);
    void AssignSubstring(const CFixedString& other, int32_t start, int32_t count);
    void Fill(char character, int32_t count);
    // From the module's string table, or else the host's.
    bool LoadString(int32_t id);

    int32_t Find(const char* pattern, int32_t start = 0) const;
    int32_t FindChar(char character, int32_t start = 0) const;
    int32_t FindCharReverse(char character, int32_t end = kRest) const;
    int32_t FindAnyOf(const char* set, int32_t start = 0) const;
    int32_t FindFirstNotOf(const char* set, int32_t start = 0) const;

    void ToUpper();
    void ToLower();

    void TrimLeft(char character);
    void TrimRight(char character); // does nothing on a double-byte system
    void Trim(char character);
    void TrimLeftSet(const CFixedString& set);
    void TrimRightSet(const CFixedString& set);
    void TrimSet(const CFixedString& set);

    // `count` is in bytes.
    void Delete(int32_t position, int32_t count);
    void InsertFill(int32_t position, int32_t count, char character);
    void InsertText(int32_t position, const char* inserted);
    void Overwrite(int32_t position, int32_t count, char character);

    void ReplaceChar(char from, char to);
    // Also the occurrences that replacing makes. Does nothing when the replacement contains the pattern.
    void ReplaceAllText(const char* pattern, const char* replacement);
    void SetLength(int32_t length, char padding);
    void Reverse();

private:
    int32_t OffsetOf(const char* found) const { return found ? int32_t(found - text) : -1; }
    bool IsInside(int32_t position) const { return position >= 0 && position < ByteLength(); }
    bool OpenGap(int32_t position, int32_t count);
    void ShiftLetters(char first, char newFirst);

    [[maybe_unused]] uint8_t unused = 0;
    char text[kCapacity + 1] = {};
};
static_assert(sizeof(CFixedString) == 258);

int32_t CompareNoCase(const char* a, const char* b);

// The next character in the system's character set.
const char* NextChar(const char* at);
char* NextChar(char* at);

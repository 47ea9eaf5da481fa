#pragma once

#include <string_view>

// Copies a text into a buffer, cut to size - 1 characters, and ends it with a zero. Answers the length
// copied.
inline size_t CopyText(std::string_view text, char* buffer, size_t size) {
    if (size == 0) return 0;
    const size_t length = text.copy(buffer, size - 1);
    buffer[length] = 0;
    return length;
}

// Blanks in texts, and names that nothing has yet.
#pragma once

#include <string>
#include <string_view>

inline bool IsBlankByte(char byte) {
    return byte == 0 || byte == '\t' || byte == ' ';
}

inline std::string_view SkipBlanks(std::string_view text) {
    while (!text.empty() && IsBlankByte(text.front())) text.remove_prefix(1);
    return text;
}

inline void RemoveBlanksFromFirst(std::string& text) {
    std::erase(text, ' ');
}

// Eight letters and digits, made of the time; no two of one process are the same.
std::string MakeUniqueName();

// Unaccented letters and digits, whatever the locale is.
#pragma once

#include <algorithm>
#include <string>
#include <string_view>

constexpr bool IsCapital(char c) {
    return c >= 'A' && c <= 'Z';
}
constexpr bool IsSmall(char c) {
    return c >= 'a' && c <= 'z';
}
constexpr bool IsLetter(char c) {
    return IsCapital(c) || IsSmall(c);
}
constexpr bool IsDigit(char c) {
    return c >= '0' && c <= '9';
}
constexpr char Raise(char c) {
    return IsSmall(c) ? char(c - 'a' + 'A') : c;
}
constexpr char Lower(char c) {
    return IsCapital(c) ? char(c - 'A' + 'a') : c;
}
constexpr bool IsOneOf(char c, std::string_view set) {
    return set.find(c) != std::string_view::npos;
}

inline std::string Raised(std::string text) {
    std::ranges::transform(text, text.begin(), Raise);
    return text;
}
inline std::string Lowered(std::string text) {
    std::ranges::transform(text, text.begin(), Lower);
    return text;
}
inline bool HasSmallAfterInitial(std::string_view word) {
    return !word.empty() && std::ranges::any_of(word.substr(1), IsSmall);
}

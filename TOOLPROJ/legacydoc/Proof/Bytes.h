// Numbers and texts in either byte order. Nothing in this folder shares code with the module.
#pragma once

#include <cmath>
#include <cstdint>
#include <initializer_list>
#include <string>

namespace proof {
// Appends; At pads with zeros up to an offset, so that fields can be given by where they lie.
struct Bytes {
    bool isMac;
    std::string data{};

    Bytes& Number(int64_t value, int width) {
        for (int i = 0; i < width; ++i) data += char(value >> 8 * (isMac ? width - 1 - i : i));
        return *this;
    }
    Bytes& Numbers(std::initializer_list<int64_t> values, int width) {
        for (const int64_t value : values) Number(value, width);
        return *this;
    }
    Bytes& Chars(std::initializer_list<int64_t> values) { return Numbers(values, 1); }
    Bytes& Shorts(std::initializer_list<int64_t> values) { return Numbers(values, 2); }
    Bytes& Longs(std::initializer_list<int64_t> values) { return Numbers(values, 4); }
    Bytes& Fixeds(std::initializer_list<double> values) {
        for (const double value : values) Number(std::llround(value * 65536), 4);
        return *this;
    }
    Bytes& Color(uint32_t rgb) {
        for (const int shift : {16, 8, 0}) Number(int64_t(rgb >> shift & 255) * 257, 2);
        return *this;
    }
    // Two points as four whole parts or four fractions; a Mac has the vertical value first.
    Bytes& Corners(double x1, double y1, double x2, double y2, bool fractions) {
        for (const double value : {isMac ? y1 : x1, isMac ? x1 : y1, isMac ? y2 : x2, isMac ? x2 : y2})
            Number(std::llround(value * 65536) >> (fractions ? 0 : 16), 2);
        return *this;
    }
    Bytes& Raw(const std::string& text) {
        data += text;
        return *this;
    }
    Bytes& Counted(const std::string& text) { return Number(int64_t(text.size()), 1).Raw(text); }
    // A Mac counts the characters of a name, Windows ends it with a zero.
    Bytes& Name(const std::string& text) { return isMac ? Counted(text) : Raw(text).Chars({0}); }
    Bytes& At(size_t offset) {
        data.append(offset - data.size(), '\0');
        return *this;
    }
    operator std::string() const { return data; }
};

inline int SizeOf(const std::string& bytes) {
    return int(bytes.size());
}
} // namespace proof

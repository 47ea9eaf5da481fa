// Records of the file, field by field.
//
// A record describes its layout once, in a function Transfer(io, record) that serves both directions:
//
//     void Transfer(auto& io, Thing& thing) { io(thing.count, thing.color).Skip(2).Code(thing.owner); }
#pragma once

#include "Core/API/Colors.h"

#include <algorithm>
#include <span>
#include <string>
#include <type_traits>
#include <vector>

using Bytes = std::span<const uint8_t>;

void Transfer(auto& io, RGBColor& color) {
    io(color.red, color.green, color.blue);
}
void Transfer(auto& io, CMYKColor& color) {
    io(color.cyan, color.magenta, color.yellow, color.black);
}
void Transfer(auto& io, ZVFixedPoint& point) {
    io(point.v, point.h);
}

// Never leaves its bytes: what lies beyond them reads as 0, and the reader isn't whole any more.
class FieldReader {
public:
    FieldReader(Bytes bytes, bool isBigEndian) : bytes(bytes), isBigEndian(isBigEndian) {}

    bool IsWhole() const { return isWhole; }
    size_t Size() const { return bytes.size(); }
    int64_t Left() const { return int64_t(bytes.size() - at); }

    template <class... Field> FieldReader& operator()(Field&... fields) {
        (Read(fields), ...);
        return *this;
    }
    template <class Field> Field Get() {
        Field field{};
        Read(field);
        return field;
    }
    template <class Field> Field Get(int64_t offset) { return At(offset).template Get<Field>(); }

    // Four characters are in reading order in files of both kinds.
    FieldReader& Code(OwnerCode& code) {
        code = Number(sizeof code, true);
        return *this;
    }
    FieldReader& At(int64_t offset) {
        at = 0;
        return Skip(offset);
    }
    FieldReader& Skip(int64_t count) {
        Take(count);
        return *this;
    }

    // The next bytes; none when there aren't as many.
    Bytes Take(int64_t count) {
        if (count < 0 || count > Left()) {
            isWhole = false;
            at = bytes.size();
            return {};
        }
        at += size_t(count);
        return bytes.subspan(at - size_t(count), size_t(count));
    }
    FieldReader Part(int64_t count) { return {Take(count), isBigEndian}; }
    // Other bytes of the same file.
    FieldReader Over(Bytes others) const { return {others, isBigEndian}; }

private:
    uint32_t Number(int size, bool highFirst) {
        const Bytes taken = Take(size);
        uint32_t value = 0;
        for (size_t i = 0; i < taken.size(); ++i)
            value = value << 8 | taken[highFirst ? i : taken.size() - 1 - i];
        return value;
    }
    template <class Field> void Read(Field& field) {
        if constexpr (std::is_integral_v<Field>)
            field = Field(Number(sizeof field, isBigEndian));
        else if constexpr (std::is_array_v<Field>)
            for (auto& element : field) Read(element);
        else
            Transfer(*this, field);
    }

    Bytes bytes;
    size_t at = 0;
    bool isBigEndian, isWhole = true;
};

// What it skips is 0.
class FieldWriter {
public:
    explicit FieldWriter(bool isBigEndian = false) : isBigEndian(isBigEndian) {}

    Bytes Written() const { return bytes; }

    template <class... Field> FieldWriter& operator()(const Field&... fields) {
        (Write(fields), ...);
        return *this;
    }
    FieldWriter& Code(OwnerCode code) { return Number(code, sizeof code, true); }
    FieldWriter& At(int64_t offset) {
        at = 0;
        return Skip(offset);
    }
    FieldWriter& Skip(int64_t count) {
        at += size_t(count);
        if (at > bytes.size()) bytes.resize(at);
        return *this;
    }
    FieldWriter& Put(Bytes more) {
        Skip(int64_t(more.size()));
        std::ranges::copy(more, bytes.begin() + ptrdiff_t(at - more.size()));
        return *this;
    }

private:
    FieldWriter& Number(uint32_t value, size_t size, bool highFirst) {
        Skip(int64_t(size));
        for (size_t i = 0; i < size; ++i)
            bytes[highFirst ? at - 1 - i : at - size + i] = uint8_t(value >> 8 * i);
        return *this;
    }
    template <class Field> void Write(const Field& field) {
        if constexpr (std::is_integral_v<Field>) {
            Number(uint32_t(field), sizeof field, isBigEndian);
        } else if constexpr (std::is_array_v<Field>) {
            for (const auto& element : field) Write(element);
        } else {
            Field copy = field;
            Transfer(*this, copy);
        }
    }

    std::vector<uint8_t> bytes;
    size_t at = 0;
    bool isBigEndian;
};

// The bytes of a record of the host's own.
template <class Record> Bytes BytesOf(const Record& record) {
    return {reinterpret_cast<const uint8_t*>(&record), sizeof record};
}

// A text that begins with its length, and one that ends with a zero, as far as their field goes.
inline std::string CountedText(Bytes field) {
    if (field.empty()) return {};
    return {reinterpret_cast<const char*>(field.data()) + 1, std::min<size_t>(field[0], field.size() - 1)};
}
inline std::string EndedText(Bytes field) {
    return {field.begin(), std::ranges::find(field, 0)};
}

// The way back for the first, into a field of zeros.
inline void PutCountedText(const std::string& text, std::span<uint8_t> field) {
    field[0] = uint8_t(std::min({text.size(), field.size() - 1, size_t(255)}));
    std::copy_n(text.begin(), field[0], field.begin() + 1);
}

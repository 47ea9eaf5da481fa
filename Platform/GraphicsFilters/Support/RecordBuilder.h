// Puts a record together, field by field:
//
//     RecordBuilder(kViewportSpecMode).Int16(kViewportMetric).At(24).Double(0.1)
#pragma once

#include "Platform/GraphicsFilters/Records.h"

#include <cstring>
#include <string_view>
#include <vector>

class RecordBuilder {
public:
    explicit RecordBuilder(int32_t code) {
        bytes.reserve(128);
        Put(RecordHeader{code, 0, {}});
    }

    RecordBuilder& Bytes(const void* data, size_t count) {
        const size_t at = bytes.size();
        At(at + count);
        if (count) std::memcpy(&bytes[at], data, count);
        return *this;
    }
    template <class T> RecordBuilder& Put(const T& value) { return Bytes(&value, sizeof value); }
    RecordBuilder& Int16(int value) { return Put(int16_t(value)); }
    RecordBuilder& Int32(int64_t value) { return Put(int32_t(value)); }
    RecordBuilder& Double(double value) { return Put(value); }
    RecordBuilder& Point(double x, double y, int16_t edgeFlag = 0) {
        return Put(StreamPoint{x, y, edgeFlag});
    }

    // With their count before them, and with a zero byte after them.
    RecordBuilder& Counted(std::string_view text) {
        return Int32(int64_t(text.size())).Bytes(text.data(), text.size());
    }
    RecordBuilder& Name(std::string_view text) { return Bytes(text.data(), text.size()).Put('\0'); }

    // Zeros up to the next field.
    RecordBuilder& At(size_t offset) {
        bytes.resize(offset);
        return *this;
    }

    int32_t Code() const { return reinterpret_cast<const RecordHeader*>(bytes.data())->code; }

    // With its length in the header.
    const std::vector<uint8_t>& Finished() const {
        reinterpret_cast<RecordHeader*>(bytes.data())->length = uint32_t(bytes.size() - sizeof(RecordHeader));
        return bytes;
    }

private:
    mutable std::vector<uint8_t> bytes;
};

#pragma once

#include "Platform/GraphicsFilters/Records.h"
#include "TOOLPROJ/IMPORT/Geometry/Points.h"

#include <cstring>
#include <string>
#include <string_view>

namespace import {

// Thrown for a record that is too short, holds what is no number, or comes where it has nothing to work on.
// The record is passed over, so handlers read before they make objects.
struct UnusableRecord {};

// A record of a filter, read with a check of its length. Offsets count from the start of its header.
class Record {
public:
    static constexpr size_t kPayload = sizeof(RecordHeader);

    explicit Record(const void* start) : bytes(static_cast<const uint8_t*>(start)) {
        std::memcpy(&header, start, sizeof header);
    }

    int32_t Code() const { return header.code; }
    size_t Size() const { return kPayload + header.length; }
    size_t PointCount() const { return header.length / sizeof(StreamPoint); }

    const uint8_t* Bytes(size_t offset, size_t count) const {
        if (offset > Size() || count > Size() - offset) throw UnusableRecord();
        return bytes + offset;
    }
    template <class T> T Get(size_t offset) const {
        T value;
        std::memcpy(static_cast<void*>(&value), Bytes(offset, sizeof value), sizeof value);
        return value;
    }

    int16_t Int16(size_t offset = kPayload) const { return Get<int16_t>(offset); }
    int32_t Int32(size_t offset = kPayload) const { return Get<int32_t>(offset); }
    StreamColour Colour(size_t offset = kPayload) const { return Get<StreamColour>(offset); }
    double Double(size_t offset = kPayload) const {
        constexpr double kLargest = 1e30; // so that products stay numbers too
        const double value = Get<double>(offset);
        if (!(std::abs(value) <= kLargest)) throw UnusableRecord();
        return value;
    }

    // A point or a vector, and two points that follow each other.
    DoublePoint Point(size_t offset = kPayload) const {
        return {Double(offset), Double(offset + sizeof(double))};
    }
    DoubleRect Corners(size_t offset = kPayload) const {
        const DoublePoint first = Point(offset), second = Point(offset + sizeof(StreamPoint));
        return {first.x, first.y, second.x, second.y};
    }

    // As many of them as the record has.
    std::string_view Characters(size_t offset, int64_t count) const {
        if (offset >= Size() || count < 0) return {};
        return {reinterpret_cast<const char*>(bytes) + offset, std::min(size_t(count), Size() - offset)};
    }

    // Up to a zero byte, or to the record's end.
    std::string Name(size_t offset) const {
        const std::string_view rest = Characters(offset, INT32_MAX);
        return std::string(rest.substr(0, rest.find('\0')));
    }

private:
    const uint8_t* bytes;
    RecordHeader header;
};

// A generalized drawing primitive: an identifier, points, and data of its own.
struct GdpLayout {
    static constexpr size_t kPoints = 24;

    explicit GdpLayout(const Record& record)
        : pointCount(record.Get<uint32_t>(20)), data(PointAt(pointCount) + sizeof(uint32_t)) {
        record.Bytes(data, 0);
    }
    static size_t PointAt(size_t index) { return kPoints + index * sizeof(StreamPoint); }

    size_t pointCount;
    size_t data; // its offset
};

} // namespace import

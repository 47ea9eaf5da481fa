// Reads the records of enhanced metafiles.
#pragma once

#include "Platform/Windows/Gdi/EnhancedRecords.h"
#include "Platform/Windows/Gdi/Metafiles.h"
#include <cstring>
#include <vector>

namespace gdi {

// A record with all that it may refer to. Nothing outside it is ever read.
class RecordReader {
public:
    explicit RecordReader(const ENHMETARECORD* record)
        : bytes(reinterpret_cast<const uint8_t*>(record)), size(record->nSize) {}

    template <class T> bool Read(T& value, size_t offset = 0) const {
        if (offset > size || size - offset < sizeof value) return false;
        std::memcpy(static_cast<void*>(&value), bytes + offset, sizeof value);
        return true;
    }

    // Null when there aren't as many bytes.
    const uint8_t* Data(size_t offset, size_t length) const {
        return offset <= size && length <= size - offset ? bytes + offset : nullptr;
    }

    template <class T> bool ReadMany(std::vector<T>& values, size_t offset, size_t count) const {
        if (count > size) return false;
        const uint8_t* data = Data(offset, count * sizeof(T));
        if (!data) return false;
        values.resize(count);
        if (count > 0) std::memcpy(values.data(), data, count * sizeof(T));
        return true;
    }

    bool ReadPoints(std::vector<POINT>& points, size_t offset, size_t count, bool areShort) const {
        if (!areShort) return ReadMany(points, offset, count);
        std::vector<POINTS> small;
        if (!ReadMany(small, offset, count)) return false;
        for (const POINTS& p : small) points.push_back({p.x, p.y});
        return true;
    }

private:
    const uint8_t* bytes;
    size_t size;
};

} // namespace gdi

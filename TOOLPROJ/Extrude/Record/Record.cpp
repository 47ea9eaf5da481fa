#include "TOOLPROJ/Extrude/Record/Record.h"

#include <algorithm>
#include <cstring>
#include <numeric>

namespace extrude {
namespace {
// Takes values from the front of some bytes, as long as there are enough.
class Reader {
public:
    explicit Reader(std::span<const uint8_t> bytes) : bytes(bytes) {}

    int64_t Offset() const { return int64_t(offset); }

    template <class T> bool Take(T& value) { return Copy(&value, sizeof value); }
    template <class T> bool Append(std::vector<T>& values, int32_t count) {
        if (count < 0 || size_t(count) > (bytes.size() - offset) / sizeof(T)) return false;
        values.resize(values.size() + size_t(count));
        return count == 0 || Copy(&values[values.size() - size_t(count)], size_t(count) * sizeof(T));
    }

private:
    bool Copy(void* to, size_t size) {
        if (size > bytes.size() - offset) return false;
        std::memcpy(to, &bytes[offset], size);
        offset += size;
        return true;
    }

    std::span<const uint8_t> bytes;
    size_t offset = 0;
};

bool ReadPath(Reader& reader, ExtrudePath& path) {
    if (!reader.Take(path.record)) return false;
    const ExtrudePathRecord& record = path.record;
    const int32_t contours = uint8_t(record.hasContours) ? record.contourCount : 0;
    if (contours < 0 || contours > INT16_MAX) return false;
    std::vector<int32_t>& lengths = path.contourLengths;
    lengths.assign(record.contourLengths, record.contourLengths + std::min(contours, kInlineContours));
    if (!reader.Append(lengths, std::max(contours - kInlineContours, 0))) return false;
    if (!reader.Append(path.points, record.pointCount)) return false;
    return lengths.empty() ||
           (std::ranges::min(lengths) >= 0 &&
            std::accumulate(lengths.begin(), lengths.end(), int64_t(0)) == record.pointCount);
}

template <class T> void Append(std::vector<uint8_t>& bytes, const T* values, size_t count) {
    const auto* first = reinterpret_cast<const uint8_t*>(values);
    bytes.insert(bytes.end(), first, first + count * sizeof(T));
}
} // namespace

std::optional<Solid> ReadSolid(std::span<const uint8_t> record) {
    Reader reader(record);
    Solid solid;
    if (!reader.Take(solid.header)) return std::nullopt;
    for (int32_t next = solid.header.firstPath; next != 0; next = solid.paths.back().record.nextPath)
        if (next != reader.Offset() || !ReadPath(reader, solid.paths.emplace_back())) return std::nullopt;
    if (std::ssize(solid.paths) != solid.header.pathCount) return std::nullopt;
    return solid;
}

std::vector<uint8_t> WriteSolid(const Solid& solid) {
    ExtrudedObjectRecord header = solid.header;
    header.firstPath = solid.paths.empty() ? 0 : sizeof header;
    header.pathCount = int32_t(solid.paths.size());
    // Older versions kept addresses here while they edited or drew.
    header.state = kStateNormal;
    std::ranges::fill(header.reserved724, 0);
    std::vector<uint8_t> bytes;
    Append(bytes, &header, 1);
    for (const ExtrudePath& path : solid.paths) {
        const std::vector<int32_t>& lengths = path.contourLengths;
        const size_t inlined = std::min<size_t>(lengths.size(), kInlineContours),
                     more = lengths.size() - inlined;
        const size_t size = sizeof path.record + more * sizeof(int32_t) + path.points.size() * sizeof(Vec3);
        ExtrudePathRecord record = path.record;
        record.hasContours = !lengths.empty();
        record.contourCount = int32_t(lengths.size());
        std::copy_n(lengths.begin(), inlined, record.contourLengths);
        record.pointCount = int32_t(path.points.size());
        std::ranges::fill(record.reserved148, 0);
        record.nextPath = &path == &solid.paths.back() ? 0 : int32_t(bytes.size() + size);
        Append(bytes, &record, 1);
        Append(bytes, lengths.data() + inlined, more);
        Append(bytes, path.points.data(), path.points.size());
    }
    return bytes;
}
} // namespace extrude

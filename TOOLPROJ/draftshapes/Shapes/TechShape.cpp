#include "TOOLPROJ/draftshapes/Shapes/TechShape.h"

#include <cstring>

namespace draftshapes {

namespace {

struct RecordCounts {
    double contourCount, entryCount;
};
struct ChunkHeader {
    uint32_t tag, reserved, length;
};

// These take from the front, and answer false when too little is left.
bool TakeBytes(Bytes& bytes, void* into, size_t size) {
    if (size > bytes.size()) return false;
    if (size) std::memcpy(into, bytes.data(), size);
    bytes = bytes.subspan(size);
    return true;
}
template <class T> bool Take(Bytes& bytes, T& value) {
    return TakeBytes(bytes, &value, sizeof value);
}
template <class T> bool Take(Bytes& bytes, std::vector<T>& values, size_t count) {
    if (count > bytes.size() / sizeof(T)) return false;
    values.resize(count);
    return TakeBytes(bytes, values.data(), count * sizeof(T));
}

template <class T> void Append(std::vector<uint8_t>& bytes, const T* values, size_t count = 1) {
    const auto* const first = reinterpret_cast<const uint8_t*>(values);
    bytes.insert(bytes.end(), first, first + count * sizeof(T));
}

bool IsCountUpTo(double value, size_t most) {
    return value >= 0 && value <= double(most) && value == std::floor(value);
}

void ReverseEach(std::span<uint8_t> bytes, size_t width) {
    for (size_t at = 0; at + width <= bytes.size(); at += width)
        std::ranges::reverse(bytes.subspan(at, width));
}

} // namespace

bool TemplateData::Has(uint32_t tag) const {
    return std::ranges::find(chunks, tag, &TemplateChunk::tag) != chunks.end();
}

std::span<const int32_t> TemplateData::Values(uint32_t tag) const {
    const auto found = std::ranges::find(chunks, tag, &TemplateChunk::tag);
    return found == chunks.end() ? std::span<const int32_t>() : found->values;
}

int32_t TemplateData::Value(uint32_t tag, int32_t otherwise) const {
    return Values(tag).empty() ? otherwise : Values(tag).front();
}

std::optional<TemplateData> TemplateData::Read(Bytes bytes) {
    TemplateData data{};
    if (!Take(bytes, data.trailer) || data.trailer.chunkCount < 0) return {};
    for (int32_t i = 0; i < data.trailer.chunkCount; ++i) {
        ChunkHeader header;
        if (!Take(bytes, header) || header.length % sizeof(int32_t) != 0) return {};
        data.chunks.push_back({header.tag, {}});
        if (!Take(bytes, data.chunks.back().values, header.length / sizeof(int32_t))) return {};
    }
    return data;
}

void TemplateData::AppendTo(std::vector<uint8_t>& bytes) const {
    Append(bytes, &trailer);
    for (const auto& [tag, values] : chunks) {
        const ChunkHeader header{tag, 0, uint32_t(values.size() * sizeof(int32_t))};
        Append(bytes, &header);
        Append(bytes, values.data(), values.size());
    }
}

std::vector<Contour> TechShapeRecord::Contours() const {
    std::vector<Contour> contours;
    for (size_t head = 0; head < entries.size(); head += 1 + contours.back().count)
        contours.push_back({0, head + 1, size_t(entries[head].h)});
    int32_t number = int32_t(contours.size());
    for (Contour& contour : contours) contour.number = number--;
    return contours;
}

std::vector<ZVFixedPoint> TechShapeRecord::PointsIn(const Contour& contour, const FixedRect& frame) const {
    std::vector<ZVFixedPoint> points;
    for (size_t i = 0; i < contour.count; ++i) points.push_back(PointIn(entries[contour.first + i], frame));
    return points;
}

void TechShapeRecord::AddContour(std::span<const DoublePoint> points, int32_t contoursAfter) {
    entries.push_back({double(contoursAfter), double(points.size())});
    entries.insert(entries.end(), points.begin(), points.end());
}

std::optional<TechShapeRecord> TechShapeRecord::Read(Bytes bytes) {
    TechShapeRecord record{};
    RecordCounts counts;
    if (!Take(bytes, counts) || !IsCountUpTo(counts.entryCount, bytes.size())) return {};
    std::vector<DoublePoint>& entries = record.entries;
    if (!Take(bytes, entries, size_t(counts.entryCount))) return {};
    if (!std::ranges::all_of(entries, [](DoublePoint entry) { return std::isfinite(entry.v + entry.h); }))
        return {};
    for (size_t head = 0; head < entries.size(); head += 1 + size_t(entries[head].h))
        if (!IsCountUpTo(entries[head].h, std::min<size_t>(entries.size() - head - 1, INT16_MAX))) return {};
    std::optional<TemplateData> source = TemplateData::Read(bytes);
    if (!source || counts.contourCount != double(record.Contours().size())) return {};
    record.source = std::move(*source);
    return record;
}

std::vector<uint8_t> TechShapeRecord::Write() const {
    std::vector<uint8_t> bytes;
    const RecordCounts counts{double(Contours().size()), double(entries.size())};
    Append(bytes, &counts);
    Append(bytes, entries.data(), entries.size());
    source.AppendTo(bytes);
    return bytes;
}

ZVFixedPoint PointIn(DoublePoint fraction, const FixedRect& frame) {
    const ZVFixedPoint size = SizeOf(frame);
    return {Truncated(frame.top + size.v * fraction.v), Truncated(frame.left + size.h * fraction.h)};
}

// Behind the doubles all is 32 bits wide.
void SwapTechShapeRecord(std::span<uint8_t> bytes) {
    std::vector<uint8_t> swapped(bytes.begin(), bytes.end());
    RecordCounts counts;
    if (swapped.size() < sizeof counts) return;
    ReverseEach(std::span(swapped).first(sizeof counts), sizeof(double));
    std::memcpy(&counts, swapped.data(), sizeof counts);
    const std::span<uint8_t> rest = std::span(swapped).subspan(sizeof counts);
    if (!IsCountUpTo(counts.entryCount, rest.size() / sizeof(DoublePoint))) return;
    const size_t tableSize = size_t(counts.entryCount) * sizeof(DoublePoint);
    ReverseEach(rest.first(tableSize), sizeof(double));
    ReverseEach(rest.subspan(tableSize), sizeof(int32_t));
    if (TechShapeRecord::Read(swapped)) std::ranges::copy(swapped, bytes.begin());
}

} // namespace draftshapes

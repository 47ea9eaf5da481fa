#include "TOOLPROJ/Envelope/Objects/Record.h"

#include "Core/API/ToolData.h"

#include <cstring>

namespace envelope {

namespace {

std::span<uint8_t> RecordOf(ObjectRef object) {
    if (!IsEnvelopedObject(object)) return {};
    return {static_cast<uint8_t*>(host->GetToolDataPointer(host->GetObjectToolData(object))),
            size_t(host->GetObjectInfo(object, kInfoToolDataSize))};
}

std::optional<Envelope> ReadEnvelopeRecord(std::span<const uint8_t> bytes) {
    EnvelopeRecord header;
    if (bytes.size() < sizeof header) return {};
    std::memcpy(&header, bytes.data(), sizeof header);
    const int32_t count = header.meshCount;
    if (header.outlineCount != count || !HasPointsFor(header.grid, count) ||
        bytes.size() != sizeof header + 2 * PointListSize(count))
        return {};
    const uint8_t* const mesh = &bytes[sizeof header];
    return Envelope{header.style,
                    header.grid,
                    header.outlineBounds,
                    header.referenceBounds,
                    ReadPointList(mesh, count),
                    ReadPointList(mesh + PointListSize(count), count)};
}

std::vector<uint8_t> BuildEnvelopeRecord(const Envelope& envelope) {
    const auto count = int32_t(envelope.outline.size());
    const EnvelopeRecord header{envelope.style,          count, count, envelope.grid, envelope.outlineBounds,
                                envelope.referenceBounds};
    std::vector<uint8_t> bytes(sizeof header);
    std::memcpy(bytes.data(), &header, sizeof header);
    AppendPointList(bytes, envelope.mesh);
    AppendPointList(bytes, envelope.outline);
    return bytes;
}

} // namespace

bool HasPointsFor(Grid grid, int32_t count) {
    return grid.rows >= 1 && grid.columns >= 1 && count > 0 && size_t(count) == grid.Segments() * kSegment;
}

void AppendPointList(std::vector<uint8_t>& bytes, const Points& points) {
    const int32_t header[] = {0, int32_t(points.size())};
    const size_t at = bytes.size();
    bytes.resize(at + PointListSize(header[1]));
    std::memcpy(&bytes[at], header, sizeof header);
    std::memcpy(&bytes[at + sizeof header], points.data(), points.size() * sizeof(ZVFixedPoint));
}

Points ReadPointList(const uint8_t* list, int32_t count) {
    Points points(static_cast<size_t>(count));
    std::memcpy(points.data(), list + sizeof(PointList), points.size() * sizeof(ZVFixedPoint));
    return points;
}

bool IsEnvelopedObject(ObjectRef object) {
    return host->HasObjectToolData(object) &&
           host->GetToolDataOwner(host->GetObjectToolData(object)) == kToolCodeEnvelope;
}

std::optional<Envelope> EnvelopeOf(ObjectRef object) {
    return ReadEnvelopeRecord(RecordOf(object));
}

Status AttachEnvelope(ObjectRef object, const Envelope& envelope) {
    const std::vector<uint8_t> record = BuildEnvelopeRecord(envelope);
    host->InvalidateObject(object, true);
    if (const Status status =
            host->AttachToolData(object, kToolCodeEnvelope, record.data(), int32_t(record.size())))
        return status;
    Envelope placed = envelope;
    host->GetObjectLocalBounds(object, &placed.referenceBounds);
    RewriteEnvelope(object, placed);
    host->RecalculateObject(object, true);
    return kNoError;
}

void RewriteEnvelope(ObjectRef object, const Envelope& envelope) {
    const std::vector<uint8_t> record = BuildEnvelopeRecord(envelope);
    if (RecordOf(object).size() == record.size()) std::ranges::copy(record, RecordOf(object).begin());
}

// All of it is 32 bits wide.
void SwapEnvelopeRecord(std::span<uint8_t> record) {
    std::vector<uint8_t> swapped(record.begin(), record.end());
    const SwapTemplateEntry fields[] = {{kSwapLong, uint32_t(swapped.size() / sizeof(int32_t))},
                                        {kSwapEnd, 0}};
    host->SwapRecordBytes(swapped.data(), fields);
    if (ReadEnvelopeRecord(swapped)) std::ranges::copy(swapped, record.begin());
}

} // namespace envelope

// An envelope as the tool data of its object.
#pragma once

#include "TOOLPROJ/Envelope/Mesh/Mapping.h"
#include "TOOLPROJ/Envelope/Module.h"

#include <optional>

namespace envelope {

// Stored in documents. The mesh and the outline follow, each as a PointList.
struct EnvelopeRecord {
    EnvelopeStyle style;
    int32_t meshCount, outlineCount;
    Grid grid;
    FixedRect outlineBounds, referenceBounds;
};
static_assert(sizeof(EnvelopeRecord) == 52);

bool HasPointsFor(Grid grid, int32_t count);
void AppendPointList(std::vector<uint8_t>& bytes, const Points& points);
Points ReadPointList(const uint8_t* list, int32_t count);

bool IsEnvelopedObject(ObjectRef object);

// Empty also when the record's counts don't fit each other and its size.
std::optional<Envelope> EnvelopeOf(ObjectRef object);

// The host maps the object's points anew; the reference bounds become its frame.
Status AttachEnvelope(ObjectRef object, const Envelope& envelope);

// Changes the record that is there, and not the object.
void RewriteEnvelope(ObjectRef object, const Envelope& envelope);

// From the other byte order; one that doesn't fit its size stays as it is.
void SwapEnvelopeRecord(std::span<uint8_t> record);

} // namespace envelope

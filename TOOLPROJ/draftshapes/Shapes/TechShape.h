// The record of an easy shape, taken apart. Its points are fractions of the object's frame.
//
// As it is stored: the number of contours and of entries, as doubles; the entries; a TemplateTrailer; the
// chunks of the template, each a tag, a 0, its length in bytes, and 32-bit values.
#pragma once

#include "TOOLPROJ/kits/drafting/Points.h"

#include <optional>
#include <span>
#include <vector>

namespace draftshapes {

using namespace drafting;
using Bytes = std::span<const uint8_t>;

constexpr size_t kSegment = 4; // points of a Bezier segment

struct TemplateChunk {
    uint32_t tag;
    std::vector<int32_t> values;
};
constexpr uint32_t kChunkKind = FourCC("kind");
constexpr uint32_t kChunkDirection = FourCC("Dirc");
constexpr uint32_t kChunkSymmetry = FourCC("Symm");
constexpr uint32_t kChunkHandles = FourCC("Ctrl");
constexpr uint32_t kChunkFreeHandles = FourCC("CPts");
constexpr uint32_t kChunkTakesText = FourCC("WTxt");
constexpr uint32_t kChunkTextContour = FourCC("TxtP");
constexpr uint32_t kChunkShading = FourCC("ShdP");
constexpr uint32_t kChunkOutline = FourCC("BPts");

struct TemplateTrailer {
    int32_t templateReserved;
    int32_t templateCode; // the byte of its group, and its number there
    int32_t statusTextId;
    int32_t chunkCount;
};

// What a shape keeps of its template.
struct TemplateData {
    TemplateTrailer trailer;
    std::vector<TemplateChunk> chunks;

    // Of the first chunk with the tag.
    bool Has(uint32_t tag) const;
    std::span<const int32_t> Values(uint32_t tag) const;
    int32_t Value(uint32_t tag, int32_t otherwise) const;

    // A trailer and its chunks; empty when they don't fit.
    static std::optional<TemplateData> Read(Bytes bytes);
    void AppendTo(std::vector<uint8_t>& bytes) const;
};

struct Contour {
    int32_t number; // they count down to 1
    size_t first;   // its first point among the entries
    size_t count;
};

struct TechShapeRecord {
    // For each contour a head (the contours after it, its points), then its points.
    std::vector<DoublePoint> entries;
    TemplateData source;

    std::vector<Contour> Contours() const;
    std::span<DoublePoint> PointsOf(const Contour& contour) {
        return std::span(entries).subspan(contour.first, contour.count);
    }
    std::vector<ZVFixedPoint> PointsIn(const Contour& contour, const FixedRect& frame) const;
    int32_t TextContour() const { return source.Value(kChunkTextContour, 0); }

    void AddContour(std::span<const DoublePoint> points, int32_t contoursAfter);

    // Empty when a count doesn't fit the size, or a point is no number.
    static std::optional<TechShapeRecord> Read(Bytes bytes);
    std::vector<uint8_t> Write() const;
};

ZVFixedPoint PointIn(DoublePoint fraction, const FixedRect& frame);

// From the other byte order; one that doesn't fit its size stays as it is.
void SwapTechShapeRecord(std::span<uint8_t> bytes);

} // namespace draftshapes

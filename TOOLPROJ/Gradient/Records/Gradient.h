// A gradient fill's record as a value. The module works on such copies, never on an attribute's own record,
// which other objects and undo share.
#pragma once

#include "Core/API/GradientSuite.h"
#include "TOOLPROJ/Gradient/Geometry.h"

#include <optional>
#include <span>
#include <string>
#include <vector>

constexpr Status kNotAGradient = -1;
constexpr int32_t kLastPosition = 100;      // of a stop
constexpr int32_t kMostAppendedStops = 100; // the user can't add more

class Gradient {
public:
    // Of no kind and without flags; points and stops are zero.
    explicit Gradient(int32_t stopCount);

    // Radial, from red to blue.
    static Gradient Default();

    // From a record of the present layout or the older one, unchecked. Empty when its count of stops is
    // impossible or more than the data holds.
    static std::optional<Gradient> Read(const void* data, int32_t size);

    // From a record of the present layout whose size isn't told: who passes it has seen to that.
    static std::optional<Gradient> ReadInMemory(const void* record);

    // Empty also for an attribute of another kind.
    static std::optional<Gradient> Of(AttributeRef paint);

    GradientFillRecord* operator->() { return Record(); }
    GradientFillRecord* Record() { return reinterpret_cast<GradientFillRecord*>(bytes.data()); }
    const GradientFillRecord* operator->() const { return Record(); }
    const GradientFillRecord* Record() const {
        return reinterpret_cast<const GradientFillRecord*>(bytes.data());
    }
    int32_t Size() const { return int32_t(bytes.size()); }

    std::span<ZVGradientColor> Stops() { return {(*this)->stops, size_t((*this)->stopCount)}; }
    std::span<const ZVGradientColor> Stops() const { return {Record()->stops, size_t(Record()->stopCount)}; }
    void SetStopCount(int32_t count);

    bool Has(uint32_t flags) const { return Record()->flags & flags; }
    void Set(uint32_t flags, bool isOn = true) {
        (*this)->flags = (Record()->flags & ~flags) | (isOn ? flags : 0);
    }
    void ForgetRamp() { Set(kGradientRampCached, false); }

    Fixed& StartOpacity() { return (*this)->markBlock[0]; }
    Fixed& EndOpacity() { return (*this)->markBlock[1]; }

    // Into a block of the host's that the caller owns.
    Status CopyTo(AnyBlock* block) const;

    friend bool operator==(const Gradient&, const Gradient&) = default;

private:
    std::vector<uint8_t> bytes;
};

// The two points of these are corners of a box; those of the others give a direction.
constexpr bool IsBoxKind(int32_t kind) {
    return kind == kGradientShape || kind == kGradientRectangular || kind == kGradientElliptical;
}
constexpr bool IsRingKind(int32_t kind) {
    return kind == kGradientRectangular || kind == kGradientElliptical;
}
constexpr bool IsSweepKind(int32_t kind) {
    return kind == kGradientRadial || kind == kGradientSpiral;
}

inline bool IsTransparent(const ZVGradientColor& stop) {
    return stop.color.flags & kColorTransparent;
}
inline bool IsSpot(const ZVGradientColor& stop) {
    return stop.color.flags & kColorSpot;
}
bool HasTransparentStops(const Gradient& gradient);

// Stable. `followed` is the index of a stop, and stays on that stop.
void SortGradientStops(Gradient& gradient, int32_t* followed = nullptr);

// Positions within 0 to 100 and ascending; of stops at one position the last stays.
void NormalizeGradientStops(Gradient& gradient);

// Before drawing: the corners of a box in order, and no kind that can't be drawn.
void SanitizeGradientRecord(Gradient& gradient);

// At a fraction of the way. False when the gradient is full; `index` gets the stop's place among the others.
bool AppendGradientStop(Gradient& gradient, double fraction, const ColorSpec& color,
                        int32_t* index = nullptr);

// Puts two corners in order: the first above and left of the second.
void OrderCorners(ZVFixedPoint& first, ZVFixedPoint& second);

bool ClearGradientMark(GradientFillRecord* record);

std::string NameOf(AttributeRef attribute);

// The fill of an object, or its pen.
inline AttributeRef PaintOf(ObjectRef object, bool isPen) {
    return isPen ? host->GetObjectPen(object) : host->GetObjectFill(object);
}

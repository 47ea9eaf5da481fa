#include "TOOLPROJ/Gradient/Records/Legacy.h"

#include <cstring>

namespace {

struct LegacyStop {
    int32_t position;
    ColorSpec color;
};

// After the stops come the two points once more, and then a name for each stop.
struct LegacyGradientRecord {
    int32_t stopCount;
    int32_t kind;
    ZVFixedPoint centre;
    ZVFixedPoint directionalEnd;
    ZVFixedPoint radialEnd;
    ZVFixedPoint box[2];
    int32_t hueBlend; // 1
    uint16_t flags;
    uint16_t reserved;
    LegacyStop stops[];
};
static_assert(sizeof(LegacyGradientRecord) == 56 && sizeof(LegacyStop) == 28);

constexpr int32_t kNameSize = 30;
constexpr uint16_t kLegacyHueForward = 0x1;
constexpr struct {
    uint16_t legacy;
    uint32_t current;
} kFlags[] = {{0x10, kGradientFullSweep}, {0x100, kGradientReverseSweep}, {0x1000, kGradientBands}};

constexpr int32_t PointsOffset(int32_t stopCount) {
    return int32_t(sizeof(LegacyGradientRecord)) + stopCount * int32_t(sizeof(LegacyStop));
}
constexpr int32_t NamesOffset(int32_t stopCount) {
    return PointsOffset(stopCount) + 2 * int32_t(sizeof(ZVFixedPoint));
}
constexpr int32_t LegacySize(int32_t stopCount) {
    return NamesOffset(stopCount) + stopCount * kNameSize;
}

constexpr SwapTemplateEntry kEnd{kSwapEnd, 0};
constexpr SwapTemplateEntry kHeaderFields[] = {{kSwapLong, 9}, {kSwapLong, 11}, kEnd};
constexpr SwapTemplateEntry kStopFields[] = {{kSwapLong, 1}, {kSwapRecord, kSwapColorSpec}, kEnd};
constexpr SwapTemplateEntry kLegacyHeaderFields[] = {{kSwapLong, 13}, {kSwapShort, 1}, kEnd};
constexpr SwapTemplateEntry kLegacyPointFields[] = {{kSwapLong, 4}, kEnd};

// The header, then as many stops as it counts and the data holds. Answers their number.
template <class Record> int32_t SwapWithStops(void* data, int32_t size, const SwapTemplateEntry* header) {
    if (size < int32_t(sizeof(Record))) return 0;
    auto* record = static_cast<Record*>(data);
    host->SwapRecordBytes(record, header);
    const int32_t room = int32_t((size_t(size) - sizeof(Record)) / sizeof(record->stops[0]));
    const int32_t count = std::clamp(record->stopCount, 0, room);
    for (int32_t i = 0; i < count; ++i) host->SwapRecordBytes(&record->stops[i], kStopFields);
    return count;
}

} // namespace

// The oldest records end with their stops.
std::optional<Gradient> ConvertLegacyGradient(const void* data, int32_t size) {
    if (size < PointsOffset(1)) return {};
    const auto& legacy = *static_cast<const LegacyGradientRecord*>(data);
    const int32_t count = legacy.stopCount;
    if (count < 1 || count > kMostGradientStops || size < PointsOffset(count)) return {};

    Gradient gradient = Gradient::Default();
    gradient.SetStopCount(count);
    for (int32_t i = 0; i < count; ++i)
        gradient->stops[i] = {legacy.stops[i].position, legacy.stops[i].color, ""};
    gradient->kind = legacy.kind;
    if (legacy.kind == kGradientRadial) {
        gradient->first = legacy.centre;
        gradient->second = legacy.radialEnd;
    } else if (legacy.kind == kGradientDirectional) {
        gradient->second = legacy.directionalEnd;
    } else if (IsBoxKind(legacy.kind)) {
        gradient->first = legacy.box[0];
        gradient->second = legacy.box[1];
    } else {
        gradient->kind = kGradientNone;
    }
    for (const auto& flag : kFlags) gradient.Set(flag.current, legacy.flags & flag.legacy);
    gradient.Set(kGradientHueBlend, legacy.hueBlend == 1);
    gradient.Set(kGradientHueBackward, !(legacy.flags & kLegacyHueForward));
    return gradient;
}

std::vector<uint8_t> MakeLegacyGradient(const Gradient& gradient) {
    const int32_t count = gradient->stopCount;
    std::vector<uint8_t> bytes(size_t(LegacySize(count)), 0);
    auto& legacy = *reinterpret_cast<LegacyGradientRecord*>(bytes.data());
    legacy.stopCount = count;
    if (IsSweepKind(gradient->kind)) {
        legacy.kind = kGradientRadial;
        legacy.centre = gradient->first;
        legacy.radialEnd = gradient->second;
    } else if (gradient->kind == kGradientDirectional) {
        legacy.kind = kGradientDirectional;
        legacy.centre = {kFixedHalf, kFixedHalf};
        legacy.directionalEnd = gradient->second;
    } else if (IsBoxKind(gradient->kind)) {
        legacy.kind = gradient->kind;
        legacy.box[0] = gradient->first;
        legacy.box[1] = gradient->second;
    }
    legacy.hueBlend = gradient.Has(kGradientHueBlend);
    legacy.flags = gradient.Has(kGradientHueBackward) ? 0 : kLegacyHueForward;
    for (const auto& flag : kFlags)
        if (gradient.Has(flag.current)) legacy.flags |= flag.legacy;

    const ZVFixedPoint points[] = {gradient->first, gradient->second};
    std::memcpy(bytes.data() + PointsOffset(count), points, sizeof points);
    uint8_t* name = bytes.data() + NamesOffset(count);
    for (int32_t i = 0; i < count; ++i, name += kNameSize) {
        const ZVGradientColor& stop = gradient->stops[i];
        legacy.stops[i] = {stop.position, stop.color};
        std::memcpy(name, stop.name, strnlen(stop.name, kNameSize - 1));
    }
    return bytes;
}

void SwapStoredGradient(void* data, int32_t size) {
    int32_t first = 0;
    if (!data || size < int32_t(sizeof first)) return;
    std::memcpy(&first, data, sizeof first);
    host->SwapLongBytes(&first);
    if (first == kGradientTag) {
        SwapWithStops<GradientFillRecord>(data, size, kHeaderFields);
        return;
    }
    const int32_t count = SwapWithStops<LegacyGradientRecord>(data, size, kLegacyHeaderFields);
    if (count == first && size == LegacySize(count))
        host->SwapRecordBytes(static_cast<uint8_t*>(data) + PointsOffset(count), kLegacyPointFields);
}

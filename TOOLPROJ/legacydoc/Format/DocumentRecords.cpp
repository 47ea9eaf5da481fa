#include "TOOLPROJ/legacydoc/Format/DocumentRecords.h"

#include <cmath>

namespace {
struct HeaderLimits {
    int32_t objectTableSize, scaleTableSize;
    int firstVersion, lastVersion, compression;
};
constexpr HeaderLimits kMacLimits{2'803'600, 13'000, 103, 105, 2};
constexpr HeaderLimits kWindowsLimits{2'817'962, 26'000, 105, 107, 1};
constexpr int32_t kLargestLayerTable = 1'344'000;
constexpr int kOldestVersion = 100;

bool IsWithin(int32_t value, int32_t least, int32_t most) {
    return value >= least && value <= most;
}
} // namespace

bool IsMacHeader(const uint8_t (&raw)[kHeaderSize]) {
    constexpr int kPlatformOffset = 52;
    return raw[kPlatformOffset] != kWindowsPlatform;
}

HeaderKind CheckLegacyHeader(const LegacyHeader& header) {
    const bool isMac = header.platform != kWindowsPlatform;
    const HeaderLimits& limits = isMac ? kMacLimits : kWindowsLimits;
    const int version = (isMac ? header.platform << 8 : 0) | header.formatVersion;
    if (!IsWithin(header.objectTableSize, kObjectRecordSize, limits.objectTableSize) ||
        header.objectDataSize < 0 || !IsWithin(header.layerTableSize, 0, kLargestLayerTable) ||
        !IsWithin(header.scaleTableSize, 0, limits.scaleTableSize) ||
        !IsWithin(header.compression, 0, limits.compression) ||
        !IsWithin(version, kOldestVersion, limits.lastVersion))
        return HeaderKind::NotRecognised;
    if (version < limits.firstVersion) return HeaderKind::OldFormat;
    return std::ranges::min(header.macBlockSizes) < 0 ? HeaderKind::NotRecognised : HeaderKind::Accepted;
}

// Only the first two bytes of the significand count.
double ExtendedToDouble(const Extended& stored, bool isMacFile) {
    const auto word = [&](int low) {
        return isMacFile ? stored[8 - low] << 8 | stored[9 - low] : stored[low + 1] << 8 | stored[low];
    };
    const double value = std::ldexp(word(6) / 32768.0, (word(8) & 0x7FFF) - 16383);
    if (!std::isfinite(value)) return 0;
    return word(8) & 0x8000 ? -value : value;
}

#include "TOOLPROJ/legacydoc/Format/ObjectRecord.h"

#include "Core/API/Objects.h"

namespace {
bool CanBeDashed(const ObjectRecord& record) {
    constexpr int kOtherDashedType = 97;
    constexpr int kTypes[] = {kObjKindLine,    kObjKindRoundRect, kObjKindOval,    kObjKindArc,
                              kObjKindPolygon, kObjKindBezier,    kOtherDashedType};
    return record.type == kObjKindRect ? record.dataLength <= 0 : std::ranges::count(kTypes, record.type) > 0;
}

template <class From, class To> To CopyLengths(const From& from, To to) {
    to.count = std::clamp<int16_t>(from.count, 0, std::size(to.lengths));
    std::copy_n(from.lengths, to.count, to.lengths);
    return to;
}
} // namespace

FixedRect JoinCorners(const int16_t (&whole)[4], const uint16_t (&fractions)[4], bool isMacFile) {
    const auto side = [&](int index) {
        if (!isMacFile) index ^= 1;
        return whole[index] * kFixedOne + fractions[index];
    };
    return {side(0), side(1), side(2), side(3)};
}

void SplitCorners(const FixedRect& corners, int16_t (&whole)[4], uint16_t (&fractions)[4]) {
    const Fixed sides[] = {corners.left, corners.top, corners.right, corners.bottom};
    for (int i = 0; i < 4; ++i) {
        whole[i] = int16_t(sides[i] >> 16);
        fractions[i] = uint16_t(sides[i]);
    }
}

bool IsDashed(const ObjectRecord& record) {
    return CanBeDashed(record) &&
           (record.flags & kRecordIsDashed || (record.type == kObjKindLine && record.second & kLineIsDashed));
}

DashRecord ConvertDashRecord(const LegacyDash& dash) {
    return CopyLengths(dash, DashRecord{kFixedOne, 0, 0, {}});
}

LegacyDash ConvertDashRecord(const DashRecord& dash) {
    return CopyLengths(dash, LegacyDash{});
}

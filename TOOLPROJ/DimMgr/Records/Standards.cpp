#include "TOOLPROJ/DimMgr/Records/Standards.h"

#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/DimMgr/Layout/Geometry.h"
#include "TOOLPROJ/DimMgr/Texts.h"

#include <cstring>
#include <vector>

namespace measure {

namespace {

// The entry holds a count, that many standards, and a spare one.
constexpr int32_t kStandardsEntry = 1;
using Count = int32_t;

PrefResourceRef Entry() {
    return host->GetPrefResource(kToolCodeMeasure, kStandardsEntry);
}

std::vector<DimStandard> ReadUserStandards() {
    const PrefResourceRef entry = Entry();
    const size_t size = entry ? size_t(host->GetPrefResourceSize(entry)) : 0;
    if (size < sizeof(Count)) return {};
    const auto* const bytes = static_cast<const uint8_t*>(host->GetPrefResourcePtr(entry));
    Count count;
    std::memcpy(&count, bytes, sizeof count);
    std::vector<DimStandard> all(
        std::min(size_t(std::max(count, 0)), (size - sizeof count) / sizeof(DimStandard)));
    host->MoveBytes(bytes + sizeof count, all.data(), int64_t(all.size() * sizeof(DimStandard)));
    return all;
}

bool WriteUserStandards(std::vector<DimStandard> all) {
    const auto count = Count(all.size());
    all.emplace_back();
    const size_t size = all.size() * sizeof(DimStandard);
    const PrefResourceRef entry = Entry();
    if (!entry || host->SetPrefResourceSize(entry, int32_t(sizeof count + size)) != kNoError) return false;
    auto* const bytes = static_cast<uint8_t*>(host->GetPrefResourcePtr(entry));
    std::memcpy(bytes, &count, sizeof count);
    std::memcpy(bytes + sizeof count, all.data(), size);
    return true;
}

size_t IndexOf(int32_t item) {
    return size_t(item - kSeparatorItem - 1);
}

// All but the first are metric, and alike.
DimStandard BuiltInStandard(int32_t item) {
    DimStandard standard{.witnessExtension = ToFixed(0.125), .witnessGap = ToFixed(0.0625)};
    if (item != kAnsiItem)
        standard = {.witnessExtension = ToFixed(0.3),
                    .witnessGap = ToFixed(0.2),
                    .textGap = ToFixed(0.1),
                    .leadCharacterLength = ToFixed(0.3),
                    .outsideLineLength = ToFixed(0.6),
                    .centerGap = ToFixed(0.2),
                    .centerExtension = ToFixed(0.3),
                    .centerLength = ToFixed(0.6),
                    .units = kDimCentimetre};
    SetName(standard, LoadResString(kTextFirstStandard + item - 1).GetResString());
    return standard;
}

} // namespace

std::string NameOf(const DimStandard& standard) {
    return {standard.name, strnlen(standard.name, sizeof standard.name)};
}

void SetName(DimStandard& standard, const std::string& name) {
    std::ranges::fill(standard.name, 0);
    name.copy(standard.name, sizeof standard.name - 1);
}

bool StandardsDiffer(const DimStandard& a, const DimStandard& b) {
    return a.units != b.units || a.toleranceSizeScale != b.toleranceSizeScale ||
           a.toleranceSpaceScale != b.toleranceSpaceScale ||
           std::ranges::any_of(kStandardLengths, [&](auto length) { return a.*length != b.*length; });
}

double UnitPoints(int16_t units) {
    return units == kDimInch ? 72 : units == kDimCentimetre ? 72 / 2.54 : units == kDimPica ? 12 : 1;
}

DimStandard StandardOfItem(int32_t item) {
    if (item >= kAnsiItem && item < kSeparatorItem) return BuiltInStandard(item);
    const std::vector<DimStandard> all = ReadUserStandards();
    return IndexOf(item) < all.size() ? all[IndexOf(item)] : BuiltInStandard(kAnsiItem);
}

int32_t FindStandardItem(const DimStandard& standard) {
    for (int32_t item = kAnsiItem, last = kSeparatorItem + CountUserStandards(); item <= last; ++item)
        if (item != kSeparatorItem && NameOf(StandardOfItem(item)) == NameOf(standard)) return item;
    return kAnsiItem;
}

void EnsureUserStandards() {
    if (!Entry() && host->NewPrefResource(kToolCodeMeasure, kStandardsEntry)) WriteUserStandards({});
}

int32_t CountUserStandards() {
    return int32_t(ReadUserStandards().size());
}

bool StoreUserStandard(int32_t item, const DimStandard& standard) {
    std::vector<DimStandard> all = ReadUserStandards();
    if (IndexOf(item) > all.size()) return false;
    if (IndexOf(item) == all.size()) all.emplace_back();
    all[IndexOf(item)] = standard;
    return WriteUserStandards(all);
}

bool DeleteUserStandard(int32_t item) {
    std::vector<DimStandard> all = ReadUserStandards();
    if (IndexOf(item) >= all.size()) return false;
    all.erase(all.begin() + ptrdiff_t(IndexOf(item)));
    return WriteUserStandards(all);
}

} // namespace measure

#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/Extrude/Record/Record.h"

#include <algorithm>
#include <cstring>

namespace extrude {
namespace {
constexpr SwapTemplateEntry ExtrudeHeaderTemplate[] = {{kSwapDouble, 48}, {kSwapWord, 4},   {kSwapDouble, 38},
                                                       {kSwapLong, 8},    {kSwapDouble, 6}, {kSwapLong, 4},
                                                       {kSwapDouble, 9},  {kSwapEnd, 1}};
constexpr SwapTemplateEntry ExtrudePathTemplate[] = {
    {kSwapDouble, 3}, {kSwapLong, 4}, {kSwapDouble, 6}, {kSwapLong, 22}, {kSwapEnd, 1}};
constexpr SwapTemplateEntry ExtrudePointTemplate[] = {{kSwapDouble, 3}, {kSwapEnd, 1}};
constexpr SwapTemplateEntry ExtrudeCountTemplate[] = {{kSwapLong, 1}, {kSwapEnd, 1}};

// Swaps one value after the other, and tells each in this machine's order.
struct Swapper {
    std::span<uint8_t> rest;
    bool isNative;

    template <class T> std::optional<T> Next(const SwapTemplateEntry* fields) {
        if (rest.size() < sizeof(T)) return std::nullopt;
        T before, after;
        std::memcpy(static_cast<void*>(&before), rest.data(), sizeof(T));
        after = before;
        host->SwapRecordBytes(&after, fields);
        std::memcpy(rest.data(), &after, sizeof(T));
        rest = rest.subspan(sizeof(T));
        return isNative ? before : after;
    }

    template <class T> void Several(int64_t count, const SwapTemplateEntry* fields) {
        while (count > 0 && Next<T>(fields)) --count;
    }
};
} // namespace

void SwapExtrudedRecord(std::span<uint8_t> record) {
    Swapper swapper{record, ReadSolid(record).has_value()};
    const auto header = swapper.Next<ExtrudedObjectRecord>(ExtrudeHeaderTemplate);
    for (bool hasMore = header && header->firstPath != 0; hasMore;) {
        const auto path = swapper.Next<ExtrudePathRecord>(ExtrudePathTemplate);
        if (!path) return;
        if (uint8_t(path->hasContours))
            swapper.Several<int32_t>(int64_t(path->contourCount) - kInlineContours, ExtrudeCountTemplate);
        swapper.Several<Vec3>(path->pointCount, ExtrudePointTemplate);
        hasMore = path->nextPath != 0;
    }
}
} // namespace extrude

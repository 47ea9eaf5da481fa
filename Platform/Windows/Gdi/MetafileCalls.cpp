// The calls that metafiles keep as their arguments alone.
#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/Gdi/MetafileRecords.h"
#include <algorithm>
#include <cstring>
#include <iterator>
#include <tuple>
#include <type_traits>

namespace gdi {

namespace {

// Pointers take no number: they ask for old values, which nobody wants here.
template <class T> T Take(std::span<const int> arguments, size_t& next) {
    if constexpr (std::is_pointer_v<T>) {
        return nullptr;
    } else {
        static_assert(sizeof(T) == sizeof(int));
        T value;
        std::memcpy(&value, &arguments[next++], sizeof value);
        return value;
    }
}

template <class Result, class... Arguments> constexpr int CountNumbers(Result (*)(HDC, Arguments...)) {
    return (0 + ... + int(!std::is_pointer_v<Arguments>));
}

template <class Result, class... Arguments>
bool Call(Result (*function)(HDC, Arguments...), HDC dc, std::span<const int> arguments) {
    if (int(arguments.size()) < CountNumbers(function)) return false;
    [[maybe_unused]] size_t next = 0;
    const std::tuple<Arguments...> taken{Take<Arguments>(arguments, next)...};
    // What comes back tells nothing certain: it may be an old value of 0.
    std::apply([&](Arguments... values) { function(dc, values...); }, taken);
    return true;
}

template <auto kFunction> constexpr PlainCall Row(WORD function, int color = -1) {
    return {function, CountNumbers(kFunction), color,
            [](HDC dc, std::span<const int> arguments) { return Call(kFunction, dc, arguments); }};
}

constexpr PlainCall kCalls[] = {
    Row<Arc>(META_ARC),
    Row<Chord>(META_CHORD),
    Row<Ellipse>(META_ELLIPSE),
    Row<ExcludeClipRect>(0x0415),
    Row<ExtFloodFill>(0x0548, 2),
    Row<IntersectClipRect>(0x0416),
    Row<LineTo>(META_LINETO),
    Row<MoveToEx>(0x0214),
    Row<OffsetClipRgn>(0x0220),
    Row<OffsetViewportOrgEx>(0x0211),
    Row<OffsetWindowOrgEx>(0x020F),
    Row<Pie>(META_PIE),
    Row<RealizePalette>(0x0035),
    Row<Rectangle>(META_RECTANGLE),
    Row<RestoreDC>(0x0127),
    Row<RoundRect>(META_ROUNDRECT),
    Row<SaveDC>(0x001E),
    Row<ScaleViewportExtEx>(0x0412),
    Row<ScaleWindowExtEx>(0x0410),
    Row<SetBkColor>(0x0201, 0),
    Row<SetBkMode>(0x0102),
    Row<SetMapMode>(0x0103),
    Row<SetPixelV>(0x041F, 2),
    Row<SetPolyFillMode>(0x0106),
    Row<SetROP2>(0x0104),
    Row<SetStretchBltMode>(0x0107),
    Row<SetTextAlign>(0x012E),
    Row<SetTextCharacterExtra>(0x0108),
    Row<SetTextColor>(0x0209, 0),
    Row<SetTextJustification>(0x020A),
    Row<SetViewportExtEx>(0x020E),
    Row<SetViewportOrgEx>(0x020D),
    Row<SetWindowExtEx>(0x020C),
    Row<SetWindowOrgEx>(0x020B),
};

} // namespace

const PlainCall* FindPlainCall(WORD function) {
    const auto* call = std::ranges::find(kCalls, function, &PlainCall::function);
    return call == std::end(kCalls) ? nullptr : call;
}

} // namespace gdi

// The calls that metafiles keep as their arguments alone.
#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/Gdi/Metafile.h"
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

template <auto kFunction> constexpr PlainCall Row(DWORD enhanced, WORD plain, int color = -1) {
    return {enhanced, plain, CountNumbers(kFunction), color,
            [](HDC dc, std::span<const int> arguments) { return Call(kFunction, dc, arguments); }};
}

constexpr PlainCall kCalls[] = {
    Row<AbortPath>(EMR_ABORTPATH, 0),
    Row<AngleArc>(EMR_ANGLEARC, 0),
    Row<Arc>(EMR_ARC, 0x0817),
    Row<ArcTo>(EMR_ARCTO, 0),
    Row<BeginPath>(EMR_BEGINPATH, 0),
    Row<Chord>(EMR_CHORD, 0x0830),
    Row<CloseFigure>(EMR_CLOSEFIGURE, 0),
    Row<Ellipse>(EMR_ELLIPSE, 0x0418),
    Row<EndPath>(EMR_ENDPATH, 0),
    Row<ExcludeClipRect>(EMR_EXCLUDECLIPRECT, 0x0415),
    Row<ExtFloodFill>(EMR_EXTFLOODFILL, 0x0548, 2),
    Row<FillPath>(EMR_FILLPATH, 0),
    Row<FlattenPath>(EMR_FLATTENPATH, 0),
    Row<IntersectClipRect>(EMR_INTERSECTCLIPRECT, 0x0416),
    Row<LineTo>(EMR_LINETO, 0x0213),
    Row<MoveToEx>(EMR_MOVETOEX, 0x0214),
    Row<OffsetClipRgn>(EMR_OFFSETCLIPRGN, 0x0220),
    Row<OffsetViewportOrgEx>(0, 0x0211),
    Row<OffsetWindowOrgEx>(0, 0x020F),
    Row<Pie>(EMR_PIE, 0x081A),
    Row<RealizePalette>(EMR_REALIZEPALETTE, 0x0035),
    Row<Rectangle>(EMR_RECTANGLE, 0x041B),
    Row<RestoreDC>(EMR_RESTOREDC, 0x0127),
    Row<RoundRect>(EMR_ROUNDRECT, 0x061C),
    Row<SaveDC>(EMR_SAVEDC, 0x001E),
    Row<ScaleViewportExtEx>(EMR_SCALEVIEWPORTEXTEX, 0x0412),
    Row<ScaleWindowExtEx>(EMR_SCALEWINDOWEXTEX, 0x0410),
    Row<SelectClipPath>(EMR_SELECTCLIPPATH, 0),
    Row<SetArcDirection>(EMR_SETARCDIRECTION, 0),
    Row<SetBkColor>(EMR_SETBKCOLOR, 0x0201, 0),
    Row<SetBkMode>(EMR_SETBKMODE, 0x0102),
    Row<SetBrushOrgEx>(EMR_SETBRUSHORGEX, 0),
    Row<SetMapMode>(EMR_SETMAPMODE, 0x0103),
    Row<SetMetaRgn>(EMR_SETMETARGN, 0),
    Row<SetMiterLimit>(EMR_SETMITERLIMIT, 0),
    Row<SetPixelV>(EMR_SETPIXELV, 0x041F, 2),
    Row<SetPolyFillMode>(EMR_SETPOLYFILLMODE, 0x0106),
    Row<SetROP2>(EMR_SETROP2, 0x0104),
    Row<SetStretchBltMode>(EMR_SETSTRETCHBLTMODE, 0x0107),
    Row<SetTextAlign>(EMR_SETTEXTALIGN, 0x012E),
    Row<SetTextCharacterExtra>(0, 0x0108),
    Row<SetTextColor>(EMR_SETTEXTCOLOR, 0x0209, 0),
    Row<SetTextJustification>(0, 0x020A),
    Row<SetViewportExtEx>(EMR_SETVIEWPORTEXTEX, 0x020E),
    Row<SetViewportOrgEx>(EMR_SETVIEWPORTORGEX, 0x020D),
    Row<SetWindowExtEx>(EMR_SETWINDOWEXTEX, 0x020C),
    Row<SetWindowOrgEx>(EMR_SETWINDOWORGEX, 0x020B),
    Row<StrokeAndFillPath>(EMR_STROKEANDFILLPATH, 0),
    Row<StrokePath>(EMR_STROKEPATH, 0),
    Row<WidenPath>(EMR_WIDENPATH, 0),
};

const PlainCall* FindCall(DWORD number, auto PlainCall::*column) {
    const auto* call = std::find_if(std::begin(kCalls), std::end(kCalls),
                                    [&](const PlainCall& row) { return row.*column == number; });
    return number == 0 || call == std::end(kCalls) ? nullptr : call;
}

} // namespace

const PlainCall* FindEnhancedCall(DWORD type) {
    return FindCall(type, &PlainCall::enhanced);
}

const PlainCall* FindPlainCall(WORD function) {
    return FindCall(function, &PlainCall::plain);
}

} // namespace gdi

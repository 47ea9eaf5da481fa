// Playing the records of metafiles.
#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/Gdi/DeviceContext.h"
#include "Platform/Windows/Gdi/Dib.h"
#include "Platform/Windows/Gdi/Draw.h"
#include "Platform/Windows/Gdi/MetafileRecords.h"
#include <algorithm>
#include <cstring>
#include <numeric>

namespace gdi {

namespace {

// Takes a record's words one by one. Past the end they are 0, and the record isn't sound.
class Words {
public:
    explicit Words(const METARECORD* record)
        : next(reinterpret_cast<const uint8_t*>(record) + offsetof(METARECORD, rdParm)),
          left(record->rdSize - 3) {}

    WORD Next() {
        WORD word = 0;
        if (left == 0) {
            isSound = false;
            return 0;
        }
        std::memcpy(&word, next, sizeof word);
        next += sizeof word;
        left--;
        return word;
    }
    int Number() { return int16_t(Next()); }
    DWORD Long() {
        const DWORD low = Next();
        return low | DWORD(Next()) << 16;
    }
    std::vector<POINT> Points(size_t count) {
        std::vector<POINT> points;
        for (; count > 0 && isSound; count--) {
            const int x = Number();
            points.push_back({x, Number()});
        }
        return points;
    }
    // Texts are filled up to whole words.
    std::string Text(size_t length) {
        const size_t words = (length + 1) / 2;
        if (words > left) {
            isSound = false;
            return {};
        }
        std::string text(reinterpret_cast<const char*>(next), length);
        next += words * 2;
        left -= words;
        return text;
    }

    size_t Left() const { return left; }
    const uint8_t* Rest() const { return next; }
    bool IsSound() const { return isSound; }

private:
    const uint8_t* next;
    size_t left;
    bool isSound = true;
};

class RecordPlayer {
public:
    RecordPlayer(HDC dc, std::span<HGDIOBJ> handles, const METARECORD* record)
        : dc(dc), handles(handles), function(record->rdFunction), words(record) {}

    bool Play() {
        if (const PlainCall* call = FindPlainCall(function)) return PlayCall(*call);
        switch (function) {
        case META_EOF:
        case META_SETRELABS:
        case META_SETMAPPERFLAGS:
        case META_ESCAPE:
            return true;
        case META_POLYGON:
        case META_POLYLINE: {
            const std::vector<POINT> points = words.Points(words.Next());
            if (!words.IsSound()) return false;
            const int count = int(points.size());
            return function == META_POLYGON ? Polygon(dc, points.data(), count)
                                            : Polyline(dc, points.data(), count);
        }
        case META_POLYPOLYGON:
            return PlayPolyPolygon();
        case META_FLOODFILL: {
            const COLORREF color = words.Long();
            const int y = words.Number(), x = words.Number();
            return words.IsSound() && ExtFloodFill(dc, x, y, color, FLOODFILLBORDER);
        }
        case META_TEXTOUT:
        case META_EXTTEXTOUT:
            return PlayText();
        case META_SELECTOBJECT:
        case META_SELECTPALETTE:
        case META_DELETEOBJECT:
            return PlayObject();
        case META_SELECTCLIPREGION:
        case META_INVERTREGION:
        case META_PAINTREGION:
        case META_FILLREGION:
        case META_FRAMEREGION:
            return PlayRegion();
        case META_CREATEPENINDIRECT:
        case META_CREATEBRUSHINDIRECT:
        case META_CREATEFONTINDIRECT:
        case META_DIBCREATEPATTERNBRUSH:
        case META_CREATEPALETTE:
        case META_CREATEREGION:
            return Keep(Create());
        case META_SETPALENTRIES:
        case META_RESIZEPALETTE:
            return true; // they change the screen's palette only
        case META_PATBLT:
        case META_DIBBITBLT:
        case META_DIBSTRETCHBLT:
        case META_STRETCHDIB:
            return PlayPicture();
        case META_SETDIBTODEV:
            return PlaySetDIBits();
        }
        return false;
    }

    std::optional<PictureCall> FindPicture() {
        PictureCall call{words.Long(), {}, {}, {}, {}};
        if (function == META_STRETCHDIB) call.colorUse = words.Next();
        const bool hasOwnSize = function == META_DIBSTRETCHBLT || function == META_STRETCHDIB;
        if (hasOwnSize) call.sizeFrom = NextSize();
        if (function != META_PATBLT) call.from = NextPoint();
        // Without a picture there is an empty word in its place.
        const bool hasPicture = function != META_PATBLT && words.Left() > 5;
        if (function == META_DIBBITBLT && !hasPicture) words.Next();
        call.size = NextSize();
        call.to = NextPoint();
        if (!words.IsSound()) return {};
        if (!hasPicture) return call;
        if (!hasOwnSize) call.sizeFrom = call.size;
        const std::optional<DibFormat> format = FindDib(call.colorUse);
        if (!format) return {};
        // More than any code of two bytes can fill.
        if (format->IsCompressed() &&
            int64_t(format->width) * format->height > 128 * int64_t(format->imageSize))
            return {};
        // All but one measure the source from the top.
        if (function != META_STRETCHDIB && !format->topDown)
            call.from.y = format->height - call.from.y - call.sizeFrom.cy;
        call.whole = {format->width, format->height};
        call.info = reinterpret_cast<const BITMAPINFO*>(words.Rest());
        call.bits = words.Rest() + format->size;
        return call;
    }

    std::optional<TextGround> FindGround() {
        for (int i = 0; i < 3; i++) words.Next(); // the place and the length
        if (!(words.Next() & ETO_OPAQUE)) return {};
        const std::vector<POINT> corners = words.Points(2);
        if (!words.IsSound()) return {};
        return TextGround{{corners[0].x, corners[0].y, corners[1].x, corners[1].y},
                          ContextOf(dc)->now.backColor};
    }

private:
    // Arguments stand in reverse order.
    bool PlayCall(const PlainCall& call) {
        std::vector<int> arguments(size_t(call.arguments));
        for (int i = call.arguments - 1; i >= 0; i--) {
            arguments[size_t(i)] = i == call.color ? int(words.Long()) : words.Number();
        }
        if (LiesInBox()) {
            arguments[2]--;
            arguments[3]--;
        }
        return words.IsSound() && call.play(dc, arguments);
    }

    // Shapes that lie in a rectangle. In the mode in which metafiles are played its right and bottom edges
    // belong to them.
    bool LiesInBox() const {
        switch (function) {
        case META_ELLIPSE:
        case META_RECTANGLE:
        case META_ROUNDRECT:
        case META_ARC:
        case META_CHORD:
        case META_PIE:
            return true;
        }
        return false;
    }

    bool PlayPolyPolygon() {
        std::vector<int> counts(words.Next());
        size_t total = 0;
        for (int& count : counts) total += size_t(count = words.Next());
        const std::vector<POINT> points = words.Points(total);
        return words.IsSound() && PolyPolygon(dc, points.data(), counts.data(), int(counts.size()));
    }

    bool PlayText() {
        if (function == META_TEXTOUT) {
            const std::string text = words.Text(words.Next());
            const int y = words.Number(), x = words.Number();
            return words.IsSound() && DrawText(x, y, 0, {}, text, {});
        }
        const int y = words.Number(), x = words.Number();
        const size_t length = words.Next();
        const UINT options = words.Next();
        RECT box{};
        if (options & (ETO_OPAQUE | ETO_CLIPPED)) {
            const std::vector<POINT> corners = words.Points(2);
            if (!words.IsSound()) return false;
            box = {corners[0].x, corners[0].y, corners[1].x, corners[1].y};
        }
        const std::string text = words.Text(length);
        if (!words.IsSound()) return false;
        std::vector<int> distances;
        if (words.Left() >= length) {
            for (size_t i = 0; i < length; i++) distances.push_back(words.Number());
        }
        return DrawText(x, y, options & (ETO_OPAQUE | ETO_CLIPPED), box, text, distances);
    }

    // Whatever size it gets, the letters stand as they do on the screen.
    bool DrawText(int x, int y, UINT options, const RECT& box, const std::string& text,
                  std::vector<int> distances) {
        if (distances.empty()) distances = DistancesOnScreen(text);
        return ExtTextOutA(dc, x, y, options, &box, text.data(), UINT(text.size()), distances.data());
    }

    std::vector<int> DistancesOnScreen(const std::string& text) {
        DeviceContext& context = *ContextOf(dc);
        const std::optional<Matrix> outer = std::exchange(context.now.mapping.outer, std::nullopt);
        context.MappingChanged();
        std::vector<int> ends(text.size());
        SIZE size;
        GetTextExtentExPointA(dc, text.data(), int(text.size()), 0, nullptr, ends.data(), &size);
        context.now.mapping.outer = outer;
        context.MappingChanged();
        std::adjacent_difference(ends.begin(), ends.end(), ends.begin());
        return ends;
    }

    // ---- Objects

    HGDIOBJ NextObject() {
        const size_t place = words.Next();
        return place < handles.size() ? handles[place] : HGDIOBJ();
    }

    // A new object gets the first free place.
    bool Keep(HGDIOBJ object) {
        const auto place = std::find(handles.begin(), handles.end(), HGDIOBJ());
        if (place == handles.end()) {
            DeleteObject(object);
            return false;
        }
        *place = object;
        return bool(object);
    }

    bool PlayObject() {
        const HGDIOBJ object = NextObject();
        if (!object) return false;
        if (function == META_SELECTOBJECT) return bool(SelectObject(dc, object));
        if (function == META_SELECTPALETTE) return bool(SelectPalette(dc, HPALETTE(object), TRUE));
        *std::find(handles.begin(), handles.end(), object) = {};
        return DeleteObject(object);
    }

    bool PlayRegion() {
        const HRGN region(NextObject());
        switch (function) {
        case META_SELECTCLIPREGION:
            return SelectClipRegion(region);
        case META_INVERTREGION:
            return InvertRgn(dc, region);
        case META_PAINTREGION:
            return PaintRgn(dc, region);
        }
        const HBRUSH brush(NextObject());
        if (function == META_FILLREGION) return FillRgn(dc, region, brush);
        const int height = words.Number(), width = words.Number();
        return FrameRgn(dc, region, brush, width, height);
    }

    // The metafile's context had no device of its own: what it took for device coordinates were logical ones.
    bool SelectClipRegion(HRGN handle) {
        const Region* region = Find<Region>(handle);
        if (!region) return SelectClipRgn(dc, {}) != ERROR_REGION;
        const HRGN moved =
            Add<HRGN>(std::make_unique<Region>(Transformed(region->area, ContextOf(dc)->toDevice)));
        const bool selected = SelectClipRgn(dc, moved) != ERROR_REGION;
        DeleteObject(moved);
        return selected;
    }

    HGDIOBJ Create() {
        switch (function) {
        case META_CREATEPENINDIRECT: {
            const int style = words.Next(), width = words.Number();
            words.Next();
            return CreatePen(style, width, words.Long());
        }
        case META_CREATEBRUSHINDIRECT: {
            const UINT style = words.Next();
            const COLORREF color = words.Long();
            const LOGBRUSH brush{style, color, words.Next()};
            return style <= BS_HATCHED ? CreateBrushIndirect(&brush) : HBRUSH();
        }
        case META_DIBCREATEPATTERNBRUSH: {
            words.Next();
            const UINT colorUse = words.Next();
            return FindDib(colorUse) ? CreateDIBPatternBrushPt(words.Rest(), colorUse) : HBRUSH();
        }
        case META_CREATEFONTINDIRECT:
            return CreateFont();
        case META_CREATEPALETTE: {
            words.Next();
            auto palette = std::make_unique<Palette>();
            palette->entries.resize(words.Next());
            if (palette->entries.empty() || palette->entries.size() > words.Left() / 2) return {};
            std::memcpy(palette->entries.data(), words.Rest(),
                        palette->entries.size() * sizeof(PALETTEENTRY));
            return Add<HPALETTE>(std::move(palette));
        }
        default:
            return CreateRegion();
        }
    }

    HFONT CreateFont() {
        LOGFONTA font{};
        for (LONG* number :
             {&font.lfHeight, &font.lfWidth, &font.lfEscapement, &font.lfOrientation, &font.lfWeight}) {
            *number = words.Number();
        }
        // The rest is as in a logical font, with a name that may be short.
        constexpr size_t kStyles = 8;
        const size_t length = std::min(words.Left() * 2, kStyles + LF_FACESIZE - 1);
        const std::string rest = words.Text(length);
        std::memcpy(&font.lfItalic, rest.data(), std::min(rest.size(), kStyles));
        if (rest.size() > kStyles) std::strcpy(font.lfFaceName, rest.substr(kStyles).c_str());
        return CreateFontIndirectA(&font);
    }

    // The region's rows come as bands, each with its number of edges before and after it.
    HRGN CreateRegion() {
        // The band count is the sixth of twelve words before the first band: links, sizes and the region's
        // bounds.
        WORD head[11];
        for (WORD& word : head) word = words.Next();
        const int bands = head[5];
        std::vector<RECT> rectangles;
        for (int band = 0; band < bands && words.IsSound(); band++) {
            const int edges = words.Next(), top = words.Number(), bottom = words.Number();
            for (int i = 0; i + 1 < edges && words.IsSound(); i += 2) {
                const int left = words.Number();
                rectangles.push_back({left, top, words.Number(), bottom});
            }
            words.Next();
        }
        return words.IsSound() ? Add<HRGN>(std::make_unique<Region>(Area(rectangles))) : HRGN();
    }

    // ---- Pictures

    // The packed DIB that the rest of the record is.
    std::optional<DibFormat> FindDib(UINT colorUse, int rows = INT32_MAX) const {
        const size_t size = words.Left() * 2;
        std::optional<DibFormat> format =
            ReadFormat(words.Rest(), colorUse, &*ContextOf(dc)->now.palette, size);
        if (!format || !format->FitsInto(size - format->size, std::min(rows, format->height))) return {};
        return format;
    }

    bool PlayPicture() {
        const std::optional<PictureCall> call = FindPicture();
        if (!call) return false;
        const auto& [operation, to, from, size, sizeFrom, whole, info, bits, colorUse] = *call;
        if (!info) return PatBlt(dc, to.x, to.y, size.cx, size.cy, operation);
        return StretchDIBits(dc, to.x, to.y, size.cx, size.cy, from.x, from.y, sizeFrom.cx, sizeFrom.cy, bits,
                             info, colorUse, operation) > 0;
    }

    bool PlaySetDIBits() {
        const UINT colorUse = words.Next();
        const UINT rows = words.Next(), startRow = words.Next();
        const POINT from = NextPoint();
        const SIZE size = NextSize();
        const POINT to = NextPoint();
        const std::optional<DibFormat> format = FindDib(colorUse, int(rows));
        return format && SetDIBitsToDevice(dc, to.x, to.y, DWORD(size.cx), DWORD(size.cy), from.x, from.y,
                                           startRow, rows, words.Rest() + format->size,
                                           reinterpret_cast<const BITMAPINFO*>(words.Rest()), colorUse) > 0;
    }

    POINT NextPoint() {
        const int y = words.Number();
        return {words.Number(), y};
    }
    SIZE NextSize() {
        const int height = words.Number();
        return {words.Number(), height};
    }

    HDC dc;
    std::span<HGDIOBJ> handles;
    WORD function;
    Words words;
};

} // namespace

bool PlayRecord(HDC dc, std::vector<HGDIOBJ>& objects, const METARECORD* record) {
    return record->rdSize >= 3 && RecordPlayer(dc, objects, record).Play();
}

std::optional<PictureCall> FindPictureCall(HDC dc, const METARECORD* record) {
    switch (record->rdFunction) {
    case META_PATBLT:
    case META_DIBBITBLT:
    case META_DIBSTRETCHBLT:
    case META_STRETCHDIB:
        return record->rdSize >= 3 ? RecordPlayer(dc, {}, record).FindPicture() : std::nullopt;
    default:
        return {};
    }
}

std::optional<TextGround> FindTextGround(HDC dc, const METARECORD* record) {
    if (record->rdFunction != META_EXTTEXTOUT || record->rdSize < 3) return {};
    return RecordPlayer(dc, {}, record).FindGround();
}

} // namespace gdi

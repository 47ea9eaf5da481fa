// Playing the records of enhanced metafiles.
#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/Gdi/CharacterSets.h"
#include "Platform/Windows/Gdi/Copy.h"
#include "Platform/Windows/Gdi/Dib.h"
#include "Platform/Windows/Gdi/Metafile.h"
#include "Platform/Windows/Gdi/RecordReader.h"
#include "Platform/Windows/Gdi/TextFont.h"
#include "Platform/Windows/Kernel/CodePages.h"
#include <algorithm>
#include <cstring>

namespace gdi {

namespace {

class EnhancedPlayer {
public:
    EnhancedPlayer(HDC dc, HANDLETABLE* handles, UINT handleCount, const ENHMETARECORD* record)
        : dc(dc), handles(handles->objectHandle), handleCount(handleCount), type(record->iType),
          record(record) {}

    bool Play() {
        if (const PlainCall* call = FindEnhancedCall(type)) {
            std::vector<int> arguments;
            return record.ReadMany(arguments, sizeof(EMR), size_t(call->arguments)) &&
                   call->play(dc, arguments);
        }
        switch (type) {
        case EMR_HEADER:
        case EMR_EOF:
        case EMR_GDICOMMENT:
        case EMR_SETMAPPERFLAGS:
        case EMR_SETCOLORADJUSTMENT:
            return true;
        case EMR_POLYBEZIER:
        case EMR_POLYGON:
        case EMR_POLYLINE:
        case EMR_POLYBEZIERTO:
        case EMR_POLYLINETO:
            return PlayPoints(type, false);
        case EMR_POLYBEZIER16:
        case EMR_POLYGON16:
        case EMR_POLYLINE16:
        case EMR_POLYBEZIERTO16:
        case EMR_POLYLINETO16:
            return PlayPoints(type - EMR_POLYBEZIER16 + EMR_POLYBEZIER, true);
        case EMR_POLYPOLYLINE:
        case EMR_POLYPOLYGON:
            return PlayFigures(type == EMR_POLYPOLYGON, false);
        case EMR_POLYPOLYLINE16:
        case EMR_POLYPOLYGON16:
            return PlayFigures(type == EMR_POLYPOLYGON16, true);
        case EMR_POLYDRAW:
        case EMR_POLYDRAW16:
            return PlayDraw(type == EMR_POLYDRAW16);
        case EMR_SETWORLDTRANSFORM:
        case EMR_MODIFYWORLDTRANSFORM:
            return PlayTransform();
        case EMR_SELECTOBJECT:
        case EMR_SELECTPALETTE:
        case EMR_DELETEOBJECT:
            return PlayObject();
        case EMR_CREATEPEN:
        case EMR_EXTCREATEPEN:
            return PlayPen();
        case EMR_CREATEBRUSHINDIRECT:
        case EMR_CREATEDIBPATTERNBRUSHPT:
        case EMR_CREATEMONOBRUSH:
            return PlayBrush();
        case EMR_EXTCREATEFONTINDIRECTW:
            return PlayFont();
        case EMR_CREATEPALETTE:
        case EMR_SETPALETTEENTRIES:
        case EMR_RESIZEPALETTE:
            return PlayPalette();
        case EMR_EXTTEXTOUTA:
        case EMR_EXTTEXTOUTW:
            return PlayText();
        case EMR_BITBLT:
        case EMR_STRETCHBLT:
            return PlayBlt();
        case EMR_STRETCHDIBITS:
            return PlayStretchDIBits();
        case EMR_SETDIBITSTODEVICE:
            return PlaySetDIBits();
        case EMR_FILLRGN:
        case EMR_FRAMERGN:
        case EMR_INVERTRGN:
        case EMR_PAINTRGN:
            return PlayRegion();
        case EMR_EXTSELECTCLIPRGN:
            return PlayClipRegion();
        }
        return false;
    }

private:
    // ---- Lines

    bool PlayPoints(DWORD kind, bool areShort) {
        EMRPOLYLINE head;
        std::vector<POINT> points;
        if (!record.Read(head) || !record.ReadPoints(points, sizeof head, head.cptl, areShort)) return false;
        switch (kind) {
        case EMR_POLYBEZIER:
            return PolyBezier(dc, points.data(), head.cptl);
        case EMR_POLYGON:
            return Polygon(dc, points.data(), int(head.cptl));
        case EMR_POLYLINE:
            return Polyline(dc, points.data(), int(head.cptl));
        case EMR_POLYBEZIERTO:
            return PolyBezierTo(dc, points.data(), head.cptl);
        default:
            return PolylineTo(dc, points.data(), head.cptl);
        }
    }

    bool PlayFigures(bool closed, bool areShort) {
        EMRPOLYPOLYLINE head;
        std::vector<DWORD> counts;
        std::vector<POINT> points;
        if (!record.Read(head) || !record.ReadMany(counts, sizeof head, head.nPolys)) return false;
        if (!record.ReadPoints(points, sizeof head + counts.size() * sizeof(DWORD), head.cptl, areShort))
            return false;
        uint64_t total = 0;
        for (DWORD count : counts) total += count;
        if (total > points.size()) return false;
        if (!closed) return PolyPolyline(dc, points.data(), counts.data(), head.nPolys);
        const std::vector<int> sizes(counts.begin(), counts.end());
        return PolyPolygon(dc, points.data(), sizes.data(), int(head.nPolys));
    }

    bool PlayDraw(bool areShort) {
        EMRPOLYDRAW head;
        std::vector<POINT> points;
        if (!record.Read(head) || !record.ReadPoints(points, sizeof head, head.cptl, areShort)) return false;
        const uint8_t* types =
            record.Data(sizeof head + head.cptl * (areShort ? sizeof(POINTS) : sizeof(POINT)), head.cptl);
        return types && PolyDraw(dc, points.data(), types, int(head.cptl));
    }

    bool PlayTransform() {
        XFORM transform;
        DWORD how = 0;
        if (!record.Read(transform, sizeof(EMR))) return false;
        if (type == EMR_SETWORLDTRANSFORM) return SetWorldTransform(dc, &transform);
        return record.Read(how, sizeof(EMR) + sizeof transform) && ModifyWorldTransform(dc, &transform, how);
    }

    // ---- Objects

    // The object at a place of the table; 0 when there is none.
    HGDIOBJ ObjectAt(DWORD place) const {
        if (place & ENHMETA_STOCK_OBJECT) return GetStockObject(int(place & ~ENHMETA_STOCK_OBJECT));
        return place > 0 && place < handleCount ? handles[place] : HGDIOBJ();
    }

    bool Keep(DWORD place, HGDIOBJ object) {
        if (place == 0 || place >= handleCount) {
            DeleteObject(object);
            return false;
        }
        if (handles[place]) DeleteObject(handles[place]);
        handles[place] = object;
        return bool(object);
    }

    bool PlayObject() {
        DWORD place;
        if (!record.Read(place, sizeof(EMR)) || !ObjectAt(place)) return false;
        if (type == EMR_SELECTPALETTE) return bool(SelectPalette(dc, HPALETTE(ObjectAt(place)), TRUE));
        if (type == EMR_SELECTOBJECT) return bool(SelectObject(dc, ObjectAt(place)));
        if (place & ENHMETA_STOCK_OBJECT) return false;
        return DeleteObject(std::exchange(handles[place], HGDIOBJ()));
    }

    bool PlayPen() {
        if (type == EMR_CREATEPEN) {
            EMRCREATEPEN pen;
            return record.Read(pen) && Keep(pen.ihPen, CreatePenIndirect(&pen.lopn));
        }
        EMREXTCREATEPEN pen{};
        std::vector<DWORD> dashes;
        const size_t start = offsetof(EMREXTCREATEPEN, elp) + offsetof(EXTLOGPEN, elpStyleEntry);
        const uint8_t* head = record.Data(0, start);
        if (!head) return false;
        std::memcpy(static_cast<void*>(&pen), head, start);
        if (!record.ReadMany(dashes, start, pen.elp.elpNumEntries)) return false;
        // A pattern isn't kept in the pen's own record; its colour has to do.
        const bool hasPattern = pen.elp.elpBrushStyle >= BS_PATTERN;
        const LOGBRUSH brush{hasPattern ? UINT(BS_SOLID) : pen.elp.elpBrushStyle, pen.elp.elpColor,
                             pen.elp.elpHatch};
        return Keep(pen.ihPen, ExtCreatePen(pen.elp.elpPenStyle, pen.elp.elpWidth, &brush,
                                            DWORD(dashes.size()), dashes.data()));
    }

    bool PlayBrush() {
        if (type == EMR_CREATEBRUSHINDIRECT) {
            EMRCREATEBRUSHINDIRECT brush;
            if (!record.Read(brush)) return false;
            const LOGBRUSH log{brush.lb.lbStyle, brush.lb.lbColor, brush.lb.lbHatch};
            return log.lbStyle <= BS_HATCHED && Keep(brush.ihBrush, CreateBrushIndirect(&log));
        }
        EMRCREATEDIBPATTERNBRUSHPT brush;
        if (!record.Read(brush)) return false;
        const std::optional<DibPixels> dib =
            ReadDib(brush.offBmi, brush.cbBmi, brush.offBits, brush.cbBits, DIB_RGB_COLORS);
        if (!dib) return false;
        const Pixels& pixels = dib->pixels;
        const HBITMAP bitmap =
            CreateBitmap(pixels.width, pixels.height, 1, type == EMR_CREATEMONOBRUSH ? 1 : 32, nullptr);
        if (!bitmap) return false;
        for (int y = 0; y < pixels.height; y++) CopyRow(pixels, y, Find<Bitmap>(bitmap)->pixels, y);
        const HBRUSH made = CreatePatternBrush(bitmap);
        DeleteObject(bitmap);
        return Keep(brush.ihBrush, made);
    }

    bool PlayFont() {
        EMREXTCREATEFONTINDIRECTW font;
        if (!record.Read(font)) return false;
        LOGFONTA log{};
        std::memcpy(static_cast<void*>(&log), &font.elfLogFont, offsetof(LOGFONTA, lfFaceName));
        std::u16string_view wide(font.elfLogFont.lfFaceName, LF_FACESIZE);
        const std::string name = FromUnicode(wide.substr(0, wide.find(u'\0')));
        name.copy(log.lfFaceName, LF_FACESIZE - 1);
        return Keep(font.ihFont, CreateFontIndirectA(&log));
    }

    bool PlayPalette() {
        EMRSETPALETTEENTRIES change;
        std::vector<PALETTEENTRY> entries;
        if (type == EMR_RESIZEPALETTE) {
            DWORD numbers[2];
            return record.Read(numbers, sizeof(EMR)) &&
                   ResizePalette(HPALETTE(ObjectAt(numbers[0])), numbers[1]);
        }
        if (type == EMR_SETPALETTEENTRIES) {
            return record.Read(change) && record.ReadMany(entries, sizeof change, change.cEntries) &&
                   SetPaletteEntries(HPALETTE(ObjectAt(change.ihPal)), change.iStart, change.cEntries,
                                     entries.data());
        }
        EMRCREATEPALETTE palette;
        const size_t start = offsetof(EMRCREATEPALETTE, lgpl) + offsetof(LOGPALETTE, palPalEntry);
        if (!record.Read(palette) || !record.ReadMany(entries, start, palette.lgpl.palNumEntries))
            return false;
        auto made = std::make_unique<Palette>();
        made->entries = std::move(entries);
        return Keep(palette.ihPal, Add<HPALETTE>(std::move(made)));
    }

    // ---- Texts

    bool PlayText() {
        EMREXTTEXTOUTA head;
        if (!record.Read(head)) return false;
        const EMRTEXT& line = head.emrtext;
        constexpr DWORD kGlyphNumbers = 0x10, kTwoDistances = 0x2000;
        if (line.fOptions & (kGlyphNumbers | kTwoDistances)) return false;
        std::vector<int> distances;
        if (line.offDx && !record.ReadMany(distances, line.offDx, line.nChars)) return false;
        std::string text;
        if (type == EMR_EXTTEXTOUTA) {
            const uint8_t* characters = record.Data(line.offString, line.nChars);
            if (!characters) return false;
            text.assign(reinterpret_cast<const char*>(characters), line.nChars);
        } else {
            std::vector<char16_t> characters;
            if (!record.ReadMany(characters, line.offString, line.nChars)) return false;
            text = Encode({characters.data(), characters.size()}, distances);
        }
        return ExtTextOutA(dc, line.ptlReference.x, line.ptlReference.y, line.fOptions, &line.rcl,
                           text.data(), UINT(text.size()), distances.empty() ? nullptr : distances.data());
    }

    // In the font's code page. A character of two bytes gets its distance at the first one.
    std::string Encode(std::u16string_view characters, std::vector<int>& distances) const {
        const UINT codePage = CodePageOf(BYTE(GetTextCharset(dc)));
        std::string text;
        std::vector<int> spread;
        for (size_t i = 0; i < characters.size(); i++) {
            const std::string character =
                FromUnicode(characters.substr(i, 1), codePage ? codePage : kWesternCodePage);
            text += character;
            if (distances.empty() || character.empty()) continue;
            spread.push_back(distances[i]);
            spread.resize(text.size());
        }
        distances = std::move(spread);
        return text;
    }

    // ---- Pictures

    std::optional<DibPixels> ReadDib(DWORD infoAt, DWORD infoSize, DWORD bitsAt, DWORD bitsSize,
                                     DWORD colorUse, std::optional<int> rows = {}) const {
        const uint8_t* info = record.Data(infoAt, infoSize);
        const uint8_t* bits = record.Data(bitsAt, bitsSize);
        if (!info || !bits) return {};
        std::optional<DibFormat> format = ReadFormat(info, colorUse, &*ContextOf(dc)->now.palette, infoSize);
        if (!format) return {};
        const int height = rows ? std::min(*rows, format->height) : format->height;
        if (height <= 0 || !format->FitsInto(bitsSize, height)) return {};
        return ReadPixels(*format, bits, height);
    }

    bool PlayBlt() {
        EMRSTRETCHBLT blt{};
        if (type == EMR_STRETCHBLT ? !record.Read(blt) : !record.Read(static_cast<EMRBITBLT&>(blt)))
            return false;
        if (type == EMR_BITBLT) {
            blt.cxSrc = blt.cxDest;
            blt.cySrc = blt.cyDest;
        }
        if (blt.cbBmiSrc == 0) return PatBlt(dc, blt.xDest, blt.yDest, blt.cxDest, blt.cyDest, blt.dwRop);
        const std::optional<DibPixels> dib =
            ReadDib(blt.offBmiSrc, blt.cbBmiSrc, blt.offBitsSrc, blt.cbBitsSrc, blt.iUsageSrc);
        if (!dib) return false;
        const Matrix toPixels = MatrixOf(blt.xformSrc);
        const POINT a = Rounded(toPixels({double(blt.xSrc), double(blt.ySrc)}));
        const POINT b = Rounded(toPixels({double(blt.xSrc) + blt.cxSrc, double(blt.ySrc) + blt.cySrc}));
        return Copy(*dib, {a.x, a.y, b.x, b.y}, BoxAt(blt.xDest, blt.yDest, blt.cxDest, blt.cyDest),
                    blt.dwRop);
    }

    bool PlayStretchDIBits() {
        EMRSTRETCHDIBITS blt;
        if (!record.Read(blt)) return false;
        if (blt.cbBmiSrc == 0) return PatBlt(dc, blt.xDest, blt.yDest, blt.cxDest, blt.cyDest, blt.dwRop);
        const std::optional<DibPixels> dib =
            ReadDib(blt.offBmiSrc, blt.cbBmiSrc, blt.offBitsSrc, blt.cbBitsSrc, blt.iUsageSrc);
        if (!dib) return false;
        // The source is measured from the lower left corner, unless its rows come from the top.
        const RECT from = BoxAt(blt.xSrc, blt.ySrc, blt.cxSrc, blt.cySrc);
        return Copy(*dib, dib->pixels.stride > 0 ? from : Flipped(from, dib->pixels.height),
                    BoxAt(blt.xDest, blt.yDest, blt.cxDest, blt.cyDest), blt.dwRop);
    }

    bool Copy(const DibPixels& dib, const RECT& from, const RECT& to, DWORD operation) {
        CopyInto(*ContextOf(dc), to, {&dib.pixels, from, false, 0xFFFFFF}, operation);
        return true;
    }

    bool PlaySetDIBits() {
        EMRSETDIBITSTODEVICE set;
        if (!record.Read(set) || !ReadDib(set.offBmiSrc, set.cbBmiSrc, set.offBitsSrc, set.cbBitsSrc,
                                          set.iUsageSrc, int(set.cScans))) {
            return false;
        }
        const void* info = record.Data(set.offBmiSrc, set.cbBmiSrc);
        return SetDIBitsToDevice(dc, set.xDest, set.yDest, DWORD(set.cxSrc), DWORD(set.cySrc), set.xSrc,
                                 set.ySrc, set.iStartScan, set.cScans,
                                 record.Data(set.offBitsSrc, set.cbBitsSrc),
                                 static_cast<const BITMAPINFO*>(info), set.iUsageSrc) > 0;
    }

    // ---- Regions

    HRGN ReadRegion(size_t offset, DWORD size, const XFORM* transform) const {
        std::vector<DWORD> data;
        if (!record.ReadMany(data, offset, size / sizeof(DWORD))) return {};
        return ExtCreateRegion(transform, size, reinterpret_cast<const RGNDATA*>(data.data()));
    }

    bool PlayRegion() {
        EMRFRAMERGN head{};
        const size_t size = type == EMR_FRAMERGN  ? sizeof(EMRFRAMERGN)
                            : type == EMR_FILLRGN ? sizeof(EMRFILLRGN)
                                                  : sizeof(EMRINVERTRGN);
        const uint8_t* data = record.Data(0, size);
        if (!data) return false;
        std::memcpy(static_cast<void*>(&head), data, size);
        const HRGN region = ReadRegion(size, head.cbRgnData, nullptr);
        if (!region) return false;
        const HBRUSH brush(ObjectAt(head.ihBrush));
        const bool done = type == EMR_FILLRGN ? FillRgn(dc, region, brush)
                          : type == EMR_FRAMERGN
                              ? FrameRgn(dc, region, brush, head.szlStroke.cx, head.szlStroke.cy)
                          : type == EMR_PAINTRGN ? PaintRgn(dc, region)
                                                 : InvertRgn(dc, region);
        DeleteObject(region);
        return done;
    }

    bool PlayClipRegion() {
        EMREXTSELECTCLIPRGN head;
        if (!record.Read(head)) return false;
        if (head.cbRgnData == 0) return ExtSelectClipRgn(dc, {}, int(head.iMode)) != ERROR_REGION;
        // It is in the device coordinates of the metafile.
        const std::optional<Matrix>& outer = ContextOf(dc)->now.mapping.outer;
        const XFORM transform = XformOf(outer ? *outer : Matrix());
        const HRGN region = ReadRegion(sizeof head, head.cbRgnData, &transform);
        const bool done = region && ExtSelectClipRgn(dc, region, int(head.iMode)) != ERROR_REGION;
        DeleteObject(region);
        return done;
    }

    HDC dc;
    HGDIOBJ* handles;
    UINT handleCount;
    DWORD type;
    RecordReader record;
};

} // namespace

} // namespace gdi

using namespace gdi;

BOOL PlayEnhMetaFileRecord(HDC dc, HANDLETABLE* handles, const ENHMETARECORD* record, UINT handleCount) {
    if (!ContextOf(dc) || !handles || !record || record->nSize < sizeof(EMR)) return FALSE;
    return EnhancedPlayer(dc, handles, handleCount, record).Play();
}

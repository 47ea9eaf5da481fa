// The records of Windows metafiles. A function's upper byte tells how many words its call has for arguments.
#pragma once

#include "Platform/Windows/Gdi/Bitmaps.h"
#include "Platform/Windows/Types.h"

#include <functional>
#include <optional>
#include <span>
#include <vector>

#pragma pack(push, 2)
struct METAHEADER {
    WORD mtType; // 1 in memory, 2 in a file
    WORD mtHeaderSize, mtVersion;
    DWORD mtSize; // this and the other sizes in words of 2 bytes
    WORD mtNoObjects;
    DWORD mtMaxRecord;
    WORD mtNoParameters;
};
struct METARECORD {
    DWORD rdSize;
    WORD rdFunction;
    WORD rdParm[1];
};
#pragma pack(pop)
static_assert(sizeof(METAHEADER) == 18);

enum : WORD {
    META_EOF = 0x0000,
    META_SETPALENTRIES = 0x0037,
    META_CREATEPALETTE = 0x00F7,
    META_SETRELABS = 0x0105,
    META_INVERTREGION = 0x012A,
    META_PAINTREGION = 0x012B,
    META_SELECTCLIPREGION = 0x012C,
    META_SELECTOBJECT = 0x012D,
    META_RESIZEPALETTE = 0x0139,
    META_DIBCREATEPATTERNBRUSH = 0x0142,
    META_DELETEOBJECT = 0x01F0,
    META_LINETO = 0x0213,
    META_FILLREGION = 0x0228,
    META_SETMAPPERFLAGS = 0x0231,
    META_SELECTPALETTE = 0x0234,
    META_CREATEPENINDIRECT = 0x02FA,
    META_CREATEFONTINDIRECT = 0x02FB,
    META_CREATEBRUSHINDIRECT = 0x02FC,
    META_POLYGON = 0x0324,
    META_POLYLINE = 0x0325,
    META_ELLIPSE = 0x0418,
    META_FLOODFILL = 0x0419,
    META_RECTANGLE = 0x041B,
    META_FRAMEREGION = 0x0429,
    META_TEXTOUT = 0x0521,
    META_POLYPOLYGON = 0x0538,
    META_ROUNDRECT = 0x061C,
    META_PATBLT = 0x061D,
    META_ESCAPE = 0x0626,
    META_CREATEREGION = 0x06FF,
    META_ARC = 0x0817,
    META_PIE = 0x081A,
    META_CHORD = 0x0830,
    META_BITBLT = 0x0922,
    META_DIBBITBLT = 0x0940,
    META_EXTTEXTOUT = 0x0A32,
    META_STRETCHBLT = 0x0B23,
    META_DIBSTRETCHBLT = 0x0B41,
    META_SETDIBTODEV = 0x0D33,
    META_STRETCHDIB = 0x0F43,
};

namespace gdi {

// Plays one into the context. Objects that records make lie in the table, where others find them by their
// place.
bool PlayRecord(HDC dc, std::vector<HGDIOBJ>& objects, const METARECORD* record);

// Calls back for each record of a metafile with what plays it.
using RecordReader = std::function<void(const METARECORD& record, const std::function<void()>& play)>;
bool PlayRecords(HDC dc, HENHMETAFILE metafile, const RECT& rectangle, const RecordReader& read);

// The context's path in device coordinates, with fractions: a metafile's own units may be coarse. Null while
// there is none.
const struct Path* FinishedPath(HDC dc);

// The clip in device coordinates as rectangles, or nothing when the context has none.
std::optional<std::vector<RECT>> ClipRectangles(HDC dc);

// What a record paints that isn't a shape: a part of a packed picture or, without one, the brush.
struct PictureCall {
    DWORD operation;
    POINT to, from; // in logical units, and in pixels as StretchDIBits counts them
    SIZE size, sizeFrom;
    SIZE whole{}; // picture
    const BITMAPINFO* info = nullptr;
    const void* bits = nullptr;
    UINT colorUse = 0;
};
// Nothing for records that do something else, or are damaged.
std::optional<PictureCall> FindPictureCall(HDC dc, const METARECORD* record);

// The box that a record of text fills behind its letters. Some programs fill all their boxes so, without
// text.
struct TextGround {
    RECT box; // in logical units
    COLORREF color;
};
std::optional<TextGround> FindTextGround(HDC dc, const METARECORD* record);

// A call that is kept as nothing but its arguments.
struct PlainCall {
    WORD function;
    int arguments; // numbers, without pointers
    int color;     // which argument is a colour, which takes two words; -1 for none
    bool (*play)(HDC dc, std::span<const int> arguments);
};
const PlainCall* FindPlainCall(WORD function);

} // namespace gdi

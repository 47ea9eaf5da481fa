// The records of enhanced metafiles, for programs that read or write them.
//
// Most hold the arguments of the function that they are named for, in its order, as 32-bit numbers after the
// header; a shape's right and bottom edge then belong to it. The others have structs here. Data that a record
// carries along is found by its offset from the record's beginning. Types ending in 16 have points of two
// 16-bit numbers.
#pragma once

#include "Platform/Windows/Gdi/Bitmaps.h"
#include "Platform/Windows/Gdi/Contexts.h"
#include "Platform/Windows/Gdi/Fonts.h"
#include "Platform/Windows/Gdi/Shapes.h"

enum : DWORD {
    EMR_HEADER = 1,
    EMR_POLYBEZIER,
    EMR_POLYGON,
    EMR_POLYLINE,
    EMR_POLYBEZIERTO,
    EMR_POLYLINETO,
    EMR_POLYPOLYLINE,
    EMR_POLYPOLYGON,
    EMR_SETWINDOWEXTEX,
    EMR_SETWINDOWORGEX,
    EMR_SETVIEWPORTEXTEX,
    EMR_SETVIEWPORTORGEX,
    EMR_SETBRUSHORGEX,
    EMR_EOF,
    EMR_SETPIXELV,
    EMR_SETMAPPERFLAGS,
    EMR_SETMAPMODE,
    EMR_SETBKMODE,
    EMR_SETPOLYFILLMODE,
    EMR_SETROP2,
    EMR_SETSTRETCHBLTMODE,
    EMR_SETTEXTALIGN,
    EMR_SETCOLORADJUSTMENT,
    EMR_SETTEXTCOLOR,
    EMR_SETBKCOLOR,
    EMR_OFFSETCLIPRGN,
    EMR_MOVETOEX,
    EMR_SETMETARGN,
    EMR_EXCLUDECLIPRECT,
    EMR_INTERSECTCLIPRECT,
    EMR_SCALEVIEWPORTEXTEX,
    EMR_SCALEWINDOWEXTEX,
    EMR_SAVEDC,
    EMR_RESTOREDC,
    EMR_SETWORLDTRANSFORM,
    EMR_MODIFYWORLDTRANSFORM,
    EMR_SELECTOBJECT,
    EMR_CREATEPEN,
    EMR_CREATEBRUSHINDIRECT,
    EMR_DELETEOBJECT,
    EMR_ANGLEARC,
    EMR_ELLIPSE,
    EMR_RECTANGLE,
    EMR_ROUNDRECT,
    EMR_ARC,
    EMR_CHORD,
    EMR_PIE,
    EMR_SELECTPALETTE,
    EMR_CREATEPALETTE,
    EMR_SETPALETTEENTRIES,
    EMR_RESIZEPALETTE,
    EMR_REALIZEPALETTE,
    EMR_EXTFLOODFILL,
    EMR_LINETO,
    EMR_ARCTO,
    EMR_POLYDRAW,
    EMR_SETARCDIRECTION,
    EMR_SETMITERLIMIT,
    EMR_BEGINPATH,
    EMR_ENDPATH,
    EMR_CLOSEFIGURE,
    EMR_FILLPATH,
    EMR_STROKEANDFILLPATH,
    EMR_STROKEPATH,
    EMR_FLATTENPATH,
    EMR_WIDENPATH,
    EMR_SELECTCLIPPATH,
    EMR_ABORTPATH,
    EMR_GDICOMMENT = 70,
    EMR_FILLRGN,
    EMR_FRAMERGN,
    EMR_INVERTRGN,
    EMR_PAINTRGN,
    EMR_EXTSELECTCLIPRGN,
    EMR_BITBLT,
    EMR_STRETCHBLT,
    EMR_MASKBLT,
    EMR_PLGBLT,
    EMR_SETDIBITSTODEVICE,
    EMR_STRETCHDIBITS,
    EMR_EXTCREATEFONTINDIRECTW,
    EMR_EXTTEXTOUTA,
    EMR_EXTTEXTOUTW,
    EMR_POLYBEZIER16,
    EMR_POLYGON16,
    EMR_POLYLINE16,
    EMR_POLYBEZIERTO16,
    EMR_POLYLINETO16,
    EMR_POLYPOLYLINE16,
    EMR_POLYPOLYGON16,
    EMR_POLYDRAW16,
    EMR_CREATEMONOBRUSH,
    EMR_CREATEDIBPATTERNBRUSHPT,
    EMR_EXTCREATEPEN,
};

struct EMR {
    DWORD iType, nSize;
};
struct POINTS {
    int16_t x, y;
};

// EMR_POLYBEZIER to EMR_POLYLINETO. What is drawn on (rclBounds) is in device coordinates.
struct EMRPOLYLINE {
    EMR emr;
    RECT rclBounds;
    DWORD cptl; // points that follow; POINT, or POINTS in the 16-bit records
};
// EMR_POLYPOLYLINE and EMR_POLYPOLYGON
struct EMRPOLYPOLYLINE {
    EMR emr;
    RECT rclBounds;
    DWORD nPolys, cptl; // a count for each figure follows, then all points
};
struct EMRPOLYDRAW {
    EMR emr;
    RECT rclBounds;
    DWORD cptl; // the points follow, then a byte for each with its type
};

// Objects are named by their place in the metafile's table, or ENHMETA_STOCK_OBJECT with the stock object's
// number.
constexpr DWORD ENHMETA_STOCK_OBJECT = 0x80000000;
struct EMRCREATEPEN {
    EMR emr;
    DWORD ihPen;
    LOGPEN lopn;
};
struct LOGBRUSH32 {
    UINT lbStyle;
    COLORREF lbColor;
    DWORD lbHatch;
};
struct EMRCREATEBRUSHINDIRECT {
    EMR emr;
    DWORD ihBrush;
    LOGBRUSH32 lb;
};
// EMR_CREATEDIBPATTERNBRUSHPT and EMR_CREATEMONOBRUSH
struct EMRCREATEDIBPATTERNBRUSHPT {
    EMR emr;
    DWORD ihBrush, iUsage, offBmi, cbBmi, offBits, cbBits;
};
struct EMREXTCREATEPEN {
    EMR emr;
    DWORD ihPen, offBmi, cbBmi, offBits, cbBits;
    EXTLOGPEN elp; // its dashes follow
};
struct LOGFONTW {
    LONG lfHeight, lfWidth, lfEscapement, lfOrientation, lfWeight;
    BYTE lfItalic, lfUnderline, lfStrikeOut, lfCharSet;
    BYTE lfOutPrecision, lfClipPrecision, lfQuality, lfPitchAndFamily;
    char16_t lfFaceName[LF_FACESIZE];
};
struct EMREXTCREATEFONTINDIRECTW {
    EMR emr;
    DWORD ihFont;
    LOGFONTW elfLogFont; // more names may follow
};
struct EMRCREATEPALETTE {
    EMR emr;
    DWORD ihPal;
    LOGPALETTE lgpl;
};
struct EMRSETPALETTEENTRIES {
    EMR emr;
    DWORD ihPal, iStart, cEntries; // the entries follow
};

struct EMRTEXT {
    POINT ptlReference;
    DWORD nChars, offString, fOptions;
    RECT rcl;
    DWORD offDx; // distances, one for each character
};
// EMR_EXTTEXTOUTA and EMR_EXTTEXTOUTW
struct EMREXTTEXTOUTA {
    EMR emr;
    RECT rclBounds;
    DWORD iGraphicsMode;
    float exScale, eyScale; // from logical units to 0.01 mm, in GM_COMPATIBLE
    EMRTEXT emrtext;
};

// EMR_BITBLT and EMR_STRETCHBLT; without bits the operation needs no source.
struct EMRBITBLT {
    EMR emr;
    RECT rclBounds;
    LONG xDest, yDest, cxDest, cyDest;
    DWORD dwRop;
    LONG xSrc, ySrc;
    XFORM xformSrc;
    COLORREF crBkColorSrc;
    DWORD iUsageSrc, offBmiSrc, cbBmiSrc, offBitsSrc, cbBitsSrc;
};
struct EMRSTRETCHBLT : EMRBITBLT {
    LONG cxSrc, cySrc;
};
struct EMRSETDIBITSTODEVICE {
    EMR emr;
    RECT rclBounds;
    LONG xDest, yDest, xSrc, ySrc, cxSrc, cySrc;
    DWORD offBmiSrc, cbBmiSrc, offBitsSrc, cbBitsSrc, iUsageSrc, iStartScan, cScans;
};
struct EMRSTRETCHDIBITS {
    EMR emr;
    RECT rclBounds;
    LONG xDest, yDest, xSrc, ySrc, cxSrc, cySrc;
    DWORD offBmiSrc, cbBmiSrc, offBitsSrc, cbBitsSrc, iUsageSrc, dwRop;
    LONG cxDest, cyDest;
};

// Each is followed by its region as an RGNDATA of cbRgnData bytes.
struct EMRINVERTRGN { // and EMR_PAINTRGN
    EMR emr;
    RECT rclBounds;
    DWORD cbRgnData;
};
struct EMRFILLRGN {
    EMR emr;
    RECT rclBounds;
    DWORD cbRgnData, ihBrush;
};
struct EMRFRAMERGN {
    EMR emr;
    RECT rclBounds;
    DWORD cbRgnData, ihBrush;
    SIZE szlStroke;
};
struct EMREXTSELECTCLIPRGN {
    EMR emr;
    DWORD cbRgnData, iMode; // without data the clip region goes away
};

struct EMRGDICOMMENT {
    EMR emr;
    DWORD cbData; // the data follows
};
struct EMREOF {
    EMR emr;
    DWORD nPalEntries, offPalEntries;
    DWORD nSizeLast; // the record's size once more, as the file's last number
};
static_assert(sizeof(EMREXTTEXTOUTA) == 76 && sizeof(EMRBITBLT) == 100 && sizeof(EMRSTRETCHDIBITS) == 80);

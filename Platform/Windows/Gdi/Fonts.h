// Logical fonts, their measures and outlines, and drawing text.
#pragma once

#include "Platform/Windows/Types.h"

// ---- Logical fonts

constexpr int LF_FACESIZE = 32;
enum { FW_DONTCARE = 0, FW_LIGHT = 300, FW_NORMAL = 400, FW_MEDIUM = 500, FW_BOLD = 700, FW_HEAVY = 900 };
enum { // character sets
    ANSI_CHARSET = 0,
    DEFAULT_CHARSET = 1,
    SYMBOL_CHARSET = 2,
    MAC_CHARSET = 77,
    SHIFTJIS_CHARSET = 128,
    HANGUL_CHARSET = 129,
    JOHAB_CHARSET = 130,
    GB2312_CHARSET = 134,
    CHINESEBIG5_CHARSET = 136,
    GREEK_CHARSET = 161,
    TURKISH_CHARSET = 162,
    VIETNAMESE_CHARSET = 163,
    HEBREW_CHARSET = 177,
    ARABIC_CHARSET = 178,
    BALTIC_CHARSET = 186,
    RUSSIAN_CHARSET = 204,
    THAI_CHARSET = 222,
    EASTEUROPE_CHARSET = 238,
    OEM_CHARSET = 255,
};
enum { OUT_DEFAULT_PRECIS = 0, OUT_TT_PRECIS = 4, OUT_TT_ONLY_PRECIS = 7 };
enum { CLIP_DEFAULT_PRECIS = 0 };
enum { DEFAULT_QUALITY, DRAFT_QUALITY, PROOF_QUALITY, NONANTIALIASED_QUALITY, ANTIALIASED_QUALITY };
enum { // pitch in the low bits, the family above
    DEFAULT_PITCH = 0,
    FIXED_PITCH = 1,
    VARIABLE_PITCH = 2,
    FF_DONTCARE = 0,
    FF_ROMAN = 0x10,
    FF_SWISS = 0x20,
    FF_MODERN = 0x30,
    FF_SCRIPT = 0x40,
    FF_DECORATIVE = 0x50,
};

struct LOGFONTA {
    LONG lfHeight; // the height of a line; below 0 that of the letters (the em); 0 for a default
    LONG lfWidth;  // the average width; 0 for the font's own
    LONG lfEscapement, lfOrientation; // tenths of a degree, counter-clockwise
    LONG lfWeight;
    BYTE lfItalic, lfUnderline, lfStrikeOut, lfCharSet;
    BYTE lfOutPrecision, lfClipPrecision, lfQuality, lfPitchAndFamily;
    char lfFaceName[LF_FACESIZE];
};
static_assert(sizeof(LOGFONTA) == 60);

HFONT CreateFontIndirectA(const LOGFONTA* font);
HFONT CreateFontA(int height, int width, int escapement, int orientation, int weight, DWORD italic,
                  DWORD underline, DWORD strikeOut, DWORD charSet, DWORD outPrecision, DWORD clipPrecision,
                  DWORD quality, DWORD pitchAndFamily, const char* face);

// ---- Measures, in logical units unless they say otherwise

enum {
    TMPF_FIXED_PITCH = 1,
    TMPF_VECTOR = 2,
    TMPF_TRUETYPE = 4,
    TMPF_DEVICE = 8
}; // the first means not fixed
struct TEXTMETRICA {
    LONG tmHeight, tmAscent, tmDescent, tmInternalLeading, tmExternalLeading;
    LONG tmAveCharWidth, tmMaxCharWidth, tmWeight, tmOverhang, tmDigitizedAspectX, tmDigitizedAspectY;
    BYTE tmFirstChar, tmLastChar, tmDefaultChar, tmBreakChar;
    BYTE tmItalic, tmUnderlined, tmStruckOut, tmPitchAndFamily, tmCharSet;
};
struct PANOSE {
    BYTE bFamilyType, bSerifStyle, bWeight, bProportion, bContrast, bStrokeVariation, bArmStyle, bLetterform,
        bMidline, bXHeight;
};
struct OUTLINETEXTMETRICA {
    UINT otmSize;
    TEXTMETRICA otmTextMetrics;
    BYTE otmFiller;
    PANOSE otmPanoseNumber;
    UINT otmfsSelection, otmfsType;
    LONG otmsCharSlopeRise, otmsCharSlopeRun, otmItalicAngle;
    UINT otmEMSquare;
    LONG otmAscent, otmDescent;
    UINT otmLineGap, otmsCapEmHeight, otmsXHeight;
    RECT otmrcFontBox;
    LONG otmMacAscent, otmMacDescent;
    UINT otmMacLineGap, otmusMinimumPPEM;
    POINT otmptSubscriptSize, otmptSubscriptOffset, otmptSuperscriptSize, otmptSuperscriptOffset;
    UINT otmsStrikeoutSize;
    LONG otmsStrikeoutPosition, otmsUnderscoreSize, otmsUnderscorePosition;
    // Where the names start, in bytes from the record's beginning.
    DWORD otmpFamilyName, otmpFaceName, otmpStyleName, otmpFullName;
};
static_assert(sizeof(TEXTMETRICA) == 56 && sizeof(OUTLINETEXTMETRICA) == 212);

BOOL GetTextMetricsA(HDC dc, TEXTMETRICA* metrics);
// Answers the size of the record with its names, and 0 for a font without outlines. Names are cut to the
// size.
UINT GetOutlineTextMetricsA(HDC dc, UINT size, OUTLINETEXTMETRICA* metrics);
// Answers the length copied with the ending zero, or needed when there is no buffer.
int GetTextFaceA(HDC dc, int size, char* face);

BOOL GetCharWidth32A(HDC dc, UINT first, UINT last, int* widths);
BOOL GetCharWidthFloatA(HDC dc, UINT first, UINT last, float* widths);
BOOL GetTextExtentPoint32A(HDC dc, const char* text, int length, SIZE* size);
// How many characters fit into a width, and where each of them ends; either may be null.
BOOL GetTextExtentExPointA(HDC dc, const char* text, int length, int maxWidth, int* fits, int* ends,
                           SIZE* size);

// ---- The font itself

constexpr DWORD GDI_ERROR = 0xFFFFFFFF;

// Part of a table of the font file, or of the whole file for table 0. The table's name is in reading order
// from the lowest byte. Answers the bytes copied, or that there are when there is no buffer; GDI_ERROR when
// there are none.
DWORD GetFontData(HDC dc, DWORD table, DWORD offset, void* buffer, DWORD size);

struct FIXED { // value + fract / 65536
    WORD fract;
    int16_t value;
};
struct MAT2 {
    FIXED eM11, eM12, eM21, eM22;
};
struct GLYPHMETRICS { // in pixels, y upwards
    UINT gmBlackBoxX, gmBlackBoxY;
    POINT gmptGlyphOrigin; // the black box's upper left corner
    int16_t gmCellIncX, gmCellIncY;
};
struct POINTFX {
    FIXED x, y;
};
enum { TT_PRIM_LINE = 1, TT_PRIM_QSPLINE, TT_PRIM_CSPLINE };
struct TTPOLYCURVE {
    WORD wType, cpfx;
    POINTFX apfx[1];
};
enum { TT_POLYGON_TYPE = 24 };
struct TTPOLYGONHEADER {
    DWORD cb; // the contour's size with this header and its curves
    DWORD dwType;
    POINTFX pfxStart;
};
enum {
    GGO_METRICS,
    GGO_BITMAP,            // rows of bits, multiples of 4 bytes
    GGO_NATIVE,            // contours: a TTPOLYGONHEADER each, then TTPOLYCURVEs
    GGO_GRAY8_BITMAP = 6,  // rows of bytes from 0 to 64, multiples of 4
    GGO_GLYPH_INDEX = 0x80 // the character is a glyph's number
};
// Answers the size of the data, 0 for GGO_METRICS or when there is none, and GDI_ERROR on failure.
DWORD GetGlyphOutlineA(HDC dc, UINT character, UINT format, GLYPHMETRICS* metrics, DWORD size, void* buffer,
                       const MAT2* matrix);

// ---- Which fonts there are

enum { RASTER_FONTTYPE = 1, DEVICE_FONTTYPE, TRUETYPE_FONTTYPE = 4 };
struct ENUMLOGFONTEXA { // what the callback's font is part of
    LOGFONTA elfLogFont;
    char elfFullName[64], elfStyle[32], elfScript[32];
};
using FONTENUMPROCA = int (*)(const LOGFONTA* font, const TEXTMETRICA* metrics, DWORD type, LPARAM data);
// Calls back for each style of the face that the font names, or once for each face when it names none, in the
// character set that it names (DEFAULT_CHARSET: in every one that the face has). Ends when the callback
// answers 0, and answers its last result.
int EnumFontFamiliesExA(HDC dc, const LOGFONTA* font, FONTENUMPROCA callback, LPARAM data, DWORD flags);

struct FONTSIGNATURE {
    DWORD fsUsb[4], fsCsb[2];
};
struct CHARSETINFO {
    UINT ciCharset, ciACP; // character set and code page
    FONTSIGNATURE fs;
};
enum { TCI_SRCCHARSET = 1, TCI_SRCCODEPAGE };
BOOL TranslateCharsetInfo(uintptr_t source, CHARSETINFO* info, DWORD sourceKind);

// ---- Drawing text

enum { // where the text lies to the given point
    TA_NOUPDATECP = 0,
    TA_UPDATECP = 1, // starts at the current position and moves it on
    TA_LEFT = 0,
    TA_RIGHT = 2,
    TA_CENTER = 6,
    TA_TOP = 0,
    TA_BOTTOM = 8,
    TA_BASELINE = 24,
};
UINT SetTextAlign(HDC dc, UINT align);
// Space after each character, and after each space; both answer as the other setters do.
int SetTextCharacterExtra(HDC dc, int extra);
BOOL SetTextJustification(HDC dc, int extra, int spaces);

BOOL TextOutA(HDC dc, int x, int y, const char* text, int length);
enum { ETO_OPAQUE = 2, ETO_CLIPPED = 4 };
// The distances, when given, take the place of the characters' own widths.
BOOL ExtTextOutA(HDC dc, int x, int y, UINT options, const RECT* rectangle, const char* text, UINT length,
                 const int* distances);

enum { // for DrawTextA
    DT_LEFT = 0,
    DT_CENTER = 1,
    DT_RIGHT = 2,
    DT_TOP = 0,
    DT_VCENTER = 4, // this and DT_BOTTOM with DT_SINGLELINE only
    DT_BOTTOM = 8,
    DT_WORDBREAK = 0x10,
    DT_SINGLELINE = 0x20,
    DT_EXPANDTABS = 0x40,
    DT_NOCLIP = 0x100,
    DT_EXTERNALLEADING = 0x200,
    DT_CALCRECT = 0x400, // draws nothing, but makes the rectangle as large as the text
    DT_NOPREFIX = 0x800, // otherwise & underlines the character after it
    DT_END_ELLIPSIS = 0x8000,
};
// A length of -1 stands for a text that ends with a zero. Answers the text's height.
int DrawTextA(HDC dc, const char* text, int length, RECT* rectangle, UINT format);

// Metafiles: drawing calls kept as records, in memory or in a file. The records of enhanced metafiles are in
// EnhancedRecords.h.
#pragma once

#include "Platform/Windows/Types.h"

// ---- Windows metafiles (16-bit records). A picture made for the mode MM_ANISOTROPIC has no size of its own:
// METAFILEPICT carries it.

struct METAFILEPICT {
    LONG mm;         // mapping mode
    LONG xExt, yExt; // in 0.01 mm for MM_ISOTROPIC and MM_ANISOTROPIC
    HMETAFILE hMF;
};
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
static_assert(sizeof(METAFILEPICT) == 16 && sizeof(METAHEADER) == 18);

// Handles of the objects that a metafile's records make and name by their place.
struct HANDLETABLE {
    HGDIOBJ objectHandle[1];
};

HMETAFILE SetMetaFileBitsEx(UINT size, const BYTE* bits);
BOOL DeleteMetaFile(HMETAFILE metafile);
BOOL PlayMetaFile(HDC dc, HMETAFILE metafile);
using MFENUMPROC = int (*)(HDC dc, HANDLETABLE* handles, METARECORD* record, int handleCount, LPARAM data);
BOOL EnumMetaFile(HDC dc, HMETAFILE metafile, MFENUMPROC callback, LPARAM data);
BOOL PlayMetaFileRecord(HDC dc, HANDLETABLE* handles, METARECORD* record, UINT handleCount);

// ---- Enhanced metafiles (32-bit records), which know their size

struct ENHMETAHEADER {
    DWORD iType, nSize; // of the record EMR_HEADER, which this is
    RECT rclBounds;     // what is drawn on, in pixels, with its right and bottom edges
    RECT rclFrame;      // the picture's frame in 0.01 mm
    DWORD dSignature;   // " EMF"
    DWORD nVersion;     // 0x10000
    DWORD nBytes, nRecords;
    WORD nHandles, sReserved;
    DWORD nDescription, offDescription; // characters of 2 bytes: program and title, each ended with a zero
    DWORD nPalEntries;
    SIZE szlDevice, szlMillimeters; // the screen it was made for
    DWORD cbPixelFormat, offPixelFormat, bOpenGL;
};
struct ENHMETARECORD {
    DWORD iType, nSize;
    DWORD dParm[1];
};
static_assert(sizeof(ENHMETAHEADER) == 100);

// Draw into the context, then close it for the metafile. A file is written when a path is given.
// The frame is in 0.01 mm; without one it is what is drawn on. The description is a program's name and a
// title, each ended with a zero, then another zero.
HDC CreateEnhMetaFileA(HDC reference, const char* path, const RECT* frame, const char* description);
HENHMETAFILE CloseEnhMetaFile(HDC dc);
BOOL DeleteEnhMetaFile(HENHMETAFILE metafile);
HENHMETAFILE GetEnhMetaFileA(const char* path);
UINT GetEnhMetaFileHeader(HENHMETAFILE metafile, UINT size, ENHMETAHEADER* header);
// Answers the length copied, or needed when there is no buffer; 0 when there is none.
UINT GetEnhMetaFileDescriptionA(HENHMETAFILE metafile, UINT size, char* description);
UINT GetEnhMetaFileBits(HENHMETAFILE metafile, UINT size, BYTE* bits);
HENHMETAFILE SetEnhMetaFileBits(UINT size, const BYTE* bits);
// Makes an enhanced metafile of a Windows metafile's bits. Without a picture record it fills the screen.
HENHMETAFILE SetWinMetaFileBits(UINT size, const BYTE* bits, HDC reference, const METAFILEPICT* picture);

// The frame is fitted into the rectangle, whose edges all belong to it.
BOOL PlayEnhMetaFile(HDC dc, HENHMETAFILE metafile, const RECT* rectangle);
using ENHMFENUMPROC = int (*)(HDC dc, HANDLETABLE* handles, const ENHMETARECORD* record, int handleCount,
                              LPARAM data);
// Calls back for each record until it answers 0. The context may be 0 when nothing is to be played.
BOOL EnumEnhMetaFile(HDC dc, HENHMETAFILE metafile, ENHMFENUMPROC callback, void* data,
                     const RECT* rectangle);
BOOL PlayEnhMetaFileRecord(HDC dc, HANDLETABLE* handles, const ENHMETARECORD* record, UINT handleCount);

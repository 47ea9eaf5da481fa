// Metafiles: pictures that are kept as drawing calls.
#pragma once

#include "Platform/Windows/Types.h"

#include <functional>

// The size of a Windows metafile, which doesn't hold it itself.
struct METAFILEPICT {
    LONG mm;         // mapping mode
    LONG xExt, yExt; // in 0.01 mm for MM_ISOTROPIC and MM_ANISOTROPIC
    HMETAFILE hMF;
};
static_assert(sizeof(METAFILEPICT) == 16);

// Makes an enhanced metafile, which has a size, of a Windows metafile's bits. Without a picture record it
// fills the screen.
HENHMETAFILE SetWinMetaFileBits(UINT size, const BYTE* bits, HDC reference, const METAFILEPICT* picture);
BOOL DeleteEnhMetaFile(HENHMETAFILE metafile);
// It is fitted into the rectangle.
BOOL PlayEnhMetaFile(HDC dc, HENHMETAFILE metafile, const RECT* rectangle);

SIZE SizeOfMetafile(HENHMETAFILE metafile); // in 0.01 mm; 0 when there is none
// Calls back for each record with its function (Gdi/MetafileRecords.h) and with what plays it.
using RecordTaker = std::function<void(WORD function, const std::function<void()>& play)>;
bool PlayRecordByRecord(HDC dc, HENHMETAFILE metafile, const RECT& rectangle, const RecordTaker& take);

// Windows metafiles as a whole.
#include "Platform/Windows/Gdi/DeviceContext.h"
#include "Platform/Windows/Gdi/Metafile.h"
#include "Platform/Windows/Gdi/PlainRecords.h"
#include <algorithm>
#include <cstring>

using namespace gdi;

// ---- Reading them

// Whether the bytes are a metafile of which each record lies inside. One that ends without its last record is
// taken as it is, which programs count on.
static bool IsSound(const std::string& bytes) {
    METAHEADER header;
    if (bytes.size() < sizeof header) return false;
    std::memcpy(&header, bytes.data(), sizeof header);
    if ((header.mtType != 1 && header.mtType != 2) || header.mtHeaderSize != sizeof header / 2) return false;
    if (header.mtVersion != 0x100 && header.mtVersion != 0x300) return false;
    for (size_t at = sizeof header; at + 6 <= bytes.size();) {
        DWORD size;
        WORD function;
        std::memcpy(&size, &bytes[at], sizeof size);
        std::memcpy(&function, &bytes[at + sizeof size], sizeof function);
        if (function == META_EOF) return true;
        if (size < 3 || size > (bytes.size() - at) / 2) return false;
        at += size_t(size) * 2;
    }
    return true;
}

static HMETAFILE AddPlain(std::string bytes) {
    return IsSound(bytes) ? Add<HMETAFILE>(std::make_unique<Metafile>(OBJ_METAFILE, std::move(bytes)))
                          : HMETAFILE();
}

HMETAFILE SetMetaFileBitsEx(UINT size, const BYTE* bits) {
    return bits ? AddPlain({reinterpret_cast<const char*>(bits), size}) : HMETAFILE();
}

BOOL DeleteMetaFile(HMETAFILE handle) {
    return DeleteMetafile(handle, OBJ_METAFILE);
}

// ---- Playing them

BOOL EnumMetaFile(HDC hdc, HMETAFILE handle, MFENUMPROC callback, LPARAM data) {
    const Metafile* metafile = FindMetafile(handle, OBJ_METAFILE);
    DeviceContext* dc = ContextOf(hdc);
    if (!metafile || !callback || (hdc && !dc)) return FALSE;
    // The callback may change records, and delete the metafile.
    std::string bytes = metafile->bytes;
    METAHEADER header;
    std::memcpy(&header, bytes.data(), sizeof header);
    std::vector<HGDIOBJ> handles(std::max<size_t>(header.mtNoObjects, 1));
    // The metafile must not restore states that it hasn't saved.
    std::optional<Settings> before;
    std::vector<Settings> saved;
    if (dc) {
        before = dc->now;
        saved.swap(dc->saved);
    }
    BOOL result = TRUE;
    for (size_t at = sizeof header; result && at + 6 <= bytes.size();) {
        auto* record = reinterpret_cast<METARECORD*>(&bytes[at]);
        const size_t size = size_t(record->rdSize) * 2;
        if (record->rdFunction == META_EOF) break;
        result =
            callback(hdc, reinterpret_cast<HANDLETABLE*>(handles.data()), record, int(handles.size()), data);
        at += size;
    }
    // Modes and the mapping stay as the metafile leaves them, but not the objects, which go.
    if (dc) {
        dc->now.pen = before->pen;
        dc->now.brush = before->brush;
        dc->now.font = before->font;
        dc->now.palette = before->palette;
        dc->saved.swap(saved);
    }
    before.reset();
    saved.clear();
    for (HGDIOBJ object : handles) DeleteObject(object);
    return result != 0;
}

BOOL PlayMetaFile(HDC dc, HMETAFILE metafile) {
    if (!ContextOf(dc)) return FALSE;
    bool all = true;
    const auto play = [](HDC dc, HANDLETABLE* handles, METARECORD* record, int count, LPARAM data) {
        if (!PlayMetaFileRecord(dc, handles, record, UINT(count))) *reinterpret_cast<bool*>(data) = false;
        return 1;
    };
    return EnumMetaFile(dc, metafile, play, reinterpret_cast<LPARAM>(&all)) && all;
}

// ---- Into an enhanced one

HENHMETAFILE SetWinMetaFileBits(UINT size, const BYTE* bits, HDC, const METAFILEPICT* picture) {
    const HMETAFILE plain = SetMetaFileBitsEx(size, bits);
    if (!plain) return {};
    // The picture's size in 0.01 mm, which is the screen's when it has none.
    const SIZE screen{kScreenMillimeters.cx * 100, kScreenMillimeters.cy * 100};
    const bool hasSize = picture && picture->mm >= MM_ISOTROPIC && picture->xExt > 0 && picture->yExt > 0;
    const SIZE extent = hasSize ? SIZE{picture->xExt, picture->yExt} : screen;
    const SIZE pixels{Round(double(extent.cx) * kScreenPixels.cx / screen.cx),
                      Round(double(extent.cy) * kScreenPixels.cy / screen.cy)};
    const RECT frame{0, 0, extent.cx, extent.cy};
    const HDC dc = CreateEnhMetaFileA({}, nullptr, &frame, nullptr);
    SetMapMode(dc, picture ? picture->mm : int(MM_ANISOTROPIC));
    SetViewportExtEx(dc, pixels.cx, pixels.cy, nullptr);
    SetWindowExtEx(dc, pixels.cx, pixels.cy, nullptr);
    PlayMetaFile(dc, plain);
    DeleteMetaFile(plain);
    return CloseEnhMetaFile(dc);
}

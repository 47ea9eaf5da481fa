// Enhanced metafiles as a whole.
#include "Platform/Windows/Gdi/DeviceContext.h"
#include "Platform/Windows/Gdi/Metafile.h"
#include "Platform/Windows/Kernel/CodePages.h"
#include <algorithm>
#include <cstring>

using namespace gdi;

// ---- Making and reading them

HDC CreateEnhMetaFileA(HDC, const char* path, const RECT* frame, const char* description) {
    auto dc = std::make_unique<DeviceContext>(OBJ_ENHMETADC);
    // Two names, each ended with a zero, and one more zero.
    size_t length = 0;
    if (description) length = std::strlen(description) + 1;
    if (length) length += std::strlen(description + length) + 2;
    dc->recorder = NewEnhancedRecorder(path ? path : "", frame, {description, length});
    dc->MappingChanged();
    return Add<HDC>(std::move(dc));
}

HENHMETAFILE CloseEnhMetaFile(HDC dc) {
    return GetObjectType(dc) == OBJ_ENHMETADC ? HENHMETAFILE(CloseRecording(dc)) : HENHMETAFILE();
}

// Whether the bytes are a whole metafile: each record must lie inside.
static bool IsSound(const std::string& bytes) {
    ENHMETAHEADER header{};
    constexpr size_t kShortestHeader = 88; // the first version's
    if (bytes.size() < kShortestHeader) return false;
    std::memcpy(static_cast<void*>(&header), bytes.data(), std::min(bytes.size(), sizeof header));
    if (header.iType != EMR_HEADER || header.dSignature != kEnhancedSignature) return false;
    if (header.nSize < kShortestHeader) return false;
    for (size_t at = 0; at + sizeof(EMR) <= bytes.size();) {
        EMR record;
        std::memcpy(&record, &bytes[at], sizeof record);
        if (record.nSize < sizeof(EMR) || record.nSize % 4 != 0 || record.nSize > bytes.size() - at)
            return false;
        if (record.iType == EMR_EOF) return true;
        at += record.nSize;
    }
    return false;
}

static HENHMETAFILE AddEnhanced(std::string bytes) {
    return IsSound(bytes) ? Add<HENHMETAFILE>(std::make_unique<Metafile>(OBJ_ENHMETAFILE, std::move(bytes)))
                          : HENHMETAFILE();
}

HENHMETAFILE SetEnhMetaFileBits(UINT size, const BYTE* bits) {
    return bits ? AddEnhanced({reinterpret_cast<const char*>(bits), size}) : HENHMETAFILE();
}

HENHMETAFILE GetEnhMetaFileA(const char* path) {
    return path ? AddEnhanced(ReadFile(path)) : HENHMETAFILE();
}

BOOL DeleteEnhMetaFile(HENHMETAFILE handle) {
    return DeleteMetafile(handle, OBJ_ENHMETAFILE);
}

// ---- What is in them

UINT GetEnhMetaFileBits(HENHMETAFILE handle, UINT size, BYTE* bits) {
    const Metafile* metafile = FindMetafile(handle, OBJ_ENHMETAFILE);
    return metafile ? CopyBytes(metafile->bytes, size, bits) : 0;
}

static ENHMETAHEADER HeaderOf(const Metafile& metafile) {
    ENHMETAHEADER header{};
    DWORD size;
    std::memcpy(&size, &metafile.bytes[offsetof(ENHMETAHEADER, nSize)], sizeof size);
    std::memcpy(static_cast<void*>(&header), metafile.bytes.data(), std::min<size_t>(size, sizeof header));
    return header;
}

UINT GetEnhMetaFileHeader(HENHMETAFILE handle, UINT size, ENHMETAHEADER* header) {
    const Metafile* metafile = FindMetafile(handle, OBJ_ENHMETAFILE);
    if (!metafile) return 0;
    const ENHMETAHEADER whole = HeaderOf(*metafile);
    if (!header) return sizeof whole;
    size = std::min(size, UINT(sizeof whole));
    std::memcpy(static_cast<void*>(header), &whole, size);
    return size;
}

UINT GetEnhMetaFileDescriptionA(HENHMETAFILE handle, UINT size, char* description) {
    const Metafile* metafile = FindMetafile(handle, OBJ_ENHMETAFILE);
    if (!metafile) return 0;
    const ENHMETAHEADER header = HeaderOf(*metafile);
    const size_t all = metafile->bytes.size(), at = header.offDescription, length = header.nDescription;
    if (length == 0 || at > all || length > (all - at) / 2) return 0;
    std::u16string wide(length, 0);
    std::memcpy(wide.data(), &metafile->bytes[at], length * 2);
    return CopyBytes(FromUnicode(wide), size, description);
}

// ---- Playing them

// Makes a context ready for a metafile's records, and gives back what it was afterwards.
class Playing {
public:
    Playing(DeviceContext& dc, const ENHMETAHEADER& header, const RECT& rectangle)
        : dc(dc), before(dc.now), saved(std::exchange(dc.saved, {})) {
        const Matrix outer = FrameInPixelsTo(header, rectangle) * dc.toDevice;
        if (dc.recorder) {
            // The records that follow will have transforms of their own.
            dc.recorder->Call(EMR_SAVEDC, {});
            dc.recorder->Call(EMR_SETMAPMODE, {MM_TEXT});
            dc.recorder->Call(EMR_SETWINDOWORGEX, {0, 0});
            dc.recorder->Call(EMR_SETVIEWPORTORGEX, {0, 0});
        }
        Settings fresh;
        fresh.palette = before.palette;
        fresh.bitmap = before.bitmap;
        fresh.mapping.graphicsMode = GM_ADVANCED;
        fresh.mapping.outer = outer;
        // What clips now stays the most that the metafile can show.
        fresh.metaClip = before.metaClip;
        if (before.clip) {
            if (!fresh.metaClip)
                fresh.metaClip = before.clip;
            else
                fresh.metaClip->Combine(*before.clip, RGN_AND);
        }
        dc.now = fresh;
        Changed();
    }

    ~Playing() {
        dc.now = before;
        dc.saved = std::move(saved);
        Changed();
        if (dc.recorder) dc.recorder->Call(EMR_RESTOREDC, {-1});
    }

private:
    void Changed() {
        dc.MappingChanged();
        dc.ClipChanged();
    }

    // From the device coordinates that the metafile was made in.
    static Matrix FrameInPixelsTo(const ENHMETAHEADER& header, const RECT& to) {
        const RECT& frame = header.rclFrame;
        const double xPixels = double(header.szlDevice.cx) / std::max(header.szlMillimeters.cx, 1) / 100;
        const double yPixels = double(header.szlDevice.cy) / std::max(header.szlMillimeters.cy, 1) / 100;
        const double width = (double(frame.right) - frame.left) * xPixels;
        const double height = (double(frame.bottom) - frame.top) * yPixels;
        const double x = width != 0 ? (to.right - to.left) / width : 1;
        const double y = height != 0 ? (to.bottom - to.top) / height : 1;
        return {x, 0, 0, y, to.left - frame.left * xPixels * x, to.top - frame.top * yPixels * y};
    }

    DeviceContext& dc;
    Settings before;
    std::vector<Settings> saved;
};

BOOL EnumEnhMetaFile(HDC hdc, HENHMETAFILE handle, ENHMFENUMPROC callback, void* data,
                     const RECT* rectangle) {
    const Metafile* metafile = FindMetafile(handle, OBJ_ENHMETAFILE);
    DeviceContext* dc = ContextOf(hdc);
    if (!metafile || !callback || (hdc && (!dc || !rectangle))) return FALSE;
    const ENHMETAHEADER header = HeaderOf(*metafile);
    // Records must lie on whole words, and the metafile may be deleted by the callback.
    const size_t size = metafile->bytes.size();
    std::vector<DWORD> words((size + 3) / 4);
    std::memcpy(words.data(), metafile->bytes.data(), size);

    std::vector<HGDIOBJ> handles(std::max<size_t>(header.nHandles, 1));
    handles[0] = HGDIOBJ(handle);
    std::optional<Playing> playing;
    if (dc) playing.emplace(*dc, header, *rectangle);
    BOOL result = TRUE;
    for (size_t at = 0; result;) {
        const auto* record = reinterpret_cast<const ENHMETARECORD*>(&words[at]);
        result = callback(hdc, reinterpret_cast<HANDLETABLE*>(handles.data()), record, int(handles.size()),
                          reinterpret_cast<LPARAM>(data));
        if (record->iType == EMR_EOF) break;
        at += record->nSize / 4;
    }
    playing.reset();
    for (size_t i = 1; i < handles.size(); i++) DeleteObject(handles[i]);
    return result != 0;
}

BOOL PlayEnhMetaFile(HDC dc, HENHMETAFILE metafile, const RECT* rectangle) {
    if (!ContextOf(dc)) return FALSE;
    // A record that can't be played doesn't keep the others from it.
    bool all = true;
    const auto play = [](HDC dc, HANDLETABLE* handles, const ENHMETARECORD* record, int count, LPARAM data) {
        if (!PlayEnhMetaFileRecord(dc, handles, record, UINT(count))) *reinterpret_cast<bool*>(data) = false;
        return 1;
    };
    return EnumEnhMetaFile(dc, metafile, play, &all, rectangle) && all;
}

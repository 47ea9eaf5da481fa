#include "Platform/Windows/Gdi/Metafiles.h"
#include "Platform/Windows/Gdi/DeviceContext.h"
#include "Platform/Windows/Gdi/MetafileRecords.h"
#include <algorithm>
#include <cstring>

using namespace gdi;

namespace {

// It keeps the records of the Windows metafile that it was made of.
struct Metafile : Object {
    Metafile() : Object(OBJ_ENHMETAFILE) {}

    std::string bytes;
    int mappingMode = MM_ANISOTROPIC;
    SIZE size{kScreenMillimeters.cx * 100, kScreenMillimeters.cy * 100}; // in 0.01 mm

    // On the screen.
    Vector Pixels() const {
        return {double(size.cx) * kScreenPixels.cx / (kScreenMillimeters.cx * 100),
                double(size.cy) * kScreenPixels.cy / (kScreenMillimeters.cy * 100)};
    }
};

METAHEADER HeaderOf(const std::string& bytes) {
    METAHEADER header;
    std::memcpy(&header, bytes.data(), sizeof header);
    return header;
}

// Whether the bytes are a metafile of which each record lies inside. One that ends without its last record is
// taken as it is, which programs count on.
bool IsSound(const std::string& bytes) {
    if (bytes.size() < sizeof(METAHEADER)) return false;
    const METAHEADER header = HeaderOf(bytes);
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

// Makes a context ready for a metafile's records, and gives back what it was afterwards.
class Playing {
public:
    Playing(DeviceContext& dc, const Metafile& metafile, const RECT& to)
        : dc(dc), before(dc.now), saved(std::exchange(dc.saved, {})) {
        const Vector pixels = metafile.Pixels();
        const Matrix fitting{(to.right - to.left) / pixels.x,
                             0,
                             0,
                             (to.bottom - to.top) / pixels.y,
                             double(to.left),
                             double(to.top)};
        Settings fresh;
        fresh.palette = before.palette;
        fresh.bitmap = before.bitmap;
        fresh.mapping.graphicsMode = GM_ADVANCED;
        fresh.mapping.outer = fitting * dc.toDevice;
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
        const HDC handle(dc.number);
        SetMapMode(handle, metafile.mappingMode);
        const POINT extent = Rounded(pixels);
        SetViewportExtEx(handle, extent.x, extent.y, nullptr);
        SetWindowExtEx(handle, extent.x, extent.y, nullptr);
    }

    ~Playing() {
        dc.now = before;
        dc.saved = std::move(saved);
        Changed();
    }

private:
    void Changed() {
        dc.MappingChanged();
        dc.ClipChanged();
    }

    DeviceContext& dc;
    Settings before;
    std::vector<Settings> saved;
};

} // namespace

HENHMETAFILE SetWinMetaFileBits(UINT size, const BYTE* bits, HDC, const METAFILEPICT* picture) {
    auto metafile = std::make_unique<Metafile>();
    if (bits) metafile->bytes.assign(reinterpret_cast<const char*>(bits), size);
    if (!IsSound(metafile->bytes)) return {};
    if (picture) metafile->mappingMode = picture->mm;
    if (picture && picture->mm >= MM_ISOTROPIC && picture->xExt > 0 && picture->yExt > 0)
        metafile->size = {picture->xExt, picture->yExt};
    return Add<HENHMETAFILE>(std::move(metafile));
}

BOOL DeleteEnhMetaFile(HENHMETAFILE handle) {
    Metafile* metafile = Find<Metafile>(handle);
    if (metafile) RemoveObject(*metafile);
    return metafile != nullptr;
}

SIZE SizeOfMetafile(HENHMETAFILE handle) {
    const Metafile* metafile = Find<Metafile>(handle);
    return metafile ? metafile->size : SIZE{};
}

bool gdi::PlayRecords(HDC hdc, HENHMETAFILE handle, const RECT& rectangle, const RecordReader& read) {
    const Metafile* metafile = Find<Metafile>(handle);
    DeviceContext* dc = ContextOf(hdc);
    if (!metafile || !dc) return false;
    const std::string& bytes = metafile->bytes;
    std::vector<HGDIOBJ> objects(HeaderOf(bytes).mtNoObjects);
    bool all = true;
    {
        const Playing playing(*dc, *metafile, rectangle);
        for (size_t at = sizeof(METAHEADER); at + 6 <= bytes.size();) {
            const auto* record = reinterpret_cast<const METARECORD*>(&bytes[at]);
            if (record->rdFunction == META_EOF) break;
            // One that can't be played doesn't keep the others from it.
            read(*record, [&] { all = PlayRecord(hdc, objects, record) && all; });
            at += size_t(record->rdSize) * 2;
        }
    }
    for (const HGDIOBJ object : objects) DeleteObject(object);
    return all;
}

bool PlayRecordByRecord(HDC dc, HENHMETAFILE metafile, const RECT& rectangle, const RecordTaker& take) {
    return PlayRecords(dc, metafile, rectangle,
                       [&](const METARECORD& record, const auto& play) { take(record.rdFunction, play); });
}

BOOL PlayEnhMetaFile(HDC dc, HENHMETAFILE metafile, const RECT* rectangle) {
    return PlayRecordByRecord(dc, metafile, *rectangle, [](WORD, const auto& play) { play(); });
}

// Making enhanced metafiles.
#include "Platform/Windows/Gdi/DeviceContext.h"
#include "Platform/Windows/Gdi/Dib.h"
#include "Platform/Windows/Gdi/Metafile.h"
#include "Platform/Windows/Kernel/CodePages.h"
#include <algorithm>
#include <cstring>

namespace gdi {

template <class T> static std::string BytesOfAll(std::span<const T> values) {
    return {reinterpret_cast<const char*>(values.data()), values.size_bytes()};
}

namespace {

constexpr RECT kNoBounds{0, 0, -1, -1};

class EnhancedRecorder final : public Recorder {
public:
    EnhancedRecorder(std::string path, const RECT* frame, std::string_view description)
        : path(std::move(path)), description(ToUnicode(description)) {
        if (frame) this->frame = *frame;
    }

    void Call(DWORD type, std::initializer_list<int> arguments) override {
        std::vector<int> numbers(arguments);
        if (!isAdvanced && ((type >= EMR_ELLIPSE && type <= EMR_PIE) || type == EMR_ARCTO)) {
            numbers[2]--;
            numbers[3]--;
        }
        Write(type, BytesOfAll(std::span<const int>(numbers)));
    }

    void Points(DWORD type, std::span<const POINT> points) override {
        Write(type, BytesOf(kNoBounds) + BytesOf(DWORD(points.size())) + BytesOfAll(points));
    }

    void Figures(DWORD type, std::span<const POINT> points, std::span<const DWORD> counts) override {
        Write(type, BytesOf(kNoBounds) + BytesOf(DWORD(counts.size())) + BytesOf(DWORD(points.size())) +
                        BytesOfAll(counts) + BytesOfAll(points));
    }

    void Select(const Object& object) override {
        const DWORD type = object.kind == OBJ_PAL ? EMR_SELECTPALETTE : EMR_SELECTOBJECT;
        Write(type, BytesOf(PlaceOf(object)));
    }

    void Text(POINT at, UINT options, const RECT* rectangle, std::string_view text,
              std::span<const int> distances) override {
        std::string characters(text);
        characters.resize((text.size() + 3) / 4 * 4);
        const DWORD start = sizeof(EMREXTTEXTOUTA);
        constexpr float kScale = float(kScreenMillimeters.cx) * 100 / kScreenPixels.cx;
        const EMRTEXT line{at,
                           DWORD(text.size()),
                           start,
                           rectangle ? options : 0,
                           rectangle ? *rectangle : kNoBounds,
                           start + DWORD(characters.size())};
        Write(EMR_EXTTEXTOUTA, BytesOf(kNoBounds) + BytesOf(DWORD(GM_COMPATIBLE)) + BytesOf(kScale) +
                                   BytesOf(kScale) + BytesOf(line) + characters + BytesOfAll(distances));
    }

    void Fill(const RECT& box, DWORD operation) override {
        EMRBITBLT record{};
        record.rclBounds = kNoBounds;
        record.xDest = box.left;
        record.yDest = box.top;
        record.cxDest = box.right - box.left;
        record.cyDest = box.bottom - box.top;
        record.dwRop = operation;
        record.xformSrc = {1, 0, 0, 1, 0, 0};
        WriteRecord(EMR_BITBLT, record);
    }

    void Picture(const RECT& to, const Pixels& pixels, const RECT& from, DWORD operation) override {
        const PackedDib dib = PackDib(pixels, from);
        const DWORD start = sizeof(EMRSTRETCHDIBITS), bits = start + DWORD(dib.info.size());
        const LONG width = from.right - from.left, height = from.bottom - from.top;
        WriteRecord(EMR_STRETCHDIBITS,
                    EMRSTRETCHDIBITS{{},
                                     kNoBounds,
                                     to.left,
                                     to.top,
                                     0,
                                     0,
                                     width,
                                     height,
                                     start,
                                     DWORD(dib.info.size()),
                                     bits,
                                     DWORD(dib.bits.size()),
                                     DIB_RGB_COLORS,
                                     operation,
                                     to.right - to.left,
                                     to.bottom - to.top},
                    dib.info + dib.bits);
    }

    void PaintRegion(DWORD type, const Area& area, const Brush* brush, SIZE frame) override {
        const std::string region = DataOf(area);
        std::string head = BytesOf(kNoBounds) + BytesOf(DWORD(region.size()));
        if (type == EMR_FILLRGN || type == EMR_FRAMERGN) head += BytesOf(PlaceOf(*brush));
        if (type == EMR_FRAMERGN) head += BytesOf(frame);
        Write(type, head + region);
    }

    void ClipRegion(const Area* area, int mode) override {
        const std::string region = area ? DataOf(*area) : std::string();
        Write(EMR_EXTSELECTCLIPRGN, BytesOf(DWORD(region.size())) + BytesOf(DWORD(mode)) + region);
    }

    HANDLE Close() override {
        Write(EMR_EOF, BytesOf(DWORD(0)) + BytesOf(DWORD(0)) + BytesOf(DWORD(sizeof(EMREOF))));
        std::string bytes = Header() + records;
        if (!path.empty() && !WriteFile(path, bytes)) return {};
        return HANDLE(AddObject(std::make_unique<Metafile>(OBJ_ENHMETAFILE, std::move(bytes))));
    }

private:
    // The data is filled up to a multiple of 4 bytes.
    void Write(DWORD type, const std::string& data) {
        const size_t size = (data.size() + 3) / 4 * 4;
        records += BytesOf(EMR{type, DWORD(sizeof(EMR) + size)}) + data;
        records.append(size - data.size(), 0);
        count++;
    }

    template <class Record> void WriteRecord(DWORD type, const Record& record, const std::string& data = {}) {
        Write(type, BytesOf(record).substr(sizeof(EMR)) + data);
    }

    std::string Header() const {
        const SIZE device = kScreenPixels, size = kScreenMillimeters;
        const RECT drawn =
            IsEmpty(bounds) ? kNoBounds : RECT{bounds.left, bounds.top, bounds.right - 1, bounds.bottom - 1};
        const auto hundredths = [](int pixels, int millimeters, int allPixels) {
            return int(int64_t(pixels) * millimeters * 100 / allPixels);
        };
        const RECT covered{
            hundredths(drawn.left, size.cx, device.cx), hundredths(drawn.top, size.cy, device.cy),
            hundredths(drawn.right, size.cx, device.cx), hundredths(drawn.bottom, size.cy, device.cy)};
        std::string text(reinterpret_cast<const char*>(description.data()), description.size() * 2);
        text.resize((text.size() + 3) / 4 * 4);
        const DWORD headerSize = DWORD(sizeof(ENHMETAHEADER) + text.size());
        ENHMETAHEADER header{};
        header.iType = EMR_HEADER;
        header.nSize = headerSize;
        header.rclBounds = drawn;
        header.rclFrame = frame ? *frame : covered;
        header.dSignature = kEnhancedSignature;
        header.nVersion = 0x10000;
        header.nBytes = headerSize + DWORD(records.size());
        header.nRecords = count + 1;
        header.nHandles = WORD(std::min<size_t>(objects.Size(), 0xFFFF));
        header.nDescription = DWORD(description.size());
        header.offDescription = description.empty() ? 0 : sizeof header;
        header.szlDevice = device;
        header.szlMillimeters = size;
        return BytesOf(header) + text;
    }

    // Writes how the object is made when it is new to the metafile.
    DWORD PlaceOf(const Object& object) {
        for (int i = WHITE_BRUSH; i <= DEFAULT_GUI_FONT; i++) {
            if (object.stock && GetStockObject(i).Number() == object.number)
                return ENHMETA_STOCK_OBJECT | DWORD(i);
        }
        return DWORD(objects.PlaceOf(
            object, [&](size_t place) { Write(EMR_DELETEOBJECT, BytesOf(DWORD(place))); },
            [&](size_t place) { Create(object, DWORD(place)); }));
    }

    void Create(const Object& object, DWORD place) {
        const std::string record = BytesOf(place) + object.Describe();
        switch (object.kind) {
        case OBJ_PEN:
            Write(EMR_CREATEPEN, record);
            break;
        case OBJ_EXTPEN:
            Write(EMR_EXTCREATEPEN, BytesOf(place) + std::string(4 * sizeof(DWORD), 0) + object.Describe());
            break;
        case OBJ_BRUSH:
            CreateBrush(static_cast<const Brush&>(object), place);
            break;
        case OBJ_FONT:
            CreateFont(static_cast<const Font&>(object).log, place);
            break;
        case OBJ_PAL: {
            const std::vector<PALETTEENTRY>& entries = static_cast<const Palette&>(object).entries;
            Write(EMR_CREATEPALETTE, BytesOf(place) + BytesOf(WORD(0x300)) + BytesOf(WORD(entries.size())) +
                                         BytesOfAll(std::span<const PALETTEENTRY>(entries)));
            break;
        }
        }
    }

    void CreateBrush(const Brush& brush, DWORD place) {
        if (!brush.pattern) {
            Write(EMR_CREATEBRUSHINDIRECT,
                  BytesOf(place) +
                      BytesOf(LOGBRUSH32{brush.log.lbStyle, brush.log.lbColor, DWORD(brush.log.lbHatch)}));
            return;
        }
        const Pixels& pixels = brush.pattern->pixels;
        const PackedDib dib = PackDib(pixels, pixels.Bounds());
        const DWORD start = sizeof(EMRCREATEDIBPATTERNBRUSHPT), info = DWORD(dib.info.size());
        WriteRecord(brush.pattern->IsMonochrome() ? EMR_CREATEMONOBRUSH : EMR_CREATEDIBPATTERNBRUSHPT,
                    EMRCREATEDIBPATTERNBRUSHPT{
                        {}, place, DIB_RGB_COLORS, start, info, start + info, DWORD(dib.bits.size())},
                    dib.info + dib.bits);
    }

    void CreateFont(const LOGFONTA& font, DWORD place) {
        LOGFONTW wide{};
        std::memcpy(&wide, &font, offsetof(LOGFONTA, lfFaceName));
        const std::u16string name = ToUnicode({font.lfFaceName, strnlen(font.lfFaceName, LF_FACESIZE - 1)});
        std::copy(name.begin(), name.end(), wide.lfFaceName);
        // Programs expect room for the full name, the style and a few more fields.
        constexpr size_t kRest = 2 * (64 + 32) + 36;
        Write(EMR_EXTCREATEFONTINDIRECTW, BytesOf(place) + BytesOf(wide) + std::string(kRest, 0));
    }

    std::string path;
    std::u16string description;
    std::optional<RECT> frame;
    std::string records;
    DWORD count = 0;
    ObjectTable objects{1}; // place 0 is the metafile's own
};

} // namespace

std::unique_ptr<Recorder> NewEnhancedRecorder(std::string path, const RECT* frame,
                                              std::string_view description) {
    return std::make_unique<EnhancedRecorder>(std::move(path), frame, description);
}

} // namespace gdi

// Making Windows metafiles.
#include "Platform/Windows/Gdi/DeviceContext.h"
#include "Platform/Windows/Gdi/Dib.h"
#include "Platform/Windows/Gdi/Metafile.h"
#include "Platform/Windows/Gdi/PlainRecords.h"
#include <algorithm>
#include <cstring>

namespace gdi {

namespace {

// The words of a record after its size and function.
class Arguments {
public:
    // Coordinates stop at what 16 bits can hold.
    Arguments& operator<<(int number) {
        bytes += BytesOf(int16_t(std::clamp(number, INT16_MIN, INT16_MAX)));
        return *this;
    }
    Arguments& Word(size_t word) {
        bytes += BytesOf(WORD(word));
        return *this;
    }
    Arguments& Long(DWORD value) {
        bytes += BytesOf(value);
        return *this;
    }
    Arguments& Bytes(std::string_view data) {
        bytes += data;
        bytes.append(data.size() % 2, 0);
        return *this;
    }

    std::string bytes;
};

class PlainRecorder final : public Recorder {
public:
    explicit PlainRecorder(std::string path) : path(std::move(path)) {}

    void Call(DWORD type, std::initializer_list<int> numbers) override {
        const PlainCall* call = FindEnhancedCall(type);
        if (!call || call->plain == 0) return;
        Arguments arguments;
        for (int i = call->arguments - 1; i >= 0; i--) {
            const int number = numbers.begin()[i];
            if (i == call->color) {
                arguments.Long(DWORD(number));
            } else {
                arguments << number;
            }
        }
        Write(call->plain, arguments);
    }

    // Curves and lines from the current position have no records here.
    void Points(DWORD type, std::span<const POINT> points) override {
        if (type != EMR_POLYGON && type != EMR_POLYLINE) return;
        Arguments arguments;
        arguments.Word(points.size());
        for (const POINT& p : points) arguments << p.x << p.y;
        Write(type == EMR_POLYGON ? META_POLYGON : META_POLYLINE, arguments);
    }

    void Figures(DWORD type, std::span<const POINT> points, std::span<const DWORD> counts) override {
        if (type == EMR_POLYPOLYLINE) {
            for (DWORD count : counts) {
                Points(EMR_POLYLINE, points.first(count));
                points = points.subspan(count);
            }
            return;
        }
        Arguments arguments;
        arguments.Word(counts.size());
        for (DWORD count : counts) arguments.Word(count);
        for (const POINT& p : points) arguments << p.x << p.y;
        Write(META_POLYPOLYGON, arguments);
    }

    void Select(const Object& object) override {
        const size_t place = PlaceOf(object);
        Write(object.kind == OBJ_PAL ? META_SELECTPALETTE : META_SELECTOBJECT, Arguments().Word(place));
    }

    void Text(POINT at, UINT options, const RECT* box, std::string_view text,
              std::span<const int> distances) override {
        Arguments arguments;
        (arguments << at.y << at.x).Word(text.size()).Word(box ? options : 0);
        if (box) arguments << box->left << box->top << box->right << box->bottom;
        arguments.Bytes(text);
        for (int distance : distances) arguments << distance;
        Write(META_EXTTEXTOUT, arguments);
    }

    void Fill(const RECT& box, DWORD operation) override {
        Arguments arguments;
        arguments.Long(operation) << box.bottom - box.top << box.right - box.left << box.top << box.left;
        Write(META_PATBLT, arguments);
    }

    void Picture(const RECT& to, const Pixels& pixels, const RECT& from, DWORD operation) override {
        const PackedDib dib = PackDib(pixels, from);
        Arguments arguments;
        arguments.Long(operation).Word(DIB_RGB_COLORS)
            << from.bottom - from.top << from.right - from.left << 0 << 0;
        arguments << to.bottom - to.top << to.right - to.left << to.top << to.left;
        Write(META_STRETCHDIB, arguments.Bytes(dib.info).Bytes(dib.bits));
    }

    void PaintRegion(DWORD type, const Area& area, const Brush* brush, SIZE frame) override {
        Arguments arguments;
        arguments.Word(CreateRegion(area));
        if (type == EMR_FILLRGN || type == EMR_FRAMERGN) arguments.Word(PlaceOf(*brush));
        if (type == EMR_FRAMERGN) arguments << frame.cy << frame.cx;
        Write(type == EMR_FILLRGN    ? META_FILLREGION
              : type == EMR_FRAMERGN ? META_FRAMEREGION
              : type == EMR_PAINTRGN ? META_PAINTREGION
                                     : META_INVERTREGION,
              arguments);
    }

    void ClipRegion(const Area* area, int mode) override {
        if (area && mode == RGN_COPY) Write(META_SELECTCLIPREGION, Arguments().Word(CreateRegion(*area)));
    }

    void Comment(std::string_view data) override {
        constexpr WORD kComment = 15;
        Write(META_ESCAPE, Arguments().Word(kComment).Word(data.size()).Bytes(data));
    }

    HANDLE Close() override {
        Write(META_EOF, {});
        METAHEADER header{1, sizeof header / 2, 0x300, 0, WORD(objects.Size()), longest, 0};
        header.mtSize = DWORD((sizeof header + records.size()) / 2);
        std::string bytes = BytesOf(header) + records;
        if (!path.empty() && !WriteFile(path, bytes)) return {};
        return HANDLE(AddObject(std::make_unique<Metafile>(OBJ_METAFILE, std::move(bytes))));
    }

private:
    void Write(WORD function, const Arguments& arguments) {
        const DWORD size = DWORD(3 + arguments.bytes.size() / 2);
        records += BytesOf(size) + BytesOf(function) + arguments.bytes;
        longest = std::max(longest, size);
    }

    size_t PlaceOf(const Object& object) {
        return objects.PlaceOf(
            object, [&](size_t place) { Write(META_DELETEOBJECT, Arguments().Word(place)); },
            [&](size_t) { Create(object); });
    }

    void Create(const Object& object) {
        switch (object.kind) {
        case OBJ_PEN:
        case OBJ_EXTPEN: {
            const Pen& pen = static_cast<const Pen&>(object);
            const DWORD style = pen.style & PS_STYLE_MASK;
            Arguments arguments;
            (arguments.Word(style > PS_INSIDEFRAME ? DWORD(PS_SOLID) : style) << pen.width << 0)
                .Long(pen.brush.log.lbColor);
            Write(META_CREATEPENINDIRECT, arguments);
            break;
        }
        case OBJ_BRUSH: {
            const Brush& brush = static_cast<const Brush&>(object);
            if (brush.pattern) {
                const PackedDib dib = PackDib(brush.pattern->pixels, brush.pattern->pixels.Bounds());
                Write(META_DIBCREATEPATTERNBRUSH,
                      Arguments().Word(BS_DIBPATTERN).Word(DIB_RGB_COLORS).Bytes(dib.info).Bytes(dib.bits));
            } else {
                const LOGBRUSH& log = brush.log;
                Write(META_CREATEBRUSHINDIRECT,
                      Arguments().Word(log.lbStyle).Long(log.lbColor).Word(log.lbHatch));
            }
            break;
        }
        case OBJ_FONT: {
            const LOGFONTA& font = static_cast<const Font&>(object).log;
            Arguments arguments;
            arguments << font.lfHeight << font.lfWidth << font.lfEscapement << font.lfOrientation
                      << font.lfWeight;
            const size_t styles = offsetof(LOGFONTA, lfItalic);
            Write(META_CREATEFONTINDIRECT, arguments.Bytes(BytesOf(font).substr(styles)));
            break;
        }
        case OBJ_PAL: {
            Arguments arguments;
            const std::vector<PALETTEENTRY>& entries = static_cast<const Palette&>(object).entries;
            arguments.Word(0x300).Word(entries.size());
            for (const PALETTEENTRY& entry : entries) arguments.Bytes(BytesOf(entry));
            Write(META_CREATEPALETTE, arguments);
            break;
        }
        }
    }

    // Each region that is used becomes an object of its own.
    size_t CreateRegion(const Area& area) {
        const std::vector<RECT> rectangles = area.Rectangles();
        const RECT box = area.Box();
        constexpr int kRegionObject = 6;
        Arguments arguments;
        arguments.Word(0).Word(kRegionObject).Long(0).Word(0).Word(rectangles.size()).Word(2);
        arguments << box.left << box.top << box.right << box.bottom;
        for (const RECT& r : rectangles)
            (arguments.Word(2) << r.top << r.bottom << r.left << r.right).Word(2);
        Write(META_CREATEREGION, arguments);
        return objects.AddUnnamed();
    }

    std::string path, records;
    DWORD longest = 0;
    ObjectTable objects{0};
};

} // namespace

std::unique_ptr<Recorder> NewPlainRecorder(std::string path) {
    return std::make_unique<PlainRecorder>(std::move(path));
}

} // namespace gdi

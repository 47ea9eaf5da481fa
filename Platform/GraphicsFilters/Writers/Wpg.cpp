// WordPerfect Graphics, version 2. Letters are written as the shapes that they have. Lines have a width and a
// colour alone: those with dashes or visible ends come as the shapes of their strokes.
#include "Platform/GraphicsFilters/Support/Writing/Device.h"
#include "Platform/GraphicsFilters/Writers/Palette.h"

using namespace filters;
using namespace filters::writing;

namespace {
enum RecordType : uint8_t {
    kStart = 0x01,
    kEnd = 0x02,
    kLayer = 0x06,
    kPalette = 0x0C,
    kBitmapData = 0x0E,
    kPolyline = 0x15,
    kPolycurve = 0x17,
    kCompoundPolygon = 0x1A,
    kBitmap = 0x1B,
    kPenColour = 0x25,
    kPenBackColour = 0x27,
    kPenSize = 0x2B,
    kBrushColour = 0x31,
};
constexpr int kFilled = 0x2000, kClosed = 0x4000, kFramed = 0x8000;
constexpr size_t kMostPoints = 0xFFFF;
constexpr int kDoublePrecision = 1; // coordinates have 32 bits

struct Bytes : std::string {
    Bytes& Byte(int value) {
        push_back(char(value));
        return *this;
    }
    Bytes& Word(long value) { return Byte(int(value & 0xFF)).Byte(int(value >> 8 & 0xFF)); }
    // In inches, with 16 bits for their fraction: of the width of a pen some readers take those alone.
    Bytes& Inches(double points) {
        const long value = std::lround(points / 72 * 65536);
        return Word(value).Word(value >> 16);
    }
    Bytes& Count(size_t value) {
        if (value < 0xFF) return Byte(int(value));
        Byte(0xFF);
        return value < 0x8000 ? Word(long(value)) : Word(long(0x8000 | value >> 16)).Word(long(value));
    }
    Bytes& Opaque(const Colour& colour) {
        return Byte(colour.rgb[0]).Byte(colour.rgb[1]).Byte(colour.rgb[2]).Byte(0);
    }
};

Bytes PaletteRecord(const IndexedPicture& picture) {
    Bytes palette;
    palette.Word(0).Word(long(picture.palette.size()));
    for (const auto [red, green, blue] : picture.palette) palette.Byte(red).Byte(green).Byte(blue).Byte(0);
    return palette;
}

class Wpg : public Device {
public:
    using Device::Device;

    void Begin() override {
        constexpr int kHeaderSize = 26, kProduct = 1, kGraphics = 0x16, kVersion = 2;
        Bytes header;
        header += "\xFFWPC";
        header.Word(kHeaderSize)
            .Word(0)
            .Byte(kProduct)
            .Byte(kGraphics)
            .Byte(kVersion)
            .Byte(0)
            .Word(0)
            .Word(kHeaderSize);
        header.resize(kHeaderSize);
        out << header;
        Bytes start;
        start.Word(1).Word(1).Byte(kDoublePrecision);
        for (int i = 0; i < 2; ++i)
            start.Inches(0).Inches(0).Inches(sheet.width).Inches(sheet.height); // view and image
        Write(kStart, start.Word(0));
    }

    void End() override { Write(kEnd, {}); }

    void BeginLayer(int number, const std::string&) override {
        Write(kLayer, Bytes().Word(std::max(number, 0)));
    }

    void DrawShape(const Shape& shape) override {
        const std::vector<Contour>& contours = shape.path.contours;
        if (shape.fill && std::exchange(fill, shape.fill) != shape.fill)
            Write(kBrushColour, Bytes().Byte(0).Opaque(*shape.fill));
        if (shape.pen) SetPen(*shape.pen);
        const bool isOneObject = shape.fill && shape.pen && contours.size() == 1 && contours[0].isClosed;
        if (shape.fill) {
            const int flags = kFilled | kClosed | (isOneObject ? kFramed : 0);
            if (contours.size() > 1) Write(kCompoundPolygon, Bytes().Word(flags), contours.size());
            for (const Contour& contour : contours) WriteContour(contour, flags);
        }
        if (!shape.pen || isOneObject) return;
        for (const Contour& contour : contours)
            WriteContour(contour, kFramed | (contour.isClosed ? kClosed : 0));
    }

    bool HasSmoothEdges() const override { return true; }

    void DrawText(const Text& text) override {
        for (const Shape& letters : text.AsShapes()) DrawShape(letters);
    }

    void DrawPicture(const Picture& picture) override {
        constexpr int kEightBits = 4, kUncompressed = 0;
        const auto dotsInInch = [](int32_t dots, double points) {
            return std::clamp(std::lround(dots / points * 72), 1L, 0xFFFFL);
        };
        const IndexedPicture indexed = ToIndexed(picture);
        Write(kPalette, PaletteRecord(indexed));
        Bytes place;
        AddPoint(place.Word(0), {picture.box.left, picture.box.bottom});
        AddPoint(place, {picture.box.right, picture.box.top});
        Write(kBitmap,
              place.Word(dotsInInch(picture.width, picture.box.Width()))
                  .Word(dotsInInch(picture.height, picture.box.Height())),
              1);
        Bytes data;
        data.Word(picture.width).Word(picture.height).Byte(kEightBits).Byte(kUncompressed);
        data += indexed.indices;
        Write(kBitmapData, data);
    }

private:
    void AddPoint(Bytes& bytes, Point point) const { bytes.Inches(point.x).Inches(sheet.height - point.y); }

    // So many records after it belong to it.
    void Write(RecordType type, const Bytes& data, size_t members = 0) {
        constexpr int kClass = 4;
        out << Bytes().Byte(kClass).Byte(type).Count(members).Count(data.size()) << data;
    }

    // Each node of a curve stands between its two controls. A record holds only so many: of a longer contour
    // the corners are thinned out.
    void WriteContour(const Contour& contour, int flags) {
        const std::vector<Point>& points = contour.points;
        const size_t last = points.size() - 1, nodes = last / 3 + 1, count = std::min(nodes, kMostPoints);
        const bool isCurved = contour.isCurved && count == nodes;
        Bytes data;
        data.Word(flags).Word(long(count));
        for (size_t n = 0; n < count; ++n) {
            const size_t i = count == nodes ? 3 * n : 3 * (n * (nodes - 1) / (count - 1));
            if (isCurved) AddPoint(data, points[i > 0 ? i - 1 : 0]);
            AddPoint(data, points[i]);
            if (isCurved) AddPoint(data, points[std::min(i + 1, last)]);
        }
        Write(isCurved ? kPolycurve : kPolyline, data);
    }

    void SetPen(const Pen& wanted) {
        if (std::exchange(pen, wanted) == wanted) return;
        constexpr double kThinnest = 0.0625, kWidest = 71.99;
        const double width = std::clamp(wanted.width, kThinnest, kWidest);
        Write(kPenColour, Bytes().Opaque(wanted.colour));
        Write(kPenBackColour, Bytes().Opaque(wanted.colour)); // some readers show the colour only then
        Write(kPenSize, Bytes().Inches(width).Inches(width));
    }

    std::optional<Colour> fill;
    std::optional<Pen> pen;
};
} // namespace

FILTER_DEVICE(Wpg)

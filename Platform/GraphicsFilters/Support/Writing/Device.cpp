#include "Platform/GraphicsFilters/Support/Writing/Device.h"

#include "Platform/GraphicsFilters/Support/Faces.h"
#include "Platform/Windows/Gdi/PostScriptFonts.h"
#include "Platform/Windows/Kernel/CodePages.h"

namespace filters::writing {

Colour Colour::OfRgb(int red, int green, int blue) {
    const int most = std::max({red, green, blue});
    const auto ink = [most](int light) { return uint8_t(most - light); };
    return {{uint8_t(red), uint8_t(green), uint8_t(blue)},
            {ink(red), ink(green), ink(blue), uint8_t(255 - most)},
            false};
}

Colour Colour::OfCmyk(int cyan, int magenta, int yellow, int black) {
    const auto light = [black](int ink) { return uint8_t(std::max(0, 255 - ink - black)); };
    return {{light(cyan), light(magenta), light(yellow)},
            {uint8_t(cyan), uint8_t(magenta), uint8_t(yellow), uint8_t(black)},
            true};
}

std::vector<double> Pen::Dashes() const {
    if (type != kSolidLine && !lengths.empty()) return lengths;
    const double unit = std::max(width, 2.0);
    switch (type) {
    case kDashedLine:
        return {4 * unit, 2 * unit};
    case kDottedLine:
        return {unit, 1.5 * unit};
    case kDashDotLine:
        return {4 * unit, 1.5 * unit, unit, 1.5 * unit};
    case kDashDotDotLine:
        return {4 * unit, 1.5 * unit, unit, 1.5 * unit, unit, 1.5 * unit};
    case kEvenlyDashedLine:
        return {3 * unit, 3 * unit};
    }
    return {};
}

static Faces& InstalledFaces() {
    static Faces faces;
    return faces;
}

// Readers take another font for Symbol, which has its letters but for some signs, and other widths.
static Face FaceOf(const std::string& font) {
    Face face = InstalledFaces().Choose(font).face;
    if (IsSymbolFont(font)) face.family = "Symbol";
    return face;
}

std::string Text::PostScriptName() const {
    const auto [face, isSubstitute, isNamesake] = InstalledFaces().Choose(font);
    const std::string name =
        isNamesake ? gdi::PostScriptNameOf(face.family, face.isBold, face.isItalic) : std::string();
    return name.empty() ? font : name;
}

double Text::Width() const {
    Faces& faces = InstalledFaces();
    return faces.Measure(FaceOf(font), letters) * size * expansion + spacing * double(letters.size());
}

std::vector<Shape> Text::AsShapes() const {
    Letters& outlines = InstalledFaces().LettersOf(FaceOf(font));
    const Point across = base * (size * expansion), down = up * -size;
    const Shape empty = isOutlined ? Shape{{}, kWhite, OutlinePen()} : Shape{{}, colour, {}};
    std::vector<Shape> shapes;
    double at = 0, end = 0; // along the base line, in points
    for (const char16_t letter : letters) {
        Path path = outlines.OutlineOf(letter);
        const Box box = path.Bounds();
        if (shapes.empty() || at + box.left * size * expansion < end) shapes.push_back(empty);
        end = std::max(end, at + box.right * size * expansion);
        const Point pen = start + base * at;
        for (Contour& contour : path.contours) {
            for (Point& point : contour.points) point = pen + across * point.x + down * point.y;
            shapes.back().path.contours.push_back(std::move(contour));
        }
        at += outlines.WidthOf(letter) * size * expansion + spacing;
    }
    std::erase_if(shapes, [](const Shape& shape) { return shape.path.contours.empty(); });
    return shapes;
}

Shape Text::Underline() const {
    const auto [top, bottom] = InstalledFaces().LettersOf(FaceOf(font)).Underline();
    const Point above = start - up * (size * top), below = start - up * (size * bottom),
                along = base * Width();
    return {Path::Through({above, above + along, below + along, below}, true), colour, {}};
}

std::vector<Point> Corners(const Contour& contour) {
    constexpr double kTolerance = 0.1;
    std::vector<Point> corners{contour.points.front()};
    for (size_t i = 0; i + 3 < contour.points.size(); i += 3) {
        const Point* const p = &contour.points[i];
        const double bend = std::max((p[0] - p[1] * 2 + p[2]).Length(), (p[1] - p[2] * 2 + p[3]).Length());
        const int steps = IsStraight(p) ? 1 : int(std::ceil(std::sqrt(0.75 * bend / kTolerance)));
        for (int step = 1; step < steps; ++step) {
            const double t = double(step) / steps, s = 1 - t;
            corners.push_back(p[0] * (s * s * s) + (p[1] * s + p[2] * t) * (3 * s * t) + p[3] * (t * t * t));
        }
        corners.push_back(p[3]);
    }
    return corners;
}

std::optional<std::string> Device::Encode(const std::u16string& letters) const {
    std::string characters = FromUnicode(letters);
    if (ToUnicode(characters) != letters) return std::nullopt;
    return characters;
}

bool IsPrintableAscii(char16_t letter) {
    return letter >= ' ' && letter <= '~';
}

std::string PrintableAscii(const std::string& name) {
    std::string printable;
    for (const char16_t letter : FromUTF8(NameToUTF8(name)))
        printable += IsPrintableAscii(letter) ? char(letter) : '?';
    return printable;
}

} // namespace filters::writing

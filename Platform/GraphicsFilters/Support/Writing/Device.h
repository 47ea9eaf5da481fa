// What a filter that writes has to supply. The collector gathers the elements into whole shapes, texts and
// pictures, and hands them to the filter's device in drawing order. Measures are points from the page's top
// left corner, downwards.
#pragma once

#include "Platform/GraphicsFilters/ElementCalls.h"
#include "Platform/GraphicsFilters/Support/Path.h"
#include "Platform/GraphicsFilters/Support/Writing/Output.h"

#include <algorithm>
#include <array>
#include <memory>
#include <optional>
#include <vector>

namespace filters::writing {

struct Colour {
    std::array<uint8_t, 3> rgb{};
    std::array<uint8_t, 4> cmyk{0, 0, 0, 255};
    bool isCmyk = false; // which of the two was given

    static Colour OfRgb(int red, int green, int blue);
    static Colour OfCmyk(int cyan, int magenta, int yellow, int black);
    friend bool operator==(const Colour&, const Colour&) = default;
};

inline const Colour kWhite = Colour::OfRgb(255, 255, 255);

struct Pen {
    Colour colour;
    double width = 1; // 0 is the thinnest line
    int32_t type = kSolidLine;
    int cap = 0, join = 0; // butt, round, square; miter, round, bevel
    double miterLimit = 10;
    std::vector<double> lengths{}; // of the dashes, unless only their type is known

    // Strokes and gaps by turns; none for a solid line.
    std::vector<double> Dashes() const;
    friend bool operator==(const Pen&, const Pen&) = default;
};

// What lies within an even number of contours isn't filled.
struct Shape {
    Path path;
    std::optional<Colour> fill;
    std::optional<Pen> pen;
};

struct Text {
    std::u16string letters;
    std::string characters; // the letters as the device's Encode has them
    std::string font;
    Point start;                 // on the base line
    Point base{1, 0}, up{0, -1}; // of length 1
    double size = 12, expansion = 1, spacing = 0;
    Colour colour;
    bool isOutlined = false;

    // The font's name for programs that draw it by PostScript.
    std::string PostScriptName() const;

    // In the installed font that comes nearest.
    double Width() const;
    // A letter that reaches over others begins a shape of its own: within one it would make holes in them.
    std::vector<Shape> AsShapes() const;
    Shape Underline() const;

    // Outlined letters are white, with a thin line in their colour.
    Pen OutlinePen() const { return {colour, std::max(0.25, size / 48)}; }

    // Counter-clockwise.
    double Radians() const { return std::atan2(0 - base.y, base.x); }
};

struct Picture {
    Box box;
    int32_t width = 0, height = 0;
    std::vector<uint8_t> pixels; // red, green, blue; from the top, without padding
};

struct Sheet {
    double width = 0, height = 0;
    std::string title;     // the file's name, as modules hold names
    std::string creator;   // printable ASCII
    int formatVersion = 0; // 0 for the usual one
    bool hasPreview = false;
};

class Device {
public:
    Device(Output& out, Sheet sheet) : out(out), sheet(std::move(sheet)) {}
    Device(const Device&) = delete;
    virtual ~Device() = default;

    virtual void Begin() = 0;
    virtual void End() = 0;

    virtual void BeginLayer(int /*number*/, const std::string& /*name*/) {}
    virtual void EndLayer() {}

    virtual void DrawShape(const Shape& shape) = 0;

    // Letters in the character set of the format, which is code page 1252 unless a device says otherwise.
    // Nothing when it lacks one of them: the collector makes shapes of such a text.
    virtual std::optional<std::string> Encode(const std::u16string& letters) const;
    virtual void DrawText(const Text& text) = 0;
    virtual void DrawPicture(const Picture&) {}

    // To all that the paths fill together. False: the format has no clips, and the collector cuts the shapes.
    virtual bool BeginClip(const std::vector<Path>&) { return false; }
    virtual void EndClip() {}

    // Whether the edges of cut shapes add up where these lie over each other, since readers draw them smooth.
    virtual bool HasSmoothEdges() const { return false; }

protected:
    Output& out;
    const Sheet sheet;
};

// A filter's "dd_entry32". The device belongs to the caller.
using DeviceProcedure = Device*(Output& out, const Sheet& sheet);

// Of the segment of a contour that starts at a point.
inline bool IsStraight(const Point* segment) {
    return segment[0] == segment[1] && segment[2] == segment[3];
}

// The corners of a polygon that keeps within a tenth of a point of the contour.
std::vector<Point> Corners(const Contour& contour);

bool IsPrintableAscii(char16_t letter);

// Of a name, with '?' for each other letter.
std::string PrintableAscii(const std::string& name);

} // namespace filters::writing

#define FILTER_DEVICE(Class)                                                                                 \
    extern "C" [[gnu::visibility("default")]] Device* dd_entry32(Output& out, const Sheet& sheet) {          \
        return new Class(out, sheet);                                                                        \
    }

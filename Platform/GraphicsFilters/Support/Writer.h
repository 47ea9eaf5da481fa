// Writes a drawing as records. All filters use it, so that they know shapes and styles rather than records.
//
//     Writer writer(session);
//     writer.BeginPage(612, 792);
//     writer.Draw(Path::Of(Box{10, 10, 90, 50}), {.fill = Paint{Rgb(1, 0, 0)}});
//     writer.EndPage();
//     writer.Finish();
#pragma once

#include "Platform/GraphicsFilters/Support/Faces.h"
#include "Platform/GraphicsFilters/Support/PageLayers.h"
#include "Platform/GraphicsFilters/Support/Path.h"
#include "Platform/GraphicsFilters/Support/Session.h"

#include <functional>
#include <optional>
#include <unordered_map>

namespace filters {

// From components of 0 to 1.
StreamColour Rgb(double red, double green, double blue);
StreamColour Cmyk(double cyan, double magenta, double yellow, double black);
StreamColour Grey(double level);

struct Gradient {
    enum Kind : int16_t { kLinear = 1, kElliptical, kRectangular };
    struct Stop {
        double position; // 0 to 1; from the outside in, unless it is linear
        StreamColour colour;
    };

    Kind kind = kLinear;
    double degrees = 0;     // 0 runs downwards, more turns it counter-clockwise
    Point centre{0.5, 0.5}; // of the shape's bounds
    std::vector<Stop> stops;
};

struct Paint {
    StreamColour colour; // also where there are no gradients
    std::optional<Gradient> gradient = {};
};

struct Pen {
    enum Shape : int16_t { kButt = 0, kMiter = 0, kRound = 1, kSquare = 2, kBevel = 2 };

    StreamColour colour;
    double width = 0;
    int16_t cap = kButt, join = kMiter;
    double miterLimit = 10;
    std::vector<double> dashes = {}; // strokes and gaps by turns
    double dashPhase = 0;
};

struct Style {
    std::optional<Paint> fill = {};
    std::optional<Pen> pen = {};
    bool fillsAllItWindsRound = false; // else what lies within an odd number of contours
};

struct TextSpan {
    std::u16string characters; // \r breaks the line
    Face face;
    double size;
    StreamColour colour;
    double expansion = 1;
    double spacing = 0; // between characters, in sizes
    bool isUnderlined = false;

    // Which the writer finds, since one span may need several; none when no text can have the letters.
    const gdi::NamedFont* font = nullptr;
};

struct Text {
    enum Horizontal : int16_t { kLeft = 1, kCentre, kRight };
    enum Vertical : int16_t { kTop = 1, kBase = 4 };

    Point origin;
    std::vector<TextSpan> spans;
    Point along{1, 0}, up{0, -1}; // directions
    Horizontal horizontal = kLeft;
    Vertical vertical = kBase;
    std::optional<Box> frame = {}; // in which lines are broken; then only the horizontal alignment counts
};

// How much of a raster shows, from 0 to 255, row after row. It covers the whole raster, whatever its size.
struct RasterMask {
    int32_t columns = 0, rows = 0;
    std::vector<uint8_t> levels = {};
};

struct Raster {
    int32_t columns, rows;
    int32_t depth;                               // 1, 2, 4 or 8 with a palette, 24 RGB, 32 amounts of ink
    std::vector<std::array<uint8_t, 3>> palette; // none: greys from black to white
    Point corner, rowEnd, columnEnd; // where the first row starts and ends, and the last one starts

    // Called for one row after the other.
    std::function<void(int32_t row, uint8_t* pixels)> readRow;

    RasterMask mask = {};
};

// By the numbers that the host has for them.
enum class Blend : int16_t {
    kNormal = 1,
    kMultiply,
    kScreen,
    kOverlay,
    kSoftLight,
    kHardLight,
    kDarken = 8,
    kLighten,
    kDifference = 12
};

struct Transparency {
    double opacity = 1;
    Blend blend = Blend::kNormal;

    bool IsNone() const { return opacity >= 1 && blend == Blend::kNormal; }
};

class Writer {
public:
    explicit Writer(Session& session);
    void Finish();

    // A document has no more. Who knows their number from the start needn't begin.
    static void CheckPageCount(int32_t count);
    void BeginPage(double width, double height, std::string_view name = "");
    void EndPage();

    // Groups and clips nest in each other, and Pop ends the innermost. They take effect only when something
    // needs them: a rectangle doesn't clip what lies within it. A group of one object is that object, with
    // the transparency of both.
    void PushGroup(const Transparency& transparency = {}) {
        brackets.push_back({.transparency = transparency});
    }
    void PushClip(Path path);
    void Pop();

    // What is drawn in between lies on the innermost layer; layers, groups and clips needn't nest in each
    // other. A layer within a hidden one is hidden too, and one without objects doesn't come to be.
    void BeginLayer(std::string name, bool isVisible = true);
    void EndLayer();

    // What the page and all clips leave.
    Box VisibleArea() const;

    // Whether some clip takes a part of what has these bounds, or all of it.
    bool IsCut(const Box& bounds) const;

    void Draw(const Path& path, const Style& style);
    void Draw(const Ellipse& ellipse, const Style& style);
    void DrawArc(const Ellipse& ellipse, double from, double sweep, std::optional<int16_t> closeType,
                 const Style& style);
    void DrawRoundRect(const Box& box, Point radii, const Style& style);

    struct FlaggedPoint {
        Point point;
        int16_t edgeFlag;
    };
    void DrawPolygonSet(const std::vector<FlaggedPoint>& points, const Style& style);

    double WidthOf(const Text& text); // in one line
    // Words with letters that no text of the host can hold become shapes.
    void Draw(Text text);
    void Draw(const Raster& raster);

    Session& session;
    Faces faces;

private:
    struct Bracket {
        std::optional<Path> clip = {}; // none for a group
        Box bounds = {};
        bool isRectangle = false, isOpen = false, isSpared = false;
        Transparency transparency = {};
        Box drawn = {}; // what lies in it so far

        // Whether a clip needn't be open for something of these bounds.
        bool Spares(const Box& shape) const;
    };

    // Opens the layer and the brackets that something of this extent needs. False when the clips leave
    // nothing of it.
    bool Admit(const Extent& extent, const Style& style = {});

    // Work.cpp: what the host will do for an object, to keep it and to draw it. Whatever an object was in the
    // file, it is counted here.
    static constexpr double kWorkForObject = 5000, kTimesForClip = 2; // of an outline
    void SpendFor(const Extent& extent, const Style& style);
    double WorkForOutline(const Path& outline, bool hasPen) const;
    static double WorkForLetters(const Text& text);
    void CloseBracket(Bracket& bracket);
    void EmitMask(const RasterMask& mask) const;
    void EnterLayer(const Extent& extent);
    void LeaveLayer();

    RecordBuilder& Put(RecordBuilder& record, Point point) const {
        return record.Point(point.x, pageHeight - point.y);
    }
    static RecordBuilder& PutVector(RecordBuilder& record, Point vector) {
        return record.Double(vector.x).Double(-vector.y);
    }
    RecordBuilder RecordOf(int32_t code, const std::vector<Point>& points) const;
    RecordBuilder GdpOf(int32_t identifier, const std::vector<Point>& points) const;
    void Emit(int32_t code) const { session.Emit(RecordBuilder(code)); }

    // Attributes.cpp. An attribute's record is emitted when it differs from the one before.
    static std::optional<int32_t> LineTypeOf(const Pen& pen);
    static bool NeedsCutDashes(const Style& style) { return style.pen && !LineTypeOf(*style.pen); }
    void Set(const RecordBuilder& attribute);
    void SetPen(const Pen& pen, bool isEdge);
    void SetArea(const std::optional<Paint>& fill, const std::optional<Pen>& edge);
    void SetGradient(const Gradient& gradient);
    void SetSpan(const TextSpan& span);

    std::vector<TextSpan> SplitByFont(const TextSpan& span);
    void DrawText(const Text& text); // with letters that it can hold

    // Shapes.cpp
    void EmitLine(const Contour& contour) const;
    void EmitRegions(const Path& path) const;
    void EmitArea(const Path& path) const;
    void Stroke(const Path& path, Pen pen);

    double pageWidth = 0, pageHeight = 0;
    std::vector<Bracket> brackets;
    std::vector<Layer> openLayers;
    PageLayers pageLayers;
    int32_t objectCount = 0, pageCount = 0;
    int32_t enteredLayer = 0; // by its number; none while the page has no layers
    std::unordered_map<int32_t, std::vector<uint8_t>> attributes; // by code
};

} // namespace filters

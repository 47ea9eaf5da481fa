// What the elements of a metafile have said so far, and how their parameters are read by it.
#pragma once

#include "Platform/GraphicsFilters/Cgm/Elements.h"
#include "Platform/GraphicsFilters/Support/Writer.h"

#include <map>

namespace filters::cgm {

// An index is looked up when something is drawn.
struct Colour {
    uint32_t index = 1;
    std::optional<StreamColour> direct = {};
};

enum SizeMode { kAbsolute, kScaled, kFractional, kMillimetres };

struct Size {
    double value = 1;
    int mode = kScaled;
};

struct Line {
    int32_t type = 1;
    Size width;
    Colour colour;
    int16_t cap = Pen::kRound, join = Pen::kRound;
    int widthMode = kScaled; // of the widths that follow
};

struct Cells {
    int32_t columns, rows;
    std::vector<std::array<uint8_t, 3>> colours;
};

// Each picture begins with what held before the first one.
struct State {
    Precisions precisions;
    bool coloursAreDirect = false;
    double leastComponent[3] = {0, 0, 0}, mostComponent[3] = {255, 255, 255};
    bool hasComponentExtent = false;
    std::map<uint32_t, StreamColour> colourTable{{0, Rgb(1, 1, 1)}};
    std::vector<std::string> fonts;

    double millimetresInUnit = 0; // 0 when the picture has no size of its own
    std::optional<std::pair<Point, Point>> extent;
    std::optional<Box> clipRectangle;
    bool clips = true;

    Line line, edge, marker{3, {}, {}};
    bool edgeIsVisible = false;
    double miterLimit = 10;
    std::map<int32_t, std::pair<Size, std::vector<double>>> lineTypes; // a period, and its parts

    int interiorStyle = kInteriorHollow;
    Colour fillColour;
    int32_t hatchIndex = 1, patternIndex = 1;
    std::map<int32_t, Cells> patterns;
    std::optional<Point> fillReference, patternSize; // in the file's coordinates

    int32_t fontIndex = 1;
    double characterHeight = 0, expansion = 1, spacing = 0; // 0: a hundredth of the picture
    Point up{0, 1}, base{1, 0};
    int horizontalAlignment = 0, verticalAlignment = 0;
    Colour textColour;
};

class Reader {
public:
    Reader(Session& session, Elements& elements) : in(elements), writer(session) {}

    // Parameters.
    int32_t Integer() { return in.Signed(state.precisions.integer); }
    int32_t Index() { return in.Signed(state.precisions.index); }
    double Real() { return in.Real(state.precisions.real); }
    double Vdc();
    Point VdcPoint();
    Point PagePoint() { return OnPage(VdcPoint()); }
    Point PageVector() { return Turned(VdcPoint()); }
    Size SizeIn(int mode) { return {mode == kAbsolute ? Vdc() : Real(), mode}; }
    StreamColour DirectColour(int bits = 0); // of the file's precision, or of another one
    Colour AnyColour();
    Cells ReadCells(bool mayBeRuns);

    // From the file's coordinates to the page's.
    Point OnPage(Point point) const { return Turned(point - topLeft); }
    Point Turned(Point vector) const { return {vector.x * scale.x, vector.y * scale.y}; }
    double Points(double length) const { return std::abs(length * scale.x); }
    double Points(const Size& size, double nominalShare = 0.001) const;
    double LongerSide() const { return std::max(pageSize.x, pageSize.y); }

    StreamColour Resolved(const Colour& colour) const;
    Pen PenOf(const Line& line) const;

    void BeginPicture(std::string name);
    void BeginPictureBody();
    void EndPicture();
    void ApplyClip();
    void EndText();

    Elements& in;
    Writer writer;
    State state;
    bool isInBody = false, hasEnded = false;
    bool hasPicture = false, hasSeveralPictures = false;
    std::optional<Path> figure; // that takes all shapes while it is open
    bool startsRegion = false;
    std::optional<Text> text;    // that more may be appended to
    double textWidth = INFINITY; // to which it is restricted

private:
    std::optional<State> defaults;
    std::string pictureName;
    bool isClipped = false;
    Point topLeft, scale{1, -1}, pageSize;
};

struct Element {
    int code; // 0 for one that only clear text has
    std::string_view name;
    void (*read)(Reader& reader);
};
extern const std::span<const Element> kSettings, kPrimitives;

// Fills an outline with a hatch or a pattern, when the interior is one.
void DrawTexture(Reader& reader, const Path& outline);

} // namespace filters::cgm

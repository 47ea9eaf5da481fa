// The stream of elements that goes to the graphics filter. It belongs to the filter of one export, and
// whoever adds to it gets it as the first argument.
#pragma once

#include "Platform/GraphicsFilters/ElementCalls.h"
#include "Platform/GraphicsFilters/Filters.h"
#include "TOOLPROJ/Export/Frame/ALCOMMON.h"
#include "TOOLPROJ/kits/clips/ShapeClips.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

// The parts of a shape, each with the points that an element takes.
struct ElementFigure {
    std::vector<std::vector<ElementPoint>> parts;
    bool isCurved = false;
};

struct DrawingStream {
    // Answers what the filter does; 0 for an element that it has no use for.
    template <Element kElement, class... Arguments> auto Send(const Arguments&... arguments) const {
        using Procedure = typename ElementCall<kElement>::Procedure;
        const auto procedure = reinterpret_cast<Procedure*>(elements.elements[int(kElement)]);
        using Result = decltype(procedure(elements.context, arguments...));
        return procedure ? procedure(elements.context, arguments...) : Result();
    }

    ElementContext elements;
    bool isIllustrator = false; // has gradients, hatches and names of fonts of its own
    bool hasPictures = true, hasFills = true;
    bool isForPlotters = false;                                     // they draw lines with their pens
    bool lacksPictures = false, lacksFills = false, isEmpty = true; // the file so far
    int16_t colourMode = kIndexedColours;
    std::vector<RGBColor> colourList; // for kIndexedColours
    bool isInGroupHeader = false;
    ShapeClips clips;                     // all that are open
    std::vector<ElementFigure> firstClip; // the shapes of the outermost, as they were drawn
    FixedRect objectRect{};               // hatches and textures start at its corner
    int16_t lastFont = -1, lastFace = 0;
    std::string lastFontName;
    int16_t lastHatchIndex = 0; // of those that are defined; counts down
};

constexpr int32_t kIntegerCoordinates = 0, kRealCoordinates = 1;

// What lies beyond the range stays at its end. The whole point is the nearest one, unless it is given.
inline ElementCell ToCell(double points, int32_t whole) {
    return {int16_t(whole), 0, float(points - whole)};
}
inline ElementCell ToCell(double points) {
    points = std::isnan(points) ? 0 : std::clamp<double>(points, -INT16_MAX, INT16_MAX);
    return ToCell(points, int32_t(std::lround(points)));
}
inline ElementPoint ToCells(double x, double y) {
    return {ToCell(x), ToCell(y)};
}
inline ElementPoint ToCells(PathPoint point) {
    return ToCells(point.x, point.y);
}
inline ElementPoint ToCells(ZVFixedPoint point) {
    return ToCells(ToPoints(point.h), ToPoints(point.v));
}

// Directions go as whole numbers, one of which is 100. An error of the last place doesn't change the other.
inline double HundredTangents(double degrees) {
    return std::round(100 * std::tan(degrees * std::numbers::pi / 180) * 1e6) / 1e6;
}

// Colours.cpp
// A colour in the form of the colour mode; several are appended to each other.
struct StreamColour {
    int32_t words[sizeof(ElementColour) / sizeof(int32_t)];
    size_t size;

    operator ElementColours() const { return words; }
    void AppendTo(std::vector<int32_t>& list) const { list.insert(list.end(), words, words + size); }
};
StreamColour ToStreamColour(const DrawingStream& stream, const ColorSpec& color);
StreamColour ToStreamColour(const DrawingStream& stream, const ColorSpec& color, bool asCmyk);
StreamColour ToStreamColour(const DrawingStream& stream, RGBColor color);
constexpr RGBColor kWhiteRgb{0xFFFF, 0xFFFF, 0xFFFF};
int16_t ColourSelectionMode(const DrawingStream& stream);
bool WriteColourTable(DrawingStream& stream);

// Attributes.cpp
enum class AttributeMode { Edge, Line };
void WriteAttribute(DrawingStream& stream, int32_t verb, AttributeMode mode);
LineType LineTypeOf(const DashRecord& dash);

// Fills.cpp, Gradients.cpp, Hatches.cpp
void WriteFill(DrawingStream& stream, const ViewInk& ink);
void WritePlainFill(DrawingStream& stream, const StreamColour& colour, InteriorStyle style = CSOLID);
void WriteObjectOrigin(DrawingStream& stream);
void WriteGradient(DrawingStream& stream, AttributeRef fill);
RGBColor MeanOfGradient(AttributeRef fill);
void WriteHatch(DrawingStream& stream, AttributeRef fill);

// Images.cpp: rows of an RGB map as bytes red, green, blue.
std::vector<uint8_t> PackRows(const PSPixelMap& map, int32_t firstRow, int32_t rows, int32_t rowBytes);

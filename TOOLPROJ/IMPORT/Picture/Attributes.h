// What the records of a picture have said so far: everything that a segment inherits.
#pragma once

#include "TOOLPROJ/IMPORT/Objects/CellArray.h"
#include "TOOLPROJ/IMPORT/Picture/TextDef.h"

namespace import {

// Widths and sizes are points.
struct LineAttributes {
    int32_t type = 0;
    double width = 0;
    CColorDef colour;
};
using MarkerAttributes = LineAttributes;

struct EdgeAttributes : LineAttributes {
    bool visible = false;
    bool keepsOnText = false; // text is outlined with it as it is
};

struct FillAttributes {
    int32_t interiorStyle = kInteriorHollow;
    CColorDef colour;
    int32_t hatchIndex = -1;
    int32_t patternIndex = 0;
    DoublePoint patternWidth, patternHeight; // scaled, in the stream's directions
    DoublePoint referencePoint;
};

struct TextAttributes {
    int32_t fontIndex = 0;
    int32_t precision = 0;
    double spacing = 0; // between characters, in heights
    double expansion = 1;
    CColorDef colour;
};

// Records may select a bundle, but none can be defined: objects get the individual attributes.
template <class Entry> struct AttributeTable : Entry { int32_t bundleIndex = 0; };

struct PixelPattern {
    CCellArrayAtt cells;
    std::vector<uint8_t> pixels;
};

struct PatternDefinition {
    int32_t segmentId;
    DoubleRect corners; // in the stream's coordinates
};

struct TileParameters {
    int32_t patternValueA = 0, patternValueB = 0;
    bool patternFlagA = false, patternFlagB = false;
    int32_t patternValueC = 0;
    double patternValueD = 0, patternLengthA = 0, patternLengthB = 0;
};

// A gradient between two colours.
struct InterpolatedFill {
    DoublePoint first, second;
    int32_t type = 0; // a GradientKind
    CColorDef colours[2];
};

struct GradientFill {
    int32_t centreX = 50, centreY = 50; // percent
    int32_t angle = 0;                  // tenths of a degree
    int32_t type = 0;                   // a GradientKind
    int32_t typeValue = 0;              // its flags
    std::vector<double> positions;      // of all stops but the first, 0 to 1
    std::vector<CColorDef> colours;
    int32_t gradientValueA = 0, gradientValueB = 0, gradientValueC = 0;
    double gradientValueD = 0;
};

struct CPictureDesc {
    int32_t colorSelectionMode = -1, lineWidthMode = 1, markerSizeMode = 1, edgeWidthMode = 1;
    DoubleRect vdcExtent, deviceViewport;
    int32_t viewportSpecMode = -1;
    double metricScaleFactor = 0;
    int32_t viewportMapping[3] = {-1, -1, -1};
};

struct CControlAtt {
    CColorDef auxiliaryColor;
    bool transparency = false;
    int32_t clipIndicator = 1;
    double miterLimit = 0;
};

struct CAttributes {
    AttributeTable<LineAttributes> line;
    AttributeTable<MarkerAttributes> marker;
    AttributeTable<EdgeAttributes> edge;
    AttributeTable<FillAttributes> fill;
    AttributeTable<TextAttributes> text;
    CTextDef textDef;
    int32_t lineCap = -1, lineJoin = -1, edgeJoin = -1;

    ColorTable colorTable{{0, CColorDef().SetRgbColor(255, 255, 255)}};
    std::map<int32_t, PatternDefinition> patternDefinitionTable;
    TileParameters geometricPatternSettings;
    InterpolatedFill interpolatedFill;
    GradientFill gradientFill;
};

} // namespace import

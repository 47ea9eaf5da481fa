// What the page walk tells a filter. Lengths are pixels of the export's resolution, y downwards.
#pragma once

#include "Core/API/Colors.h"
#include "Core/API/Types.h"

// How colours are packed into 32 bits: 0x00RRGGBB, 0xCCMMYYKK, or a grey level.
constexpr int16_t kPackedRgb = kColorModelRGB, kPackedCmyk = kColorModelCMYK, kPackedGray = kColorModelGray;
uint32_t PackColor(const ColorSpec& color, int16_t model);

// The bits of ViewSettings.textFlags.
constexpr int16_t kDoubleByteText = 2, kVerticalText = 4;

// The bits of PaintPath.
constexpr int32_t kPaintStroke = 1, kPaintNonZero = 2, kPaintClosed = 4, kPaintNothing = 8,
                  kPaintEvenOdd = 16;

// The filter's settings, as far as the walk goes by them.
struct ExportPortRecord {
    uint16_t resolution = 72; // dots per inch
    uint16_t colorModel = 3;  // with kPackedCmyk colours come as such, else as RGB; greys stay grey
    uint16_t portFlags = 0;
    bool embedType1 = false;
    bool writeStructure = false; // PageInfo, LayerInfo and ObjectInfo are called
    int32_t renderOption = 0;
    bool renderAlternate = false; // pages are drawn with DrawPageAreaWithText
    bool currentPageOnly = false; // set by RunExport
};

constexpr int32_t kUnchanged = -1;
struct LineState {
    double width = 0; // 0 is the thinnest line
    int32_t join = kUnchanged, cap = kUnchanged;
    double miterAngle = 0; // radians
    double flatness = 0;
};

// A run of text. Its lengths are points, which the matrix takes to the page once y is negated.
struct TextState {
    int16_t font;
    int16_t style; // kFace...
    double size, leading, charSpacing, wordSpacing;
    double horizScale; // percent
    double x, y, width;
    double matrix[6];
};

struct PageInfoRecord {
    char title[256];
    Fixed rulerOriginX, rulerOriginY;
    bool isEditable, isMaster;
    int16_t side; // kPageSingle ...
};

struct LayerInfoRecord {
    char title[256];
    bool isDimmed, isVisible, isEditable, isPrinted, isMaster, isGrid, isGuide, hasColor;
    ColorSpec color;
};

struct ObjectInfoRecord {
    ObjectRef object;
    int32_t kind;
    OwnerCode owner; // of a tool's object, else 0
};

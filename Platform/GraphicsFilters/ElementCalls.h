// What each drawing element takes after the context, for those who call it and those who supply it. Records
// live for one call. A support library may leave the place of an element empty when it has no use for it.
#pragma once

#include "Platform/GraphicsFilters/Elements.h"
#include "Platform/GraphicsFilters/Interface.h"

constexpr int kElementCount = 316;

// One colour, or several after each other, in the form of the colour mode. An RGB colour among
// ElementColours lacks the fourth component.
using ElementColours = const int32_t*;
constexpr int32_t kRgbModel = 1, kCmykModel = 2;

enum InteriorStyle : int16_t {
    CSOLID = 1,
    CPATTERN = 2,
    CHATCH = 3,
    CEMPTY = 4,
    CINTERPOLATED = 6,
    CGRADIENT = 7
};
enum LineType : int32_t {
    kSolidLine = 1,
    kDashedLine = 2,
    kDottedLine = 3,
    kDashDotLine = 4,
    kDashDotDotLine = 5,
    kEvenlyDashedLine = 9,
};

// The header of a group holds the shapes to which its body is clipped.
constexpr int16_t kWholeGroup = 1, kGroupHeader = 2;

// Of CEscape; the texts are decimal numbers, and a version of the application.
constexpr int32_t kEscapeFormatVersion = 255, kEscapePreview = 256, kEscapeCreatorVersion = 258;
// Before the attributes of a line or an edge: the miter limit, then the lengths of strokes and gaps in
// points.
constexpr int32_t kEscapePenDetails = 259;
// With a preview these first bytes of the file are overwritten afterwards.
constexpr int32_t kPreviewHeaderSize = 32;

// Pixels are bytes red, green, blue, from the top row down; the rows of cell arrays are padded.
constexpr int16_t kRgbCells = -24;
constexpr int32_t PaddedRowBytes(int32_t width) {
    return (width * 3 + 3) & ~3;
}
struct CellCounts {
    int32_t width, rows;
};

// The height of characters is this part of the font's size.
constexpr double kCharacterHeightFactor = 0.7270083605961469;

struct ElementFontName {
    int16_t length;
    const char* name;
};
struct ElementCharacterSet {
    int16_t type;
    const char* name;
};
struct ElementAlignment {
    int16_t horizontal, vertical;
    double further[2];
};

template <Element> struct ElementCall;
#define ELEMENT(Result, name, ...)                                                                           \
    template <> struct ElementCall<Element::name> {                                                          \
        using Procedure = Result(void* __VA_OPT__(, ) __VA_ARGS__);                                          \
    }

ELEMENT(void, CSetFilterStrings, const char*, const char*, const char*);
ELEMENT(int16_t, COpenOutputFile, const char* path, const char*, int32_t, int32_t setup,
        const OutputBinding*);
ELEMENT(void, CBeginMetafile, const char* path);
ELEMENT(void, CEndMetafile);
ELEMENT(int16_t, CCloseOutputFile);
ELEMENT(void, CCloseContext);
ELEMENT(void, CInquireError, int32_t, int32_t* count, int16_t* code);
ELEMENT(void, CInquireColourCapability, uint16_t, uint16_t, int16_t* mode);

ELEMENT(void, CMetafileDescription, const char*);
ELEMENT(void, CVdcType, int32_t);
ELEMENT(void, CIntegerPrecision, int32_t);
ELEMENT(void, CRealPrecision, int32_t, int32_t, int32_t);
ELEMENT(void, CIndexPrecision, int32_t);
ELEMENT(void, CColourPrecision, int32_t);
ELEMENT(void, CColourIndexPrecision, int32_t);
ELEMENT(void, CColourValueExtent, const int32_t* lowest, const int32_t* highest);
ELEMENT(void, CMetafileElementList, int32_t count, const int32_t* pairs);
ELEMENT(void, CCharacterSetList, int16_t count, const ElementCharacterSet*);
ELEMENT(void, CCharacterCoding, int32_t);
ELEMENT(void, CScalingMode, int32_t, double millimetres);
ELEMENT(void, CColourSelectionMode, int16_t);
ELEMENT(void, CVdcExtent, const ElementPoint* bottomLeftAndTopRight);
ELEMENT(void, CBackgroundColour, const int32_t*);
ELEMENT(void, CPictureOption, int32_t);
ELEMENT(void, CVdcRealPrecision, int32_t, int32_t, int32_t);
ELEMENT(void, CColourTable, int16_t first, int16_t count, const int32_t*);
ELEMENT(void, CEscape, int32_t number, int32_t length, const char*);
ELEMENT(void, CExtentLimit, const ElementPoint*);

ELEMENT(void, CBeginPicture, const char* name);
ELEMENT(void, CBeginPictureBody);
ELEMENT(void, CEndPicture);
ELEMENT(void, CBeginGroup, int16_t depth);
ELEMENT(void, CEndGroupHeader);
ELEMENT(void, CCloseGroup, int16_t depth, int16_t part);
ELEMENT(void, CBeginLayer, int16_t number, const void* recordThatBeginsWithTheName);
ELEMENT(void, CEndLayer);

ELEMENT(void, CLine, int16_t count, const ElementPoint*);
ELEMENT(void, CPolygon, int16_t count, const ElementPoint*);
ELEMENT(void, CRectangle, const ElementPoint*);
ELEMENT(void, CCircle, const ElementPoint* centre, ElementCell radius);
ELEMENT(void, CEllipse, const ElementPoint* centre, const ElementPoint*, const ElementPoint*);
ELEMENT(void, C_PolyBezier, int16_t count, const ElementPoint*, int16_t continuity);
ELEMENT(void, CRoundRectangle, const ElementPoint*, const ElementPoint* cornerOval);
ELEMENT(void, CBeginFigure);
ELEMENT(void, CEndFigure);
ELEMENT(void, CNewRegion);
// The corners: bottom left, top right, bottom right.
ELEMENT(void, CBeginCellArray, const ElementPoint*, const CellCounts*, int16_t, int32_t, int32_t, int32_t,
        int32_t);
ELEMENT(void, CCellArray, const ElementPoint*, const CellCounts*, int16_t, int32_t, const uint8_t*);
ELEMENT(void, CEndCellArray);

ELEMENT(void, CLineType, int32_t);
ELEMENT(void, CLineWidth, ElementCell);
ELEMENT(void, CLineColour, ElementColours);
ELEMENT(void, CLineCap, int16_t);
ELEMENT(void, CLineJoin, int16_t);
ELEMENT(void, CEdgeType, int32_t);
ELEMENT(void, CEdgeWidth, ElementCell);
ELEMENT(void, CEdgeColour, ElementColours);
ELEMENT(void, CEdgeJoin, int16_t);
ELEMENT(void, CEdgeVisibility, int16_t);

ELEMENT(void, CInteriorStyle, int16_t);
ELEMENT(void, CFillColour, ElementColours);
ELEMENT(void, CAuxiliaryColour, ElementColours);
ELEMENT(void, CTransparency, int16_t);
ELEMENT(void, CFillReferencePoint, const ElementPoint*);
ELEMENT(void, CHatchIndex, int16_t);
ELEMENT(void, CHatchStyleDefinition, int16_t number, int16_t count, const ElementPoint* directions,
        const int16_t* spacings, const int16_t* offsets, const int16_t* sums, const int32_t* lineTypes,
        ElementColours);
ELEMENT(void, CPatternIndex, int16_t);
ELEMENT(void, CPatternTable, int16_t number, int32_t width, int32_t height, int16_t, const uint8_t*);
ELEMENT(void, CPatternSize, const ElementPoint*);
ELEMENT(void, CInterpolatedInterior, const ElementPoint* direction, ElementColours, int32_t countAndStyle);
ELEMENT(void, CGradientKind, int16_t kind, double ratio);
ELEMENT(void, CGradientStages, int32_t, int16_t count, const double* positions, ElementColours oneMore);
ELEMENT(void, CGradientAngle, int16_t);
ELEMENT(void, CGradientCentre, int16_t, int16_t, int16_t);
ELEMENT(void, CGradientRatio, int16_t);

ELEMENT(void, CText, const ElementPoint*, int16_t isFinal, const char*);
ELEMENT(void, CFontName, const ElementFontName*);
ELEMENT(void, CCharacterHeight, double);
ELEMENT(void, CCharacterExpansionFactor, double);
ELEMENT(void, CCharacterSpacing, double partOfTheHeight);
ELEMENT(void, CCharacterOrientation, const ElementPoint* upAndBase);
ELEMENT(void, CCharacterSetIndex, int32_t);
ELEMENT(void, CTextColour, ElementColours);
ELEMENT(void, CTextPath, int32_t);
ELEMENT(void, CTextAlignment, const ElementAlignment*);
ELEMENT(void, CTextUnderline, int16_t, ElementColours);
ELEMENT(void, CTextShadow, int16_t, ElementColours, const ElementPoint* offset);
ELEMENT(void, CTextOutline, int16_t, int16_t, ElementColours);
#undef ELEMENT

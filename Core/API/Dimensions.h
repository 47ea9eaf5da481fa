// Dimensions: objects of kind kObjKindTool that the module 'DIMN' owns, and that module's private record.
//
// Another module makes one by giving an object the kind, the owner, its frame and a DimObjectRecord as its
// data. A linear one needs only its first three points: kMsgRecalculateDimension (ToolRequests.h), sent with
// SendNotification, works out the others and the frame.
#pragma once

#include "Core/API/Mathematics.h"
#include "Core/API/Types.h"

constexpr OwnerCode kToolCodeMeasure = FourCC("DIMN");

// The number of a tool, and the kind of dimension that it makes. All linear ones are stored as horizontal,
// vertical or oblique.
enum DimSubtype : int16_t {
    kDimHorizontal = 1,
    kDimHorizontalChain,
    kDimHorizontalDatum,
    kDimVertical,
    kDimVerticalChain,
    kDimVerticalDatum,
    kDimOblique,
    kDimObliqueChain,
    kDimObliqueDatum,
    kDimPerpendicular,
    kDimObjectSide,
    kDimAngular,
    kDimRadial,
    kDimDiameter,
    kDimCentreMark,
    kDimArea,
    kDimPerimeter,
};

// The values of the fields of DimSettings, as the pop-ups count them.
enum DimLead : int16_t { kDimLeadNone = 1, kDimLeadLeft, kDimLeadRight, kDimLeadAutomatic };
enum DimSymbol : int16_t { kDimSymbolNone = 1, kDimSymbolLeading, kDimSymbolTrailing };
enum DimTextDisplay : int16_t {
    kDimTextHorizontal = 1,
    kDimTextHorizontalOrUpright,
    kDimTextAligned,
    kDimTextAbove,
    kDimTextBelow,
};
enum DimTolerance : int16_t { kDimToleranceNone = 1, kDimToleranceOne, kDimToleranceTwo, kDimToleranceLimit };
enum DimLengthUnit : int16_t { kDimInch = 1, kDimPixel, kDimCentimetre, kDimPica };
enum DimAngleUnit : int16_t { kDimDegrees = 1, kDimMinutes, kDimSeconds, kDimRadians };
constexpr int16_t kDimFractions = 6; // the precisions 1 to 5 have 0 to 4 decimals

struct DimSettings {
    int16_t arrowsInside = 1, centerText = 0, frameText = 0;
    int16_t leadingCharacter = kDimLeadNone;
    int16_t radiusSymbol = kDimSymbolNone;
    int16_t textDisplay = kDimTextHorizontal;
    int16_t reserved12 = 0;
    int16_t precision = 2;
    int16_t toleranceKind = kDimToleranceNone;
    int16_t unused18 = 0;
    Fixed tolerancePlus = kFixedOne / 2, toleranceMinus = -kFixedOne / 2;
    int16_t units = kDimInch;          // DimLengthUnit or DimAngleUnit
    uint8_t unitSymbol[20] = {1, '"'}; // length first; "cm." on a metric system
    int16_t unused50 = 0;
    Fixed unitDivisor = kFixedOne, unitLength = 72 * kFixedOne; // worked out anew whenever they are needed
    int16_t customUnits = 0; // 1: units, symbol and scale of its own instead of the document's
    int16_t unused62 = 0;
    Fixed scaleFrom = kFixedOne, scaleTo = kFixedOne;
};
static_assert(sizeof(DimSettings) == 72 && offsetof(DimSettings, unitSymbol) == 30);

// Two percentages, and eight lengths in `units`.
struct DimStandard {
    Fixed toleranceSpaceScale = 100 * kFixedOne, toleranceSizeScale = 100 * kFixedOne;
    Fixed witnessExtension = 0, witnessGap = 0;
    Fixed textGap = kFixedOne / 16, leadCharacterLength = kFixedOne / 8, outsideLineLength = kFixedOne / 4;
    Fixed centerGap = kFixedOne / 16, centerExtension = kFixedOne / 8, centerLength = kFixedOne / 4;
    Fixed reserved40 = 0, reserved44 = 0;
    int16_t units = kDimInch;
    char name[20] = {};
    int16_t unused70 = 0;
};
static_assert(sizeof(DimStandard) == 72 && offsetof(DimStandard, name) == 50);

struct DimTextStyle {
    int16_t font = 0, style = 0, size = 0; // the size in points
    uint8_t reserved[34] = {};             // kept as older documents had it
};

// A place within the object's frame: 0 is its top or left, kFractionOne its bottom or right.
struct DimPoint {
    Fraction v = 0, h = 0;
};

struct DimObjectRecord {
    int16_t subtype = 0, reserved = 0;
    // Linear: the two measured points, the place of the dimension line, nine more; points[12].v is the text's
    // side and points[12].h the tool's number.
    DimPoint points[18];
    DimTextStyle textStyle;
    DimSettings settings;
    DimStandard standard;
    uint8_t fontName[64] = {};             // length first
    ObjectRef linkedObject, linkedObject2; // what was measured, or 0; a dimension doesn't follow it
    FixedRect linkedBounds{};
};
static_assert(sizeof(DimObjectRecord) == 420 && offsetof(DimObjectRecord, settings) == 188 &&
              offsetof(DimObjectRecord, fontName) == 332);

enum DimGroup { kDimGroupLinear, kDimGroupRadial, kDimGroupAngular, kDimGroupObjectInfo, kDimGroupCount };

// The module's private data (GetToolPrivateData): what new dimensions get.
struct DimModuleRecord {
    int16_t currentSubtype = kDimHorizontal, reserved = 0;
    DocumentRef document; // the one in which a dimension is being placed, else 0
    DimSettings groupSettings[kDimGroupCount];
    DimStandard currentStandard;
    int32_t userStandardCount = 0;
};
static_assert(sizeof(DimModuleRecord) == 372);

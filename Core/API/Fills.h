// The records in which fills and line styles are kept, and the messages to modules that own a kind of fill.
//
// A fill or a line style is an attribute of a kind: 0 none, 1 the host's own (a ColorSpec, a PenRecord), else
// the code of the module that owns it and knows its record.
#pragma once

#include "Core/API/Colors.h"
#include "Platform/Windows/Types.h"

constexpr uint32_t kFillNone = 0;
constexpr uint32_t kFillColor = 1;
constexpr OwnerCode kFillGradient = FourCC("ObFl");
constexpr OwnerCode kFillHatch = FourCC("htch");
constexpr OwnerCode kFillTexture = FourCC("TXUR");
constexpr OwnerCode kFillTile = FourCC("vkfl");

// One stop of a gradient.
struct ZVGradientColor {
    int32_t position; // percent, ascending
    ColorSpec color;
    char name[32]; // the ink of a spot colour
};
static_assert(sizeof(ZVGradientColor) == 60);

// The record of a gradient fill. Its points are fractions of the object's bounds, vertical first.
struct GradientFillRecord {
    int32_t tag; // 223
    int32_t version;
    int32_t kind;
    uint32_t flags;
    ZVFixedPoint first, second;
    int32_t stopCount;
    int32_t markBlock[3];
    ZVFixedPoint firstPercent, secondPercent;
    uint8_t reserved64[16];
    uint8_t rampCache[768];
    ZVGradientColor stops[];
};
static_assert(sizeof(GradientFillRecord) == 848 && offsetof(GradientFillRecord, firstPercent) == 48);

// Lengths of strokes and gaps by turns, in points; at most 14.
struct DashRecord {
    Fixed scale; // 1.0
    int16_t count;
    int16_t reserved;
    Fixed lengths[14];
};
static_assert(sizeof(DashRecord) == 64);

// A hatch fill: with a background of 28 bytes (kind 1 and its colour) or none, then its layers.
struct HatchFillRecord {
    int32_t backgroundSize;
    int16_t layerCount;
    int16_t reserved;
};
struct HatchLayer {
    int32_t lineAttributes;
    Fixed angle; // degrees
    Fixed spacing;
    Fixed offset;
    DashRecord dash;
    ColorSpec color;
};
static_assert(sizeof(HatchFillRecord) == 8 && sizeof(HatchLayer) == 104);

// The host's own line style. A width of 1 is the thinnest line the device draws.
struct PenRecord {
    Fixed width, height;
    Fixed angle; // of the nib, radians
    int32_t reserved;
    Fixed miterLimit;
    int32_t cap;  // 0 butt, 1 round, 2 square
    int32_t join; // 0 miter, 1 round, 2 bevel
    int32_t reserved28;
};
static_assert(sizeof(PenRecord) == 32);

// An arrowhead or other line end: a recorded drawing, placed with its reference point on the line's end and
// turned along it.
struct LineEndRecord {
    int32_t size; // of the whole record
    Fixed offsetV, offsetH;
    Fixed length; // by which the line is cut short
    uint8_t flags[4];
    uint32_t placement; // 0x1 on every segment instead of the ends of the path
    uint8_t picture[];
};
static_assert(sizeof(LineEndRecord) == 24);

// Where a fill lies that has a place of its own on an object, as fractions or points, vertical first.
struct BoxGeometry {
    ZVFixedPoint offset;
    ZVFixedPoint objectExtent;
    ZVFixedPoint boxExtent;
    ZVFixedPoint secondOffset;
    ZVFixedPoint secondExtent;
};
static_assert(sizeof(BoxGeometry) == 40);

// A texture or tile fill, followed by the object that it repeats, as SerializeObject gives it.
struct TileFillRecord {
    int32_t reserved0[2];
    Fixed tileValues[2];
    Fixed scale; // percent
    int32_t objectSize;
    int32_t reserved24;
    int32_t version; // 1
    uint8_t tileKind;
    uint8_t reserved33[3];
};
static_assert(sizeof(TileFillRecord) == 36);

// Messages to the module that owns a kind of fill.

// Which window procedure, dialog and module make the fill's palette.
constexpr uint32_t kMsgFillGetPalette = 10;
struct FillPaletteParams {
    void* procedure; // a DLGPROC
    int16_t dialogId;
    HINSTANCE instance;
};

// Draw an object's interior with the fill in the current view. The result is the drawing's status.
constexpr uint32_t kMsgFillDraw = 214;
struct FillDrawParams {
    AttributeRef fill;
    FixedRect area;
    int32_t quality;
    BoxGeometry geometry; // from the object's bounds to the area; zeros when the fill covers the object
    ObjectRef object;
};

// The fill's record (params, its size in auxData) comes from a document of the other byte order.
constexpr uint32_t kMsgFillSwap = 225;

// A picture of a texture for programs that can't repeat objects.
constexpr uint32_t kMsgFillGetPicture = 230;
struct FillPictureParams {
    void* record;
    AnyBlock picture; // out; the caller frees it
};

// 100 when the record in params covers what lies below it, else 0.
constexpr uint32_t kMsgFillGetOpacity = 242;

// The owner frees the block that it finds in `colors` and leaves a new one to the host.
constexpr uint32_t kMsgFillListSpotColors = 247;
struct FillSpotColorsParams {
    AttributeRef fill;
    Block<ColorSpec> colors;
    int16_t colorCount; // all colours seen
    int16_t spotCount;
    uint8_t unused;
};

// Stored data to the owner's present record, and back to the layout of older documents. The host owns the
// block that comes back.
constexpr uint32_t kMsgFillConvertIn = 257;
constexpr uint32_t kMsgFillConvertOut = 258;
struct FillConvertParams {
    int32_t version; // converting out: 960730
    int32_t request; // 1
    AnyBlock source;
    AnyBlock result;
};

// Calls the procedure for each colour of the record; a result other than 0 ends the walk.
constexpr uint32_t kMsgFillEnumColors = 260;
struct FillEnumColorsParams {
    const void* record;
    int16_t (*procedure)(void* data, ColorSpec* color, const char* inkName);
    void* data;
};

constexpr uint32_t kMsgFillHasTransparency = 261;
struct FillTransparencyParams {
    const void* record;
    bool isTransparent;
};

// The size of a line style that a module owns: how far it reaches beyond the line.
constexpr uint32_t kMsgGetLineStyleSize = 0x2d000001;
struct LineStyleSizeParams {
    AnyBlock data;
    Fixed width, height;
};

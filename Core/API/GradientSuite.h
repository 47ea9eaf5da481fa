// The suite of the Gradient module: making, copying, editing and drawing gradient fills.
//
// A gradient fill is an attribute of the kind kFillGradient with a GradientFillRecord (Fills.h). An importer
// makes one with MakeGradientFillFromStops; who cuts an object up gives each piece its part of the fill with
// CopyGradientFill. The suite is missing when the module isn't loaded.
#pragma once

#include "Core/API/Fills.h"
#include "Core/API/PixelMap.h"

struct ViewSettings;

constexpr OwnerCode kToolCodeGradient = kFillGradient;

// GradientFillRecord.tag and .version.
constexpr int32_t kGradientTag = 223;
constexpr int32_t kGradientVersion = 0x600;

// A record has 1 to this many stops.
constexpr int32_t kMostGradientStops = 256;

constexpr int32_t GradientRecordSize(int32_t stopCount) {
    return int32_t(sizeof(GradientFillRecord) + sizeof(ZVGradientColor) * size_t(stopCount));
}

// GradientFillRecord.kind.
enum GradientKind : int32_t {
    kGradientNone = 0,        // drawn as a crossed box
    kGradientRadial = 1,      // a sweep round the first point, from the direction of the second
    kGradientDirectional = 2, // along the line from the first point to the second
    kGradientShape = 3,       // from the object's outline inwards, to the box of the two points
    kGradientRectangular = 4, // rectangles from the bounds to that box
    kGradientElliptical = 5,  // ellipses likewise
    kGradientSpiral = 6,      // can be stored and edited, but is drawn as kGradientNone
};

// GradientFillRecord.flags.
constexpr uint32_t kGradientHueBlend = 0x1;        // stops are blended round the colour circle
constexpr uint32_t kGradientTransparency = 0x2;    // grey: a transparency mask
constexpr uint32_t kGradientFullSweep = 0x4;       // radial: once round instead of out and back
constexpr uint32_t kGradientReverseSweep = 0x8;    // the full sweep runs the other way
constexpr uint32_t kGradientBands = 0x10;          // drawn as vector bands also on the screen
constexpr uint32_t kGradientRelativePoints = 0x20; // else a directional one spans the bounds, from the centre
constexpr uint32_t kGradientHueBackward = 0x100;
constexpr uint32_t kGradientOpacityStops = 0x200;        // the stops were made from opacities
constexpr uint32_t kGradientRampCached = 0x1000;         // rampCache is valid: who changes a record clears it
constexpr uint32_t kGradientTransparentAsWhite = 0x2000; // transparent stops enter the ramp as white

// The intermediate stops that a description can hold; those of a fill beyond them are left out.
constexpr int32_t kMostDescribedStops = 30;

// A gradient in the form in which it is edited. It never reaches a document.
struct GradientDescription {
    int32_t kind;
    int32_t reserved4;
    Fixed startOpacity, endOpacity;           // percent; both -1 while there is no transparency yet
    ZVFixedPoint firstPercent, secondPercent; // of the object's bounds
    int32_t reserved32;
    HRGN hitRegion;        // the editor's
    int32_t opacities[32]; // of the intermediate stops, percent in 16.16
    ColorSpec firstColor, lastColor;
    ColorSpec colors[kMostDescribedStops];
    ZVFixedPoint stopPoints[32]; // where the editor drew the stops
    float positions[32];         // 0 to 1; from the inside out for the rectangular and elliptical kinds
    int32_t stopCount;           // without the first and the last
    uint8_t dragging;
    uint8_t isColor; // set by the caller: 1 the colours count, 0 the opacities
    ColorSpec startColor;
    int32_t reserved1352;
    uint32_t flags;
    ZVFixedPoint first, second;           // the fill's own fractions
    ZVFixedPoint firstPoint, secondPoint; // the editor's, in the object's coordinates
    int32_t reserved1392;
};
static_assert(sizeof(GradientDescription) == 1396 && offsetof(GradientDescription, stopCount) == 1320);

struct GradientSuite {
    static constexpr char kName[] = "KTR ZV Gradient Suite";
    static constexpr int32_t kVersion = 1;

    // Describe a fill; the description's isColor stays as the caller set it. -1 for a null argument.
    Status (*InitGradientRecord)(const GradientFillRecord* source, GradientDescription* description);
    Status (*InitGradientRecordAlt)(const GradientFillRecord* source, GradientDescription* description);

    // A new record, which the caller frees; the size may be null. -1 for a kind outside 1 to 6.
    Status (*MakeGradientFill)(GradientDescription* description, Block<GradientFillRecord>* record,
                               int32_t* size);

    // Describes the transparency of an object (0: the only selected one) when `ofMask` is set; the kind is 0
    // when it has none. -1 when there is no such object.
    Status (*GetDefaultGradientRecord)(ObjectRef object, GradientDescription* description, bool ofMask);

    // Chooses the transparency tool of a kind and edits the object with it. -1 when the kind has no tool.
    Status (*SelectGradientTool)(ObjectRef object, const int32_t* kind);

    // Ends the editing on the document; the edited object is selected unless the selection is kept.
    bool (*EndGradientEdit)(int32_t keepsSelection);

    // Gives an object (0: the only selected one) the fill or the transparency, as an undoable change.
    Status (*ApplyGradient)(ObjectRef object, GradientDescription* description);

    // A fill's place on an object with the old bounds, as the same place on an object with the new ones.
    Fixed (*MapGradientGeometry)(const FixedRect* oldBounds, const BoxGeometry* geometry,
                                 const FixedRect* newBounds, BoxGeometry* result);

    // Draws the fill of a mask, a rectangle, as opacities into the `area` of a grey pixel map. `bounds` is
    // what the fill covers, before the matrix. Without a matrix the view's holds; with settings, their scale
    // and origin. False when nothing was drawn.
    bool (*DrawGradientFill)(ObjectRef mask, const PSPixelMap* pixels, const PixelRect* area, int32_t value,
                             const FixedRect* bounds, const Matrix* matrix, const ViewSettings* settings);

    // The transparency tool of a kind, 0 when it has none.
    OwnerCode (*GetGradientToolCode)(uint32_t kind);

    // Builds rampCache anew. -1 for data that is no GradientFillRecord.
    Status (*RefreshGradientCache)(GradientFillRecord* record);

    // The object whose gradient is being edited, -1 for none.
    ObjectRef (*GetCurrentGradientObject)();

    // Directional fills, named for the way their bands lie: from left to right, and from top to bottom.
    AttributeRef (*MakeVerticalGradientFill)(const ZVGradientColor* stops, int32_t count, bool isReversed,
                                             uint32_t flags);
    AttributeRef (*MakeHorizontalGradientFill)(const ZVGradientColor* stops, int32_t count, bool isReversed,
                                               uint32_t flags);

    // A fill of 2 to 256 stops, the first put at 0 and the last at 100; the caller releases it. `points` is
    // null or the two points as fractions of the bounds. A kind outside 1 to 5 becomes 0. 0 on failure.
    AttributeRef (*MakeGradientFillFromStops)(const ZVGradientColor* stops, int32_t count, uint32_t kind,
                                              const ZVFixedPoint points[2], uint32_t flags);

    // Takes the opacities, the points in percent and kGradientRelativePoints out of a record.
    bool (*ClearGradientMark)(GradientFillRecord* record);

    // Gives a new object, which lies in the document, the gradient as it lies on the source: it covers the
    // same part of the page. The selection is empty afterwards.
    void (*CopyGradientFill)(AttributeRef fill, ObjectRef source, ObjectRef newObject);
};

// How a view draws: its drawing state and the two tables of procedures through which everything goes.
//
// The host draws a page like this: BeginLayer; for each object BeginObject, which sets the drawing state for
// it; the object's shape through the procedure that names it (DrawViewRect, DrawViewOval ...); EndObject;
// EndLayer. The host's own shape procedures hand every shape down to DrawViewPolygons and DrawViewCurves,
// images to DrawViewImage and text to DrawTextRun, which hands it down to DrawTextAtPen. A module that wants
// the drawing instead of the pixels (an exporter, a text wrap) replaces entries for a while, calls the former
// ones where it likes, and puts them back.
//
// Points are document points, before matrix, axes, scale and origin of the drawing state. Procedures that
// draw answer 0 unless something else stands at them.
#pragma once

#include "Core/API/Colors.h"
#include "Core/API/Fills.h"
#include "Core/API/ObjectGeometry.h"
#include "Core/API/PixelMap.h"
#include "Core/API/Types.h"
#include "Platform/Windows/Types.h"

struct TextLineLayout;
struct TextRunLayout;
struct TextStyle;

// What a shape is drawn with: bits.
constexpr int32_t kDrawFrame = 0x1;
constexpr int32_t kDrawFill = 0x2;
constexpr int32_t kDrawFrameAndFill = 0x3;
constexpr int32_t kDrawFillWithPen =
    0x8;                            // filled in the pen's colour: an outline that the host worked out itself
constexpr int32_t kDrawClip = 0x80; // nothing is drawn; what follows is clipped to the shape

// Transfer modes of the view.
constexpr int16_t kDrawNormal = 8;
constexpr int16_t kDrawFeedback = 9;
constexpr int16_t kDrawInverted = 10; // drawn twice, the screen is as it was

// The colour of the pen or of the fill: what the object's attribute holds.
struct ViewInk {
    int16_t visible;
    uint32_t kind; // 1 a plain colour, else the owner of the attribute
    ColorSpec color;
    char name[32]; // of a spot ink
    AttributeRef attribute;
};

// The drawing state of a view. Modules read it while the host draws, and change it for a drawing of their
// own.
struct ViewSettings {
    HDC context; // null when nothing is drawn to pixels

    // From document points to pixels: scale, then the origin, which is the document point at the top left.
    Fixed scaleH, scaleV;
    ZVFixedPoint origin;

    // The object's matrix applies first, then the axes of the document.
    uint8_t hasMatrix;
    Matrix matrix;
    uint8_t hasAxes;
    Matrix axes;

    ViewInk pen;
    Fixed penWidth, penHeight; // 1 or less is the thinnest line the device draws
    uint32_t lineStyle;        // 0 no line, 1 the plain one, else the owner of the line style
    int32_t lineCap;           // as in PenRecord
    int32_t lineJoin;
    Fixed miterAngle; // radians
    uint8_t hasDash;
    DashRecord dash;
    uint8_t hasArrows;
    Block<LineEndRecord> startArrow, endArrow;
    Fixed pathOffset; // not 0: lines run beside their points, see OffsetPolyline

    ViewInk fill;
    int32_t nonZeroWinding; // else what lies within an even number of outlines stays empty

    // Text at the pen. The font is selected in the context too.
    ZVFixedPoint textPen;
    int16_t font;
    uint8_t textFace; // kTextBold ...
    Fixed textSize;
    Fixed textScaleH, textScaleV; // 0 is 1.0
    int16_t textAlignment;        // -1 right, 1 centre, else left
    int32_t textAngle;            // tenths of a degree, counter-clockwise; with a matrix, what it makes of it
    int16_t textFlags;            // 2 double-byte, 4 vertical
    Fixed verticalTextAscent, verticalTextShift, verticalTextCenter;
    uint8_t textNeedsShapes; // set for text that fonts alone can't show

    int16_t transferMode;
    uint32_t outputFlags; // 0x1 separations, 0x8 overprint, 0x80 spot inks print as process inks
    int32_t
        drawMode; // 0 in a window; -999 a preview in a palette; 1, 3 and 4 printing; 7 and 8 without fills
    int32_t drawSubMode;

    // The separation that is printed.
    ColorSpec plateColor;
    char plateName[32];

    // For fills that cover more than one object: where their area lies, and the device rectangle.
    uint8_t fillsArea;
    FixedRect fillArea;
    uint8_t hasDeviceArea;
    PixelRect deviceArea;
    uint8_t hasFillGeometry, hasSecondGeometry;
    BoxGeometry fillGeometry, secondGeometry;

    FixedRect* updateArea; // null, or the part of the page outside which nothing need be drawn
};

// The shapes, images and texts of a view.
struct ViewDrawProcs {
    // Back to a thin black line, a white fill, no matrix and the normal transfer mode; and the pen alone.
    void (*ResetViewDrawing)();
    void (*ResetViewPen)();

    // The whole drawing state.
    void (*SaveViewDrawing)(ViewSettings* state);
    void (*RestoreViewDrawing)(const ViewSettings* state);

    int32_t (*SetViewMode)(int16_t mode); // kDrawNormal ...
    void (*SetViewScale)(Fixed horizontal, Fixed vertical);
    void (*GetViewScale)(Fixed* horizontal, Fixed* vertical);
    void (*SetViewOrigin)(ZVFixedPoint origin);
    void (*GetViewOrigin)(ZVFixedPoint* origin);

    // The colour of frames and of fills, as the data of an attribute: kind 1 with a ColorSpec, or the record
    // of the module that owns the kind. The ink's name may be null.
    int32_t (*SetViewPen)(uint32_t kind, const void* data, int32_t size, const char* inkName);
    int32_t (*SetViewFill)(uint32_t kind, const void* data, int32_t size, const char* inkName);

    // The same from an attribute; 0 is none.
    void (*SetDrawPen)(AttributeRef pen);
    void (*SetDrawFill)(AttributeRef fill);
    void (*SetDrawLineStyle)(AttributeRef lineStyle);

    // Called before a shape is framed or filled, with settings->pen or settings->fill. 0 when the ink draws
    // nothing.
    int32_t (*PrepareViewPen)(const ViewInk* ink);
    int32_t (*PrepareViewFill)(const ViewInk* ink);

    // 0 or 1 is the thinnest line.
    void (*SetViewPenSize)(Fixed width, Fixed height);

    // Whether lines and arcs carry the line style's arrowheads, and its dashes.
    void (*SetViewArrows)(int16_t on);
    void (*SetViewDashes)(int16_t on);

    // The shapes of objects. `kind` is kDraw...
    int32_t (*DrawViewLine)(ZVFixedPoint from, ZVFixedPoint to);
    int32_t (*DrawViewRect)(int32_t kind, const FixedRect* rect);
    int32_t (*DrawViewRoundRect)(int32_t kind, const FixedRect* rect, Fixed cornerWidth, Fixed cornerHeight);
    int32_t (*DrawViewOval)(int32_t kind, const FixedRect* rect);

    // Part of an oval. Angles are radians, counter-clockwise from the right.
    int32_t (*DrawViewArc)(int32_t kind, const FixedRect* oval, Fixed start, Fixed extent);

    // Straight from point to point; a frame isn't closed.
    int32_t (*DrawViewPolygon)(int32_t kind, const ZVFixedPoint* points, int16_t count);
    int32_t (*DrawViewPolyPolygon)(int32_t kind, const ZVFixedPoint* points, const int32_t* counts,
                                   int16_t parts);

    // Bezier segments of four points each.
    int32_t (*DrawViewBezier)(int32_t kind, const ZVFixedPoint* points, int16_t count);

    // The paths of polygon and Bezier objects, of composites and of letters drawn as shapes. The parts lie
    // one after the other, and together are one shape with holes.
    int32_t (*DrawPolygonPath)(int32_t kind, const PathPoint* points, const int32_t* counts, int16_t parts);
    int32_t (*DrawBezierPath)(int32_t kind, const PathPoint* points, const int32_t* counts, int16_t parts);

    // Where all shapes end: as polygons or as Bezier segments of four points each.
    int32_t (*DrawViewPolygons)(int32_t kind, const PathPoint* points, const int32_t* counts, int16_t parts);
    int32_t (*DrawViewCurves)(int32_t kind, const PathPoint* points, const int32_t* counts, int16_t parts);

    // Asked before a path is framed: 0 lets DrawViewPolygons and DrawViewCurves frame it, else the host works
    // out the outline of the line itself and fills that with kDrawFillWithPen.
    int32_t (*NeedsStrokeShape)(int32_t closed);

    // Asked before the shapes that belong to a line but aren't its path (arrowheads, parallel lines): not 0
    // leaves them out.
    int32_t (*SkipsLineParts)();

    // A clip: Begin, shapes with kDrawClip, Set, what is to be clipped, End.
    int32_t (*BeginViewClip)();
    int32_t (*SetViewClip)();
    int32_t (*EndViewClip)();

    // A selection handle, inverted; drawn again it is gone. The second kind marks the active one.
    void (*DrawHandle)(ZVFixedPoint point);
    void (*DrawActiveHandle)(ZVFixedPoint point);

    // An image whose pixels are those of the device. The colour table has 256 reds, 256 greens and 256 blues;
    // the mask's bytes are coverage. All images end here; 0 when it was drawn.
    int32_t (*DrawViewImage)(const PSPixelMap* image, const PixelRect* bounds, int32_t top, int32_t left,
                             const uint8_t* colorTable, const PSPixelMap* mask, int16_t mode);

    // An image scaled into a rectangle of the document.
    int32_t (*DrawViewImageInRect)(const PSPixelMap* image, const FixedRect* rect, const uint8_t* colorTable,
                                   const PSPixelMap* mask);

    // Pixels at a place of the context, without the drawing state.
    Status (*DisplayPixels)(const PSPixelMap* image, const PixelRect* part, int32_t row, int32_t column,
                            void* context);

    // Around the runs of a text object, and before each run of another style.
    int32_t (*BeginText)();
    int32_t (*EndText)();
    int32_t (*SetTextRunStyle)(const TextRunLayout* run, const TextStyle* style);

    // One run of a line. Line ends, tabs and other control characters are runs of their own. `asText` is 0
    // while the text is drawn only for its shapes.
    int32_t (*DrawTextRun)(int16_t length, const char* text, const TextRunLayout* run,
                           const TextLineLayout* line, int32_t asText);

    // Called before DrawTextAtPen; the spacing lies in the host globals.
    int32_t (*SetTextSpacing)(const char* text, int16_t length, uint8_t flags, const TextRunLayout* run);

    // Asked before text is drawn: 0 draws it as text, else as the shapes of its letters.
    int32_t (*NeedsTextShapes)(const char* text, int32_t length);

    // Text with its base line at settings->textPen, moved there by (h, v) first. The pen goes on by
    // `advance`.
    int32_t (*DrawTextAtPen)(HDC context, int16_t h, int16_t v, const char* text, int32_t length,
                             Fixed advance, int32_t kind, int32_t runWidth);

    // 0 a window, 2 a preview and its PostScript, 3 while an exporter takes the drawing over; and the
    // language of the printer, 5 for PostScript.
    void (*SetViewOutputKind)(int32_t kind);
    int32_t (*ViewOutputKind)();
    int32_t (*ViewPrinterLanguage)();
};

// Kept between BeginObject and EndObject; the caller supplies it.
struct ObjectDrawState {
    ViewSettings settings;
    ObjectRef object;
    Block<LineEndRecord> lineEnds[2]; // of the object that is drawn
};

// What the host calls around layers and objects.
struct ObjectDrawProcs {
    // Makes the view ready for drawing and ends that; calls nest. The context may be drawn into directly, in
    // pixels.
    HDC (*BeginViewDrawing)();
    void (*EndViewDrawing)();

    int32_t (*BeginLayerDrawing)(PageRef page, LayerRef layer);
    int32_t (*EndLayerDrawing)(PageRef page, LayerRef layer);

    // Sets the drawing state for the object and answers what of it is to be drawn (kDraw...), 0 for nothing:
    // the host then goes on to the next one.
    int32_t (*BeginObjectDrawing)(ObjectRef object, ObjectDrawState* state);
    int32_t (*EndObjectDrawing)(int32_t kind, ObjectRef object, ObjectDrawState* state);
};

// Document windows: what they show, their coordinates, redrawing, and drawing through them elsewhere.
//
// currentView is the view of the document that is worked on; it draws through the tables of Drawing.h.
#pragma once

#include "Core/API/Blocks.h"
#include "Core/API/Fills.h"
#include "Core/API/ObjectGeometry.h"
#include "Core/API/PixelMap.h"
#include "Core/API/TextRecords.h"
#include "Platform/Windows/Types.h"

struct ObjectDrawProcs; // these three are in Drawing.h
struct ViewDrawProcs;
struct ViewSettings;

struct ViewRecord {
    DocumentRef document;
    HWND window;

    ViewSettings* settings;
    ViewDrawProcs* drawProcs;
    ObjectDrawProcs* objectProcs;

    // The text that is being edited; a scratch text is put here while a module works on it.
    Block<TextRecord> text;
    ObjectRef editedObject; // -1 when no text is edited

    int16_t drawsIntoWindow;
    int16_t drawsForMask; // 1 while an object is drawn for its shape alone
    int16_t plainDrawing; // text feedback and placeholders instead of finished drawing
    int16_t outlineView;
    int32_t resolution; // dots per inch; 0 is 72
    int16_t changeCount;
    int16_t spellingState;
    uint8_t showsMarks; // the handles of the selection are on the screen
    uint8_t needsRedraw;
    ArrayRef fontList; // DocumentFont
};

using MaskPortRef = Reference<struct MaskPortKind>;

// The pixels of a mask port: rows from the top, the leftmost pixel in the highest bit, 1 where something was
// drawn.
struct MaskBitMap {
    uint8_t* base;
    int16_t rowBytes;
    ShortRect bounds;
};

// What of a document is made into an image.
constexpr int16_t kRenderSelection = 1;
constexpr int16_t kRenderLayers = 3; // those listed
constexpr int16_t kRenderPage = 4;
struct RenderRequest {
    int16_t scope;
    Block<int32_t> layers; // a count, then the layers
    int32_t renderFlag;
    int16_t acceptedModes; // bit n: an image of mode n is taken as it is when it is all there is
    int16_t targetMode;
};
struct RenderOptions {
    int32_t smoothEdges, smoothText, smoothImages, unused;
};

// Standard colours for FillRectangle and FrameRectangle.
constexpr int32_t kColorGiven = 0;
constexpr int32_t kColorFrame = 1;
constexpr int32_t kColorGround = 2;
constexpr int32_t kColorDark = 3;
constexpr int32_t kColorShadow = 4;
constexpr int32_t kColorGrid = 20;
constexpr int32_t kColorSelected = 41;

struct ViewProcs {
    // Points of the document, of the view and of the main window's client area.
    ShortPoint (*DocumentToViewPoint)(ZVFixedPoint point);
    ZVFixedPoint (*ViewToDocumentPoint)(ShortPoint point);
    int32_t (*DocumentToWindowX)(Fixed h);
    int32_t (*DocumentToWindowY)(Fixed v);
    void (*DocumentToPixelRect)(const FixedRect* rect, ShortRect* pixels);
    void (*PixelToDocumentRect)(const ShortRect* pixels, FixedRect* rect);

    // Lengths at the present zoom.
    int32_t (*DocumentUnitsToPixels)(Fixed width);
    int32_t (*DocumentHeightToPixels)(Fixed height);
    Fixed (*PixelsToDocumentWidth)(int32_t pixels);
    Fixed (*PixelsToDocumentHeight)(int32_t pixels);
    Fixed (*ViewZoom)();

    // Whether two points of the view are as close as the two ends of a click.
    uint8_t (*ViewPointsNear)(ShortPoint first, ShortPoint second);
    void (*HandleRectAtViewPoint)(ShortPoint point, ShortRect* rect);

    // The part of the document that the view shows, in its pixels, and scrolling to a point.
    void (*GetViewRect)(ShortRect* rect);
    void (*ScrollToPoint)(ShortPoint point, int32_t redraws);

    // The drawing axes of the document; `active` is 0 when they are the plain ones. The matrix may be null.
    void (*GetDrawingAxesMatrix)(uint8_t* active, Matrix* matrix);

    // The window of the current document, the document window in front, the program's main window, and the
    // one that owns dialogs.
    HWND (*GetDocumentWindow)();
    HWND (*GetFrontWindow)();
    HWND (*GetMainWindow)();
    HWND (*GetActiveHostWindow)();
    void (*ShowDocumentRulers)(int32_t shown);

    // Redraws what is invalid, at once: the windows of the current document, and of all.
    void (*RefreshDocumentWindow)();
    void (*RefreshDocumentViews)(int32_t withMarks);
    void (*RefreshAfterEdit)(); // after an undoable change is closed
    void (*RedrawObjectNow)(ObjectRef object);
    void (*ToggleSelectionHighlight)();
    void (*InvalidateViewRect)(const ShortRect* pixels);

    // Tracking feedback: measures beside the pointer.
    uint8_t (*IsDrawingSuppressed)();
    void (*ShowDragFeedback)(const ZVFixedPoint* from, const ZVFixedPoint* to);
    void (*SetOverlayDrawing)(int16_t kind); // 1 bars, 3 labels and masks

    // Draws the object's shapes in the present state of the view, as BeginObjectDrawing left it; `kind` is
    // kDraw...
    void (*DrawObjectWithFlags)(int32_t kind, ObjectRef object);
    void (*DrawSelection)(int32_t unused);

    // Scaled into a rectangle of the current port, in its pixels.
    Status (*DrawObjectIntoPort)(const ShortRect* rect, ObjectRef object, int32_t kind);
    Status (*DrawImageInRect)(ImageRef image, const FixedRect* rect);

    // Makes a device context the target of the current view's drawing, in its pixels, until PopDrawingPort.
    void (*PushDrawingPort)(HDC context, int32_t keepsScale, int32_t resets);
    void (*PopDrawingPort)(int32_t unused);

    // The tables of the current view, to put procedures of one's own in; and the host's own back into all
    // entries.
    ViewDrawProcs* (*GetDrawingProcs)();
    void (*RestoreDrawingProcs)();
    ObjectDrawProcs* (*GetViewProcs)();
    void (*RestoreViewProcs)();

    // Both at once. One take-over at a time: null when there is one already. The end gives the host's own
    // back.
    ViewDrawProcs* (*BeginCustomDrawing)();
    void (*EndCustomDrawing)();

    // Drawing that whoever has taken the view over isn't to see: the host's own procedures are in place
    // meanwhile. Not 0: nothing can be drawn. The end follows in every case.
    Status (*BeginOffscreenDrawing)();
    void (*EndOffscreenDrawing)(int32_t unused);

    // Letters reach the procedures as shapes (1), with finer curves the higher the level.
    void (*PortSetCaptureMode)(int32_t on);
    void (*PortSetCaptureLevel)(int32_t level);

    void (*ConvertDoublePoints)(const PathPoint* points, int32_t count, ZVFixedPoint* result);

    // The pen of text and plain lines in the drawing state.
    void (*MovePenTo)(int16_t h, int16_t v);
    void (*MovePenToFixed)(Fixed h, Fixed v);
    void (*GetPenPosition)(ZVFixedPoint* point);

    // What the drawing is for: 0 the screen, 1 printing, 2 and 4 devices that take pictures, 3 and 5 only the
    // list of inks or fonts.
    int32_t (*GetOutputMode)();
    uint8_t (*WantsFullRamp)();     // gradients get all their steps
    uint8_t (*IsDrawInterrupted)(); // the user stopped it
    uint8_t (*IsFrameSuppressed)();

    // A printer's PostScript.
    uint8_t (*GetOutputMatrix)(Matrix* matrix);
    void (*SetOutputMatrix)(const Matrix* matrix);
    void (*WriteOutputBytes)(const void* bytes, int32_t count);
    void (*WriteOutputText)(const char* text);
    void (*WriteOutputNumber)(double number, int32_t decimals);
    void (*EndOutputObject)();

    // One-bit pictures of what is drawn between BeginMaskDrawing and EndMaskDrawing. 0 without memory; the
    // bitmap exists after OpenMaskPort, which answers 0 when it can't be had.
    MaskPortRef (*NewMaskPort)();
    int16_t (*OpenMaskPort)(MaskPortRef port, const ShortRect* area);
    void (*DisposeMaskPort)(MaskPortRef port);
    void (*BeginMaskDrawing)(MaskPortRef port);
    void (*EndMaskDrawing)(MaskPortRef port);
    void (*GetMaskBitMap)(MaskPortRef port, MaskBitMap* bitmap);
    int16_t (*GetMaskContent)(MaskPortRef port, ShortRect* bounds); // 0 when nothing is set
    void (*InvertMask)(MaskPortRef port);
    void (*TransposeMaskMap)(MaskPortRef source, MaskPortRef destination); // rows become columns

    // Images of documents, which belong to the caller; the resolution is the one that the export asks for.
    // The bracket stands around several; its token may be 0.
    int32_t (*BeginRenderBatch)();
    void (*EndRenderBatch)(int32_t token);
    Status (*RenderToImageDoc)(const RenderRequest* request, ImageRef* image, int32_t flag,
                               const RenderOptions* options, int32_t* resolution);

    // A page into pixels of the caller's, three planes filled white and a mask filled 0; the mask may be
    // null.
    Status (*RenderPageImage)(PageRef page, const PSPixelMap* image, const PSPixelMap* mask,
                              int32_t antialias, Fixed scale);

    // Plain drawing into a device context. A colour of kColorGiven is the one that is passed.
    void (*FillRectangle)(HDC context, const ShortRect* rect, const RGBColor* color, int32_t standardColor);
    void (*FrameRectangle)(HDC context, const ShortRect* rect, const RGBColor* color, int32_t standardColor);
    void (*DrawFrameRect)(HDC context, const ShortRect* rect); // sunken
    void (*DrawLineStyleSample)(HDC context, const FixedRect* rect, AttributeRef lineStyle);
    void (*XorImageMapToDC)(const PSPixelMap* image, const PixelRect* part, HDC context,
                            const ShortRect* place);
};

struct ViewGlobals {
    ViewRecord* currentView;
    ViewDrawProcs* standardDrawProcs; // the host's own procedures, whatever the views' tables hold
    HWND mainWindow;
    int16_t draftDrawing, quickDrawing; // placeholders instead of contents
    int16_t drawFromCenter;
    int32_t fixedPenFlag; // not 0: the pen's size stays what it is
};

// An image buffer through which pages are drawn, to pixels or into procedures that a module has put in the
// view.
using RendererRef = Reference<struct RendererKind>;

// "KTR ZV View Draw Suite".
struct ViewDrawSuite {
    // Kind 0 for pages, 3 for pixels off the screen, 4 without transparency. Resolution in dots per inch.
    Status (*CreateRenderer)(RendererRef* renderer, int32_t kind, int32_t resolution);
    void (*DisposeRenderer)(RendererRef renderer);

    // Draws the page, or an area of it, now, into the current view. The second hands text on apart from the
    // images of what lies below it. Options are 0.
    Status (*DrawPageArea)(RendererRef renderer, PageRef page, const FixedRect* area, int32_t options,
                           int32_t unused);
    Status (*DrawPageAreaWithText)(RendererRef renderer, PageRef page, const FixedRect* area, int32_t options,
                                   int32_t unused);

    // Asked for each object: 1 makes an image of it, which reaches DrawViewImage; 0 leaves it to the
    // procedures.
    void (*SetObjectFilter)(RendererRef renderer, int32_t (*filter)(ObjectRef object, void* data),
                            void* data);

    void (*SetRendererMode)(RendererRef renderer, int32_t mode);       // 0
    void (*SetRendererOffset)(RendererRef renderer, int32_t offset);   // 0
    void (*SetRendererQuality)(RendererRef renderer, int32_t quality); // 3
    void (*SetRendererBackground)(RendererRef renderer, const ColorSpec* color);
    void (*SetRendererAntialiasing)(RendererRef renderer, int32_t edges, int32_t text,
                                    int32_t level); // 4 the finest
    void (*SetRendererClipping)(RendererRef renderer, int32_t clips, int32_t margin);
};

// To the modules that lay things around the drawing view.
constexpr uint32_t kMsgGetDocumentInsets = 0xb000002; // 1 when they are set
struct DocumentInsetsParams {
    int16_t* left;
    int16_t* top;
};
constexpr uint32_t kMsgDocumentViewResized = 0xb00000b;
struct ViewSizeParams {
    int32_t width, height; // pixels
};

constexpr uint32_t kNotifyDocumentRulersShown = 0x2c000036; // a byte, 1 shown
constexpr uint32_t kNotifyRulerRefresh = 0x2c000037;

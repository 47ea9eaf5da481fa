// Paint mode: the raster document that is being edited, its selection, and what paint tools do with it.
//
// A change of the selection or the pixels runs BeginPaintChange, NewPaintUndoStep, the work, an operation
// that takes the step (CommitSelectionMask ...) and CommitPaintChange; after a failure DisposePaintUndoStep
// and CancelPaintChange.
#pragma once

#include "Core/API/FilterRecord.h"
#include "Core/API/ImageDocs.h"
#include "Core/API/Tools.h"

enum SelectionKind : int32_t {
    kSelectionNone = 1, // the whole image may be painted
    kSelectionMask = 2,
    kSelectionFloating = 3, // the selected pixels are lifted off and painted by themselves
};

// Work copies are channels that may take the painted pixels, tile by tile, until the change is kept.
struct ImageInfoChannel {
    uint8_t targeted; // is edited
    uint8_t visible;
    uint8_t paintValue; // what the foreground and background colours are in this channel
    uint8_t backgroundValue;
    ChannelRef workCopy;
    ChannelRef floatChannel; // the floating selection's pixels
    ChannelRef floatWorkCopy;
    ChannelRef floatSecondCopy; // of one-bit images
};
static_assert(sizeof(ImageInfoChannel) == 20); // moved by whole entries

// What the host knows about a raster document. Tools and commands read it and change some of it themselves;
// it stays where it is during a module's call.
struct ImageDocInfo {
    ImageRef image;
    ImageMode mode;
    int32_t height, width;
    ShortRect imageRect;
    SelectionKind selectionKind;
    int16_t colorChannelCount; // also the index of the transparency channel
    ImageInfoChannel channels[kMostImageChannels];

    ChannelRef selectionChannel; // 255 selected, 0 not
    ShortRect selectionBounds;
    bool selectionIsRect;   // all of selectionBounds, so that the channel needn't be asked
    bool selectsFaint;      // Grow and Similar start from any selected pixel, not just from those above 128
    bool selectionLocked;   // no command may change the selection now
    bool edgesShown;        // the marching edges
    bool edgesPending;      // they are to be drawn anew
    ChannelRef fillChannel; // where a fill collects what it covers; without data between fills

    int32_t floatHeight, floatWidth;
    ShortPoint floatPosition;
    uint8_t floatTransparency;
    int16_t floatTransparencyIndex;

    const uint8_t* dissolvePattern; // 128 x 128 thresholds, tiled over the image

    // Image pixels to pixels of the view and back, for row vectors (x, y, 1).
    double documentToView[9];
    double viewToDocument[9];
    bool fatBits;             // shown much enlarged, with a grid
    bool transparencyPreview; // what is transparent shows a chequered ground instead of the page
    bool imageFromSelection;
    bool isMask; // the document is the transparency mask of an object
};

// A step's handler gets its data block with one of these.
enum PaintUndoMessage : uint32_t {
    kPaintUndo = 0x1000000,
    kPaintRedo = 0x1000001,
    kPaintDiscardUndo = 0x1000002, // the step goes while it could be undone
    kPaintDiscardRedo = 0x1000003, // and while it could be redone
};
using PaintUndoHandler = bool (*)(AnyBlock step, PaintUndoMessage message);
using PaintChangeRef = Reference<struct PaintChangeKind>;

// What a fill or a stroke leaves to the host's own undo handler for pixels, `undoPixels`.
struct PixelUndoStep {
    DocumentRef document;
    ShortRect changed;
    int16_t channelCount;
    bool floating;
    ChannelRef live[kMostImageChannels]; // as the document uses them after the change
    ChannelRef old[kMostImageChannels];  // with the pixels from before it
    int16_t index[kMostImageChannels];
};

// How a new mask is merged with the selection.
enum SelectionCombination : int16_t { kCombineReplace = 1, kCombineIntersect = 2, kCombineAdd = 3 };
struct SelectionCombineRecord {
    SelectionCombination operation;
    bool invertMask; // with kCombineIntersect it takes the mask away from the selection
    ChannelRef mask; // takes the result
    ChannelRef selection;
};

// "ZV Paint Utils Suite", version 1.
struct PaintUtilsSuite {
    // Several changes may be open at once. A kept change owns its step.
    Status (*BeginPaintChange)(PaintChangeRef* change);
    void (*CancelPaintChange)(PaintChangeRef change);
    Status (*CommitPaintChange)(PaintChangeRef change, AnyBlock step);
    // The change gets the undo and redo texts of a paint tool's property list.
    void (*NamePaintChange)(PropertyListRangeRef propertyList);
    // Comes within a change of the pixels before the tool looks at them: the picture may first have to take
    // its transparency into the image.
    void (*PreparePixelChange)(DocumentRef document);

    // A step is a block of host memory, cleared, whose handler is called with it.
    Status (*NewPaintUndoStep)(PaintUndoHandler handler, int32_t size, AnyBlock* step);
    void (*DisposePaintUndoStep)(AnyBlock step);
    // The host's own handlers: of a selection, whose step it fills itself, and of PixelUndoStep.
    PaintUndoHandler undoSelection;
    PaintUndoHandler undoPixels;
    int32_t selectionStepSize;

    Status (*CombineSelectionTile)(const SelectionCombineRecord* record, int32_t tile);
    void (*SetPaintToolShortcut)(ListenerRef tool, char letter);

    // On while a tool tracks the mouse itself.
    void (*SetPaintTracking)(bool on);
};

// "KTR ZV PESession Suite", version 1. The document is the one of GetPaintEditDocument.
struct PaintSessionSuite {
    // A progress display around long work; what CheckPaintContinue answers beside 0 ends it with that status.
    void (*BeginPaintProgress)(DocumentRef document, const char* title);
    void (*UpdatePaintProgress)(DocumentRef document, int32_t done, int32_t total);
    Status (*CheckPaintContinue)(DocumentRef document);
    void (*EndPaintProgress)(DocumentRef document);
    // Says what could not be done: "use the pencil". Silent when the user cancelled.
    void (*ReportPaintError)(DocumentRef document, Status status, const char* action);
    // The click was outside the image (1) or what may be painted (2).
    void (*NotifyPaintRefused)(DocumentRef document, int32_t reason);

    // Runs a paint tool's plug-in: follows the mouse, calls its entry for the stroke and makes the change
    // with its undo texts. `data` reaches the entry unchanged. A filter is run once, with its dialog.
    Status (*RunPaintStroke)(DocumentRef document, PropertyListRangeRef tool, void** data);
    Status (*RunPaintFilter)(DocumentRef document, PluginRef filter);
    // Image pixels, 16.16. False when the button is up.
    bool (*GetPaintMousePosition)(DocumentRef document, ZVFixedPoint* point, int32_t* eventWord);
    bool (*AutoScrollPaintView)(DocumentRef document, int32_t* eventWord);
    POINT (*SessionPointToWindow)(DocumentRef document, ShortPoint point);

    // Channels count from 0, extra ones included.
    void (*MarkPaintChannelChanged)(DocumentRef document, int32_t index);
    // The list of channels, or the colours they are shown with, has changed.
    void (*UpdateSessionChannels)(DocumentRef document);

    bool (*HasSelection)(DocumentRef document);
    bool (*IsSelectionFloating)(DocumentRef document);
    // The mask becomes the selection, and the host's. The step is one of undoSelection.
    Status (*CommitSelectionMask)(DocumentRef document, AnyBlock step, ChannelRef mask);
    // These make their step themselves.
    Status (*CommitRectSelection)(DocumentRef document, const ShortRect* rect, AnyBlock* step);
    Status (*CommitEmptySelection)(DocumentRef document, AnyBlock* step);
    Status (*SelectAllPixels)(DocumentRef document, AnyBlock* step);
    Status (*InvertPixelSelection)(DocumentRef document, AnyBlock* step);
    // Lifts the selected pixels off, leaving the background colour unless a copy is asked for, and puts them
    // back.
    Status (*FloatSelection)(DocumentRef document, bool copy);
    Status (*DefloatSelection)(DocumentRef document, AnyBlock* step);
    Status (*FinishFreeformFloat)(DocumentRef document);
    Status (*CopyFloatingForImage)(DocumentRef document, AnyBlock* step);
    void (*UpdatePaintFloat)(DocumentRef document, const ShortRect* rect);
    // A new image of the selected pixels, the caller's.
    Status (*GetPaintImage)(DocumentRef document, ImageRef* image);
    // The pixels of the background colour were left out of the new selection.
    void (*NoteBackgroundOmitted)(DocumentRef document);

    // The marching edges of the selection.
    void (*ToggleSelectionEdges)(DocumentRef document);
    void (*EraseSelectionEdges)(DocumentRef document);
    void (*StopSelectionEdges)(DocumentRef document);
    void (*RefreshSelectionEdges)(DocumentRef document); // also after channels were switched on or off

    void (*InvalidatePaintRect)(DocumentRef document, const ShortRect* rect);
    Status (*DrawSessionPixels)(DocumentRef document, const PSPixelMap* source, const PixelRect* part,
                                int32_t row, int32_t column, HDC context);
};

// The messages of paint tools, sent by the host unless it says otherwise.
constexpr uint32_t kMsgPaintBegin =
    0x5000001; // PaintBegin; the whole drag runs inside. 0: the host acts itself
constexpr uint32_t kMsgPaintSetCursor = 0x5000002;        // PaintPointer; 0: the host sets a cursor
constexpr uint32_t kMsgPaintImageModeChanged = 0x5000003; // PaintToolImage
constexpr uint32_t kMsgPaintToolActivate = 0x500000a;     // PaintToolImage; fill the Brushes palette
constexpr uint32_t kMsgPaintToolDeactivate = 0x500000b;   // comes before another tool is activated
constexpr uint32_t kMsgPaintModifierDown = 0x500000c;     // PaintModifier
constexpr uint32_t kMsgPaintModifierUp = 0x500000d;       // PaintModifier
constexpr uint32_t kMsgPaintToolSaveOptions = 0x500000e;
constexpr uint32_t kMsgPaintGetBrush = 0x500000f;       // PaintToolBrush
constexpr uint32_t kMsgPaintSetBrush = 0x5000010;       // PaintToolBrush
constexpr uint32_t kMsgPaintModeToMenuItem = 0x5000011; // PaintToolMode
constexpr uint32_t kMsgPaintOutlineAtMouse = 0x5000012; // PaintOutlinePoint
constexpr uint32_t kMsgPaintOutlineErase = 0x5000013;
constexpr uint32_t kMsgPaintOutlineReset = 0x5000014; // forget that it is drawn
constexpr uint32_t kMsgPaintOutlineDispose = 0x5000015;
constexpr uint32_t kMsgPaintToolUsesBrushes = 0x5000016; // PaintToolImage, whose second field is set to 1
constexpr uint32_t kMsgPaintGetPluginRef = 0x5000017;    // PaintToolPlugin
constexpr uint32_t kMsgPaintSetCursorKind = 0x5000019;   // int16_t: the preference has changed
constexpr uint32_t kMsgPaintOutlineEnable = 0x500001a;   // int16_t on
constexpr uint32_t kMsgPaintCursorOverride = 0x500001b;  // int16_t, in and out

struct PaintPointer {
    ZVFixedPoint point; // image pixels, 16.16
    int32_t eventWord;
    DocumentRef document;
    int16_t modifiers;      // ModifierKeys
    int32_t modifiersValid; // there is a selection that the keys can add to or take from
    int32_t keepsSelection; // the press may drag the selection: a tool must not begin a new one
    ImageMode imageMode;
};
struct PaintBegin : PaintPointer {
    const PaintUtilsSuite* utils;
    const PaintSessionSuite* session;
};
struct PaintModifier {
    int16_t key; // kCodeShift, kCodeControl or kCodeAlt
    int16_t modifiers;
    int32_t modifiersValid;
    int32_t keepsSelection;
};
struct PaintToolImage {
    int32_t reserved;
    int16_t imageMode;
};
struct PaintToolBrush {
    int32_t brush;
    int16_t modeItem;
};
struct PaintToolMode {
    int16_t engineMode;
    int16_t menuItem; // answered
};
struct PaintToolPlugin {
    int16_t hasPlugin;
    PropertyListRangeRef propertyList;
};
struct PaintOutlinePoint {
    ZVFixedPoint point;
    int16_t answered;
};

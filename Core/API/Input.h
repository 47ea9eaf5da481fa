// Mouse, keys and tracking. Document points are ZVFixedPoint (16.16, vertical first), view points are pixels.
//
// A tool tracks a drag inside its mouse-down event: OpenDragSession, BeginTracking, then as long as
// IsMouseStillDown reads the pointer and draws, EndTracking, CloseDragSession.
#pragma once

#include "Core/API/Tools.h"
#include "Core/API/Types.h"
#include "Platform/Windows/Types.h"

// Keys held, as GetModifierKeys and the events give them.
enum ModifierKeys : int16_t {
    kOptionKey = 0x20,     // Alt
    kAlternateKey = 0x100, // the right mouse button's key
    kConstrainKey = 0x200, // Shift
    kControlKey = 0x1000,
};

// Character codes of keys without a character.
enum EditorKey : int16_t {
    kKeyEnter = 3,
    kKeyHome = 4,
    kKeyEnd = 5,
    kKeyBackspace = 8,
    kKeyTab = 9,
    kKeyReturn = 13,
    kKeyEscape = 27,
    kKeyLeft = 28,
    kKeyRight = 29,
    kKeyUp = 30,
    kKeyDown = 31,
    kKeyDelete = 127,
};

// The host's key codes, where they tell more than the character.
enum HostKeyCode : int16_t {
    kCodeCancel = 0x901,
    kCodeControl = 0x920,
    kCodeShift = 0x921,
    kCodeAlt = 0x922,
    kCodeReturn = 0x940,
    kCodeEnter = 0x941,
    kCodeTab = 0x942,
};

// Events to the running tracker; see StartTracker. Its handler answers 1 when it took one.
constexpr uint32_t kMsgIdle = 0x8000001;                // often, while the user does nothing
constexpr uint32_t kMsgTrackerMouseDown = 0x3000032;    // TrackerPoint
constexpr uint32_t kMsgTrackerStop = 0x3000033;         // stop if you can
constexpr uint32_t kMsgTrackerAdjustCursor = 0x3000036; // TrackerPoint
constexpr uint32_t kMsgTrackerDoubleClick = 0x3000038;  // TrackerPoint
constexpr uint32_t kMsgTrackerKey = 0x3000039;          // TrackerKey
constexpr uint32_t kMsgTrackerEnd = 0x300003a;          // editing ends: finish what was begun
constexpr uint32_t kMsgTrackerRedraw = 0x300003b;       // the view was redrawn: draw your marks again
constexpr uint32_t kMsgTrackerCancel = 0x300003d;       // OwnerCode*: another tracking of this module begins
constexpr uint32_t kMsgTrackerApplyPaint = 0x300003f;   // EditorFillParams: a fill or a pen is given
constexpr uint32_t kMsgTrackerRelease = 0x3000040;      // EditorLineStyleParams: a line style is given
constexpr uint32_t kMsgTrackerLeave = 0x300004a;        // the user selects all
constexpr uint32_t kMsgEditorHitTest = 0x300005e;       // EditorHitTest
constexpr uint32_t kMsgEditorClaimPoint =
    0x300005f; // EditorHitTest: a click is about to be taken from the editor
constexpr uint32_t kMsgTrackerToolChanged = 0x30000d6; // ToolSelection; 1 keeps the tracker running
constexpr uint32_t kMsgEditConstrainDrag = 0x30000d8;  // EditPointDrag, for each step of a point's drag

struct TrackerPoint {
    ZVFixedPoint point;
    int16_t modifiers;
};
struct TrackerKey {
    int16_t modifiers;
    int16_t character;
    int16_t unused4;
    int16_t code;
};
struct EditorHitTest {
    int16_t hit; // set to 1 when the point lies on the edited text
    ObjectRef object;
    ShortPoint viewPoint;
};

// A path shown for editing its points.
using EditPathRef = Reference<struct EditPathKind>;
struct EditPointDrag {
    EditPathRef path;
    int32_t index;
    int16_t kind;        // 2, 4 or 6: a node, a handle, a selection
    ZVFixedPoint* point; // may be changed
    int32_t result;
};

// A fill that is dragged out of a palette and dropped on an object.
struct FillDrag {
    HWND window;
    OwnerCode owner;
    const void* fill;
    int32_t size;
    const char* name;
};

struct InputProcs {
    // Seconds with fractions, from an arbitrary moment on.
    double (*GetTimeSeconds)();

    int16_t (*GetModifierKeys)();
    bool (*IsConstrainKeyDown)(); // Shift: constrains, and extends selections
    bool (*IsOptionKeyDown)();    // Alt
    bool (*IsControlKeyDown)();

    // Whether the button of the last mouse-down is still held; lets events and the cursor follow. Every drag
    // loop asks it.
    bool (*IsMouseStillDown)();
    bool (*IsMouseButtonDown)(); // now, whatever happened before

    // Whether Backspace must take nothing away from the edited text, as long as a drag marks letters in it.
    bool (*IsDeletionBlocked)();

    void (*GetMousePosition)(ShortPoint* screenPoint);
    void (*GetMouseViewPoint)(ShortPoint* viewPoint);

    // With snapping to grid, guides and objects, which a click and a drag do differently.
    void (*GetMouseDocumentPosition)(ZVFixedPoint* point, bool isClick);

    // Whether the mouse moves far enough from a screen point to begin a drag before the button is released.
    bool (*DetectDrag)(const ShortPoint* screenPoint);

    // Whether a pen with pressure is there.
    bool (*IsPressureAvailable)();

    // A drag with the ruler marks, the coordinate display and constraining from an origin.
    void (*OpenDragSession)();
    void (*BeginTracking)();
    void (*SetTrackingOrigin)(const ZVFixedPoint* point);
    void (*ShowTrackingFeedback)();
    void (*UpdateTrackingDisplay)(bool constrained);
    void (*HideTrackingFeedback)();
    void (*EndTracking)();
    void (*CloseDragSession)();
    void (*SnapClickPoint)(ZVFixedPoint* point);

    // Drags a rectangle in the view until the release; empty when the mouse didn't move.
    void (*TrackRubberBand)(FixedRect* bounds);

    // Carries a fill to where the mouse is released.
    void (*BeginFillDrag)(const FillDrag* drag);

    // Editing the points of paths that the host shows for it. The handler gets the tracker's events; what it
    // doesn't take it passes to DefaultEditHandling.
    bool (*BeginEditMode)(ListenerProc handler);
    void (*EndEditMode)();
    uint8_t (*DefaultEditHandling)(ListenerRef tracker, void* auxData, uint32_t message, void* params);
    EditPathRef (*NewEditPath)();
    bool (*SetPathPointCount)(EditPathRef path, int32_t count);
    ZVFixedPoint* (*GetPathPoints)(EditPathRef path, int32_t* count); // written in place
    AnyBlock (*GetEditPathData)(EditPathRef path);                    // the module's own, freed with the path
    void (*SetEditPathData)(EditPathRef path, AnyBlock data);
    EditPathRef (*HitEditPathAt)(const ZVFixedPoint* point);
    int32_t (*HitTestEditPoint)(EditPathRef path, const ZVFixedPoint* point); // from 0, -1 none
    void (*SelectEditPointsInRect)(const FixedRect* bounds);
    void (*DeselectEditPoints)();
    void (*NudgeEditPoints)(int16_t key); // kKeyLeft and its like
    void (*ConstrainEditPoint)(EditPointDrag* drag);
};

struct InputGlobals {
    int32_t dragConstraint; // while Shift is held: 0 none, 2 to a square, 3 to one of eight directions
    int32_t trackingKind;   // what is tracked; 3 for new objects
};

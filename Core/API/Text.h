// Texts: making, editing, laying out and drawing them.
//
// One text is edited at a time in a view. InsertObject (Objects.h) makes a text object the edited one: its
// text is loaded into the view's TextRecord, which operations and modules then change. RelayoutText breaks it
// into lines anew, DrawActiveText writes it back into its object and ends the editing. Text of other objects
// is changed in scratch records (NewTextRecord, LoadTextObject, DrawTextRecord, DisposeTextRecord). What a
// call does with a TextRecord it does with the edited text as well, which is currentView->text.
#pragma once

#include "Core/API/Input.h"
#include "Core/API/TextRecords.h"

// HostGlobals.textDrawMode
constexpr uint8_t kTextDrawNormal = 0;
constexpr uint8_t kTextDrawShown = 1;
constexpr uint8_t kTextDrawSilent = 255; // the text goes back into its object and nothing is redrawn

// What the host keeps of the editing while another text is edited for a while.
struct TextEditingState {
    ObjectRef object;
    Block<TextRecord> text;
    int32_t selectionStart, selectionEnd;
};

// How many lines of which frame a layout goes on with: params of kMsgLayoutLinkedText.
struct TextLayoutState {
    int16_t lastLine;
    ShortRect frame;
};
struct TextLayoutRequest {
    TextRecord* text;
    int32_t line; // -99 when the layout reached the end of the text
    TextLayoutState* state;
    uint16_t flags; // 1 the frame is full, 2 it has room
};

struct TextProcs {
    // Whether an object is a text object, and whether it is one that modules must leave alone.
    uint8_t (*IsTextObject)(ObjectRef object);
    uint8_t (*IsSpecialTextObject)(ObjectRef object);

    // What the object's text consists of; 0 when it has none. The pointers lie in the object's data.
    int16_t (*GetTextObjectInfo)(ObjectRef object, TextObjectInfo* info);

    // The same of a text record, which nothing need be locked for.
    void (*GetEditedTextInfo)(TextObjectInfo* info, TextRecord* text);

    // Writes the edited text into its object, draws it, and ends the editing. Nothing when no text is edited.
    Status (*DrawActiveText)();

    // Ends the editing as the user does by choosing another tool.
    void (*LeaveTextEditing)();

    // Starts to edit a text that was inserted, for the user to see.
    void (*BeginTextEdit)(TextRecord* text);
    uint8_t (*IsTextEditBusy)();

    // Puts the editing aside, so that another object's text can be edited, and brings it back.
    void (*SaveTextEditing)(TextEditingState* state);
    void (*RestoreTextEditing)(const TextEditingState* state);

    // Called at the end of a module's own text editing, in this order.
    void (*FinishHostTextEditing)();
    void (*CloseTextInput)();
    void (*NoteTextEditFinished)();

    // The input method on and off.
    void (*BeginTextInput)();
    void (*EndTextInput)();

    // An update that redraws once, at its end.
    int32_t (*BeginTextUpdate)();
    void (*EndTextUpdate)(int32_t token);

    // A scratch record with a frame in whole points; null without memory.
    TextRecord* (*NewTextRecord)(ShortRect frame);
    void (*DisposeTextRecord)(TextRecord* text);

    // Loads an object's text into a scratch record. Answers the object, or another one when it can't.
    ObjectRef (*LoadTextObject)(ObjectRef object, TextRecord* text);

    // Writes a scratch record into an object and draws it.
    void (*DrawTextRecord)(TextRecord* text, ObjectRef object);

    // Draws a text into a rectangle of the current drawing port.
    void (*DrawTextRecordInRect)(const ShortRect* frame, TextRecord* text, int32_t erase, int32_t unused,
                                 int32_t kind);

    // Draws only the characters of a text object.
    void (*DrawTextCharacters)(void* state, ObjectRef object, int32_t kind);

    // Makes a text in the selected shape and types characters into it; 0 when the shape takes none.
    int32_t (*TypeIntoSelection)(int32_t kind, int32_t unused, int32_t count, const char* text,
                                 int32_t unused2);

    // The text tool's click: makes a text or edits the one there, and follows the mouse itself.
    void (*TextToolClick)(ShortPoint point, int32_t modifiers);

    // While it is on, texts are made with lines that run down, and letters are measured for such lines.
    void (*SetVerticalTextMode)(int32_t on);
    uint8_t (*IsVerticalWriting)();

    // The text tool's pointer, for a tool that makes such texts.
    void (*AdjustVerticalTextCursor)(const struct ToolPointer* pointer, int32_t isVertical);

    // Characters. InsertText replaces the selection, in its style, and leaves the caret behind.
    // SetTextRecordText replaces the whole text.
    void (*InsertText)(const char* characters, int32_t count, TextRecord* text);
    void (*InsertStyledText)(int32_t position, const char* characters, int32_t count, const TextStyle* style,
                             uint32_t mask, TextRecord* text);
    void (*SetTextRecordText)(TextRecord* text, const char* characters, int32_t count);
    void (*DeleteSelectedText)(TextRecord* text);
    void (*TypeTextKey)(TextRecord* text, int32_t character); // as the user types it: 8 deletes backwards
    void (*CopyTextSelection)(TextRecord* text);
    void (*PasteIntoTextRecord)(TextRecord* text);
    uint8_t (*CanPasteClipboard)(void* request, void* clipboard);

    // The selection: positions between characters.
    void (*SetTextSelection)(int32_t start, int32_t end, TextRecord* text);
    void (*SelectFlowRange)(int32_t start, int32_t end); // counted over the whole chain of frames
    void (*RevealTextSelection)(TextRecord* text);       // scrolls to it

    // Positions. A line is counted from 0.
    int32_t (*FindLineOfPosition)(TextRecord* text, int32_t position, int32_t unused);
    int32_t (*FindParagraphStart)(TextRecord* text, int32_t position);
    int32_t (*FindParagraphEnd)(TextRecord* text, int32_t position,
                                int32_t length); // `length` when none follows
    int32_t (*AdjustTextPosition)(TextRecord* text, int32_t position,
                                  int32_t direction); // to a whole character
    int32_t (*TextOffsetAtPoint)(TextRecord* text, const ShortPoint* point, const TextObjectInfo* info);
    int32_t (*GetTextEditOffset)(); // of the edited frame in its story

    // Layout. RelayoutText breaks the text into lines; when the frame belongs to a chain or to a slanted or
    // wrapped text, its owner gets messages meanwhile and may change neighbouring frames.
    void (*RelayoutText)(TextRecord* text);
    void (*RelayoutTextFrom)(TextRecord* text, int32_t position);
    void (*RelayoutScratchText)(TextRecord* text);
    void (*RelayoutTextObject)(ObjectRef object, uint32_t mask);
    void (*RecomposeTextObject)(ObjectRef object);
    void (*RefitTextObject)(ObjectRef object); // its frame after a change of style
    void (*RefreshTextFlow)();

    // For a module that changes a text record itself.
    void (*NoteTextChange)(TextRecord* text); // before it
    void (*ClearTextLayout)(TextRecord* text);
    int32_t (*MeasureTextKey)(const char* characters, int32_t count); // for TextRecord.textKey
    void (*NormalizeDoubleByteText)(TextRecord* text);

    // Redraw areas of a text, in lines (-1 for all) or characters.
    void (*InvalidateTextArea)(TextRecord* text, int32_t firstLine, int32_t lastLine, const ShortRect* rect,
                               int32_t kind);
    void (*InvalidateTextRange)(TextRecord* text, int32_t start, int32_t end, int32_t unused, int32_t kind);
    void (*UpdateTextDisplay)();

    // Measures. The run's width has its kerning and spacing in it.
    Fixed (*MeasureTextRun)(const char* characters, int32_t length, const TextRunLayout* run);
    void (*GetTextBounds)(TextRecord* text, FixedRect* bounds);
    void (*GetTextFrameBounds)(ObjectRef object, FixedRect* bounds);

    // The frame of a text object. Shapes: 1 rectangle, 2 rounded, 3 oval, 4 diamond.
    void (*SetTextObjectFrame)(ObjectRef object, const FixedRect* frame);
    void (*SetTextInsets)(ObjectRef object, Fixed left, Fixed right, Fixed top, Fixed bottom);
    void (*SetTextFrameShape)(ObjectRef object, int16_t shape);
    void (*SetTextFlowMode)(int32_t mode); // 1 while insets or a shape are in use
    void (*SetTextObjectFlag)(ObjectRef object, int32_t value);
    void (*SetTextObjectSetting)(ObjectRef object, int16_t value);

    // Attributes of all characters of a text object, and of what is typed into it later.
    void (*SetTextObjectFill)(ObjectRef object, AttributeRef fill);
    void (*SetTextObjectTypingFill)(ObjectRef object, AttributeRef fill);
    void (*SetTextPenInk)(ObjectRef object, AttributeRef ink);

    // Wrapping round or inside other objects: 0 none, above 1 the text carries a wrap of its own.
    int16_t (*GetTextWrapInfo)(ObjectRef object, int16_t* kind);
    int16_t (*GetTextWrapState)(ObjectRef object);
    void (*SetTextWrapState)(ObjectRef object, int16_t state);

    // The links of a frame in its chain; null when the text belongs to none. They are changed in place.
    TextFlowLinks* (*GetTextFlowRecord)(TextExtension* extension);
    uint8_t (*IsFlowedText)(TextRecord* text);
    TextRecord* (*GetFrameTextRecord)(ObjectRef frame); // when the host has it open
    void (*PrepareFlowChange)();
    void (*FinishFlowChange)(int32_t value);
    void (*BeginFlowUndo)();
    void (*CancelContinuationFrame)();
    void (*RecordSelectionMove)(ObjectRef frame);

    // Spelling: a wavy line in the current port, and whether marks are left out.
    void (*DrawSpellingSquiggle)(ZVFixedPoint from, ZVFixedPoint to, int32_t unused, int32_t kind);
    uint8_t (*SquigglesSuppressed)(int32_t kind);
    void (*PrepareTextMarking)(TextRecord* text);
};

struct TextGlobals {
    uint8_t textDrawMode;     // kTextDraw...: what DrawActiveText does
    int16_t textEditMode;     // 1 keeps linked layout, undo and side effects out of a module's own changes
    int16_t textBatchFlag;    // 1 while a module builds or pastes text
    int16_t relayoutMode;     // 3 around RelayoutText in a module's changes, 1 while a moved line is deleted
    int16_t buildingText;     // 1 while runs go into a framed text ...
    int16_t needsLayoutLater; // ... and then whether a deferred layout must follow
    int16_t textObjectDrawFlag; // not 0 while texts are drawn for something other than display
    uint8_t textDrawingFlag;    // 1 while an exporter has a text object drawn
    uint8_t redrawingOtherText; // 1 while the edited text changes without the user's doing
    int16_t wrapDrawing;        // 1 while shapes are drawn to wrap a text
    int16_t textToolMode;
    uint32_t textApplyFlags;
    uint32_t flowBarFlags; // 0x40000000 leaves out the bars of linked frames
    int32_t selectionAnchor;
    int16_t internalTextChange; // not 0 while a module's own change is played again
    int16_t markingMisspelling;

    // Added between characters and between words of the run that is drawn.
    Fixed characterSpacing, wordSpacing;
    Fixed textAdvance; // how far the run that is drawn has come
};

// Text objects whose layout a module takes part in.

// A frame of a chain was laid out: auxData is its TextExtension, params a TextLayoutRequest.
constexpr uint32_t kMsgLayoutLinkedText = 135;

// The offset of one line in a slanted frame: auxData is the TextExtension.
constexpr uint32_t kMsgGetTextSlantOffset = 78;
struct SlantLineParams {
    Fixed offset, position;
    ShortRect frame;
    uint16_t flags;
    int16_t isVertical;
    Fixed extent;       // out
    int16_t* isSlanted; // out, may be null
};

constexpr uint32_t kMsgCheckTextChain = 131;        // params 2, auxData a text object
constexpr uint32_t kMsgDrawTextFlowBar = 151;       // params a TextObjectInfo
constexpr uint32_t kMsgTextFlowBarHit = 153;        // params a text object, auxData a ShortPoint of the view
constexpr uint32_t kMsgFlowTextObject = 154;        // auxData a mode, params a text object
constexpr uint32_t kMsgTextObjectRestored = 167;    // params a text object
constexpr uint32_t kMsgRebuildTextChains = 170;     // of all layers
constexpr uint32_t kMsgRebuildTextChainsFrom = 173; // params a layer index
constexpr uint32_t kMsgRebuildTextChainsAfterLoad = 6922; // from the second layer on
constexpr uint32_t kMsgFlowTextObjectQuiet = 236;         // without an undo entry
constexpr uint32_t kMsgSetTextFlowMode = 246;             // params a mode
constexpr uint32_t kMsgLinkFrameCommand = 259;            // params an object list

// Lay the chain of the edited text out up to a position.
constexpr uint32_t kMsgReflowChainTo = 223;
struct ReflowChainParams {
    int32_t oldLength, position, newLength;
};

constexpr uint32_t kMsgWrapObject = 224;
struct WrapObjectParams {
    uint8_t around;
    uint8_t unused;
    int16_t recordUndo;
    ObjectRef object; // -1 for the selection
};
constexpr uint32_t kMsgRewrapObjects = 245;
struct RewrapObjectsParams {
    int16_t mode;
    uint8_t recordUndo;
    Block<ObjectRef> objects; // one: its wrap is removed; more: they are wrapped
};

constexpr uint32_t kMsgTextFrameResized = 237;
struct TextFrameResizedParams {
    int32_t reserved;
    ShortRect oldFrame;
};

// A key was typed into a text of the host, and is about to be entered: auxData is the key event.
constexpr uint32_t kMsgTextKeyTyped = 244;
struct TextKeyParams {
    int32_t kind;    // 7 a character, 11 a double-byte one
    uint8_t changed; // out
};

// Texts of other modules' objects. The style of an object or of what is selected in it.
constexpr uint32_t kMsgGetTextSelectionStyle = 0x1d00001d;
struct TextSelectionStyleParams {
    ObjectRef object;       // 0 when the tracker is asked
    uint32_t characterMask; // out, as are the following: kChar... and kApply...
    uint32_t paragraphMask;
    int16_t answered;
    TextStyle style;
    ParagraphFormat paragraph;
};
static_assert(sizeof(TextSelectionStyleParams) == 204 && offsetof(TextSelectionStyleParams, style) == 16);

// Read or replace the text of an object, or of the current editor's selection (kMsgSelectedText, object -1).
constexpr uint32_t kMsgObjectText = 0x3000012;
constexpr uint32_t kMsgSelectedText = 0x3000058;
struct ObjectTextParams {
    ObjectRef object;
    Block<char> text; // the old one, a new block when it is read
    int32_t length;   // 0 reads
    Block<char> newText;
    int32_t newLength;
    int16_t status; // out: kObjectTextAnswered
};
constexpr int16_t kObjectTextAnswered = 2967;

constexpr uint32_t kMsgBindTextToPath = 0x300001c;
struct BindTextParams {
    ObjectRef text, path;
    int32_t result; // -1 at first; it stays when the two don't suit
};

// To the module that edits a text of its own; the first three go to every running tracker.
constexpr uint32_t kMsgEditorSetFill = kMsgTrackerApplyPaint;
constexpr uint32_t kMsgEditorSetLineStyle = kMsgTrackerRelease;
constexpr uint32_t kMsgEditorSelectAll = kMsgTrackerLeave;
constexpr uint32_t kMsgEditorCutCopy = 0x3d000003;
constexpr uint32_t kMsgEditorPaste = 0x3d000004;
struct EditorFillParams {
    int16_t which; // 0 interior, 1 frame
    const void* data;
    int32_t size;
    uint32_t kind;
    const char* name;
    int32_t unhandled; // 0 from who takes it
};
struct EditorLineStyleParams {
    uint32_t kind;
    const void* pen;
    int32_t change; // 2 the width, 3 the dashes
    const void* dash;
    int32_t unhandled;
};
struct EditorClipboardParams {
    uint8_t cuts; // only with kMsgEditorCutCopy
    void* clipboard;
};

constexpr uint32_t kMsgEditorGetSelectionCenter = 0x3000050;
struct SelectionCenterParams {
    int32_t reserved[6];
    int32_t known;
    ZVFixedPoint center;
};

constexpr uint32_t kMsgSpellCheckText = 0x300003c;
struct SpellCheckParams {
    Fixed h, v;
    int16_t modifiers;
};

// Whether the editor with a code is the active one; 'TEXT' is the host's.
constexpr uint32_t kMsgQueryTextEditor = 0x30000d3;
struct QueryTextEditorParams {
    OwnerCode code;
    uint8_t isActive;
};

// The input method's composition in a module's own text. Offsets are bytes from the text's start.
constexpr uint32_t kMsgCompositionUpdate = 0x2e000014;
constexpr uint32_t kMsgCompositionStart = 0x2e000015; // params an int32: the bytes before the caret
constexpr uint32_t kMsgCompositionFinish = 0x2e000016;
constexpr uint32_t kMsgCompositionFont = 0x2e00001a;
constexpr uint32_t kMsgCompositionQuery = 0x2e00001b; // params an int16, always 1
constexpr uint32_t kMsgSelectByteRange = 0x2e00001c;  // params two int32
struct InputRange {
    int32_t start, end;
    int16_t kind;
};
struct InputRangeList {
    int16_t count;
    InputRange ranges[]; // an old range and the new one by turns, or ranges of attributes
};
struct CompositionParams {
    InputRangeList* replacements;
    const char* text;
    InputRangeList* attributes;
    int32_t base, caret;
};

// Attributes of objects: fills, pens (the colour of the outline) and line styles (its width, dashes and
// arrowheads).
//
// An attribute is shared and counted: what New... gives has one reference, which ReleaseAttribute gives back.
// An object holds references of its own, so a module releases an attribute as soon as it has assigned it.
// 0 is no attribute and may be passed wherever one is.
#pragma once

#include "Core/API/Colors.h"
#include "Core/API/Fills.h"
#include "Core/API/Types.h"
#include "Platform/Windows/Types.h"

// Everything that makes a line style; the blocks are copies.
struct LineStyleDescription {
    uint32_t kind; // 0 no outline, 1 a PenRecord, else the owner of the data
    AnyBlock data;
    int32_t dataSize;
    int32_t hasDash;
    DashRecord dash;
    Block<LineEndRecord> startArrow, endArrow;
};

// A named set of attributes that objects follow. The host's own record, also written in place.
struct ObjectStyleRecord {
    char name[256];
    AttributeRef pen;
    AttributeRef fill;
    AttributeRef lineStyle;
    uint32_t mask;  // kStyle...: what the style sets
    int32_t hidden; // 1 when deleted, kept for undo
    AttributeRef style;
};
static_assert(sizeof(ObjectStyleRecord) == 280);
constexpr uint32_t kStylePen = 0x1;
constexpr uint32_t kStyleFill = 0x2;
constexpr uint32_t kStyleStroke = 0x4;
constexpr uint32_t kStyleArrow = 0x8;
constexpr uint32_t kStyleDash = 0x10;

// How an object lets through what lies below it.
struct ObjectTransparency {
    uint8_t opacity;      // 1 to 255
    int16_t transferMode; // 1 is the normal one
};

// The parts of a line style, as the palettes number them.
constexpr int16_t kLineStyleStroke = 1;
constexpr int16_t kLineStyleDash = 2;
constexpr int16_t kLineStyleArrows = 3;

// The module that serves a kind of fill or line style, as RegisterFillOwner takes it.
struct FillOwnerRecord {
    OwnerCode owner;
    int32_t reserved4;
    int32_t values[3]; // 3, 0, 3 for fills that a palette edits
    int16_t toolIndex;
    char name[20];
    char description[64];
};

struct AttributeProcs {
    // A fill or pen colour: kind 1 with a ColorSpec, or an owner's code with its record. Equal attributes may
    // come back as one. The name may be null or empty. 0 when there is no memory.
    AttributeRef (*NewFill)(uint32_t kind, const void* data, int32_t size, const char* name);

    // A line style from its parts, also from those that GetLineStyleDescription gave; 0 without memory.
    AttributeRef (*NewLineStyle)(const LineStyleDescription* description);

    // A line style of the host's own with a PenRecord only.
    AttributeRef (*NewPlainLineStyle)(const PenRecord* pen);

    void (*RetainAttribute)(AttributeRef attribute);
    void (*ReleaseAttribute)(AttributeRef attribute);

    // For what an object's data names. The host copies that for undo without a word to its owner, so its uses
    // can't be counted one by one: the attribute stays until a census finds it named nowhere any more
    // (kNotifyCountAttributeRefs).
    void (*KeepWhileNamed)(AttributeRef attribute);

    // Fills and pens. The kind is 0 for no attribute; -1 is taken as none too. The record is the attribute's
    // own and may be written; it stays in place while the attribute is in use.
    uint32_t (*GetFillKind)(AttributeRef fill);
    void* (*GetFillRecord)(AttributeRef fill);
    int32_t (*GetFillRecordSize)(AttributeRef fill);

    // Copies the attribute's name, 255 characters at most; empty when it has none.
    void (*GetAttributeName)(AttributeRef attribute, char* name);

    // Whether drawing with the fill, pen or line style leaves anything.
    bool (*IsAttributeVisible)(AttributeRef attribute);

    uint32_t (*GetLineStyleKind)(AttributeRef lineStyle);
    void* (*GetLineStyleData)(AttributeRef lineStyle);
    int32_t (*GetLineStyleDataSize)(AttributeRef lineStyle);

    // The nib of a line style of kind 1.
    void (*GetLineStylePenSize)(AttributeRef lineStyle, Fixed* width, Fixed* height);
    Status (*GetLineStyleDescription)(AttributeRef lineStyle, LineStyleDescription* description);
    void (*DisposeLineStyleDescription)(LineStyleDescription* description);

    // An attribute's number in the document that is being written, -1 when it isn't written.
    int32_t (*GetFillWriteIndex)(AttributeRef fill);
    int32_t (*GetLineStyleWriteIndex)(AttributeRef lineStyle);

    // The attribute with a number in the document that is being read, with a reference for the caller.
    AttributeRef (*ReadFillAttribute)(StreamRef document, int32_t number);
    AttributeRef (*ReadLineStyleAttribute)(StreamRef document, int32_t number);

    // An object's attributes; the caller gets no reference. 0 when it has none.
    AttributeRef (*GetObjectFill)(ObjectRef object);
    AttributeRef (*GetObjectPen)(ObjectRef object);
    AttributeRef (*GetObjectLineStyle)(ObjectRef object);

    // Give an object an attribute that exists already, or none (0). The object takes a reference of its own.
    // 0 when it can't have one.
    bool (*AssignObjectFill)(ObjectRef object, AttributeRef fill);
    bool (*AssignObjectPen)(ObjectRef object, AttributeRef pen);
    bool (*AssignObjectLineStyle)(ObjectRef object, AttributeRef lineStyle);

    // Give an object a new attribute, as NewFill takes it; the data is copied.
    bool (*SetObjectFill)(ObjectRef object, uint32_t kind, const void* data, int32_t size, const char* name);
    bool (*SetObjectPen)(ObjectRef object, uint32_t kind, const void* data, int32_t size, const char* name);
    bool (*SetObjectLineStyle)(ObjectRef object, uint32_t kind, const void* data, int32_t size);

    // A fill or pen of 8 x 8 one-bit pixels in two colours. 1 when no texture tool is loaded that could draw
    // it.
    int16_t (*SetObjectFillPattern)(ObjectRef object, const uint8_t* pattern, RGBColor foreground,
                                    RGBColor background, int16_t transferMode);
    int16_t (*SetObjectPenPattern)(ObjectRef object, const uint8_t* pattern, RGBColor foreground,
                                   RGBColor background, int16_t transferMode);

    // Change one part of an object's line style; null or size 0 takes it away. The data is copied.
    bool (*SetObjectDash)(ObjectRef object, const DashRecord* dash);
    bool (*SetObjectStartArrowhead)(ObjectRef object, const LineEndRecord* arrowhead, int32_t size);
    bool (*SetObjectEndArrowhead)(ObjectRef object, const LineEndRecord* arrowhead, int32_t size);

    // Takes one part (kLineStyle...) of a description over into an object's line style.
    bool (*SetObjectLineStylePart)(ObjectRef object, int16_t part, const LineStyleDescription* from);

    // Null when the line has no such end.
    const LineEndRecord* (*GetStartArrowhead)(ObjectRef object);
    const LineEndRecord* (*GetEndArrowhead)(ObjectRef object);

    // The nib of an object's line style; 0 without an outline.
    void (*GetObjectPenSize)(ObjectRef object, Fixed* width, Fixed* height);

    // Copies all attributes: fill, pen, line style and where they lie, style, transparency and flags.
    void (*CopyObjectAttributes)(ObjectRef source, ObjectRef target);

    // Where an object's fill or pen lies when it has a place of its own. A null record takes the place away.
    bool (*GetFillBoxGeometry)(ObjectRef object, BoxGeometry* geometry);
    bool (*GetPenBoxGeometry)(ObjectRef object, BoxGeometry* geometry);
    void (*SetFillBoxGeometry)(ObjectRef object, const BoxGeometry* geometry);
    void (*SetPenBoxGeometry)(ObjectRef object, const BoxGeometry* geometry);

    // 3 when the geometry of this fill or pen on the object must be worked out anew and stored, else 0.
    int16_t (*GetFillBoxState)(uint32_t kind, AttributeRef attribute, ObjectRef object);

    // The opacity and transfer mode of an object; a new one is opaque.
    Status (*GetObjectTransparency)(ObjectRef object, ObjectTransparency* transparency);
    void (*SetSelectionOpacity)(uint8_t opacity);
    void (*SetSelectionTransferMode)(int16_t mode);

    // Gives every selected object the fill, or the pen when `forPen`; part of the open change.
    Status (*ApplyFillToSelection)(uint32_t kind, const void* data, int32_t size, const char* name,
                                   bool forPen);

    // What new objects get; the caller gets a reference.
    AttributeRef (*GetCurrentFill)();
    AttributeRef (*GetCurrentPen)();
    AttributeRef (*GetCurrentLineStyle)();
    void (*SetCurrentLineStyle)(AttributeRef lineStyle);

    // The same for new text: its colour, the colour of its frame and of what lies behind it. 0 sets none.
    AttributeRef (*GetCurrentTextFill)();
    AttributeRef (*GetDefaultTextColour)(int16_t part);
    void (*SetDefaultTextColour)(AttributeRef fill, int16_t part);

    // Whether colours that the user chooses go to the pen instead of the fill.
    bool (*IsPenColorTarget)();

    // Whether a ruler's colour buttons are out of use while nothing is selected.
    bool (*ColourButtonsBlocked)();

    // Whether new lines get arrowheads from the document or the line tool, so that a module adds none.
    bool (*UsesDocumentArrowheads)();
    bool (*UsesToolArrowheads)();

    // The document's colours, white and black first; null when there are none. The caller frees the block.
    Block<ColorSpec> (*GetDocumentColorList)(int32_t* count);

    // The dash patterns that the user can choose from; the caller frees the block.
    Block<DashRecord> (*GetDashPatterns)(int32_t* count);

    // Let the user choose a fill or a line style (palette 25 its width, 2 its dashes) in a pop-up at a place
    // on the screen. The caller gets a reference; 0 is none, and -1 comes back when the user leaves without
    // choosing.
    AttributeRef (*ChooseColourPopup)(HWND owner, AttributeRef current, int16_t left, int16_t bottom);
    AttributeRef (*ChooseLineStylePopup)(HWND owner, int16_t palette, int16_t left, int16_t bottom);

    // Tells the host which module serves a kind of fill; category 2 is fills and pens, 1 line styles.
    Status (*RegisterFillOwner)(int16_t category, const FillOwnerRecord* owner);

    // The document's object styles in order, deleted ones included.
    int32_t (*CountObjectStyles)();
    AttributeRef (*FirstObjectStyle)();
    AttributeRef (*NextObjectStyle)(AttributeRef style);

    // Makes a style from a record, whose attributes are retained; a zeroed one makes an empty style. 0
    // without memory.
    AttributeRef (*CreateObjectStyle)(const ObjectStyleRecord* record);
    void (*ReadObjectStyle)(AttributeRef style, ObjectStyleRecord* record);
    ObjectStyleRecord* (*GetObjectStyleRecord)(AttributeRef style);

    // Gives up a style. One that is visible or that objects follow stays.
    void (*ReleaseObjectStyle)(AttributeRef style);

    // Makes an object or a group follow a style, 0 for none; its attributes don't change.
    void (*SetObjectStyle)(ObjectRef object, AttributeRef style);
};

// Parts for GetDefaultTextColour.
constexpr int16_t kTextBackground = 1;
constexpr int16_t kTextFrame = 2;

struct AttributeGlobals {
    ColorSpec shadeColor;    // of shading contours
    ColorSpec standardColor; // black
    ColorSpec whiteColorSpec;
    AttributeRef blackFill;
    AttributeRef processCyan, processMagenta, processYellow, processBlack;
};

// The host is about to give up the attributes of KeepWhileNamed that nothing names any more. Listeners add
// what their objects' data (ForEachObjectData) and their own records name. The entries that modules have in
// the undo list are asked by kMsgUndoCountReferences.
constexpr uint32_t kNotifyCountAttributeRefs = 0x2c000023; // AttributeCensus
struct AttributeCensus {
    int32_t* lineStyles; // counts by reference
    int32_t* fills;      // also of pens
    int32_t limit;       // a reference that isn't below it is no attribute

    void AddLineStyle(AttributeRef lineStyle) const { Add(lineStyles, lineStyle); }
    void AddFill(AttributeRef fill) const { Add(fills, fill); }

private:
    void Add(int32_t* counts, AttributeRef attribute) const {
        if (attribute.value > 0 && attribute.value < limit) ++counts[attribute.value];
    }
};

// The host's present fill (0) or pen (1) changed.
constexpr uint32_t kNotifyCurrentPaintChanged = 0x2a000002;
struct CurrentPaintParams {
    int32_t isPen;
};

// To the owner of an object of kind 52: the object got another pen, fill or line style, as its header says.
// ToolCall.auxData points to the new attribute.
constexpr uint32_t kMsgAttributePenChanged = 200;
constexpr uint32_t kMsgAttributeFillChanged = 201;
constexpr uint32_t kMsgAttributeLineStyleChanged = 202;

// A text attribute is applied to an object with a text of its own.
constexpr uint32_t kMsgApplyTextStyle = 71;
struct ApplyTextStyleParams {
    ObjectRef object;
    int16_t kind; // 0 font, style and size, 1 style, 3 size, 4 font; + 0x40 with the current text attributes
    struct {
        int16_t font;
        uint8_t style;
        uint8_t adds; // the style is added instead of replacing
        int16_t size;
        uint8_t reserved[34];
    } attributes;
};
static_assert(sizeof(ApplyTextStyleParams::attributes) == 40);

// Asks the module of named inks for a colour by its name.
constexpr uint32_t kMsgResolveNamedColor = 0xb000022;
struct NamedColorParams {
    char name[256];
    ColorSpec color;
    bool isKnown;
};

// To a running tracker: the user dropped a colour on the document.
constexpr uint32_t kMsgTrackerColorDrop = 0x30000d7;
struct TrackerColorDropParams {
    ShortPoint viewPoint;
    uint32_t kind;
    ColorSpec color;
    bool wasTaken;
};

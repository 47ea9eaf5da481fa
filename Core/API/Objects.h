// Objects of a document: making, copying and deleting them, their kind, data and flags.
//
// A new object is made in steps: NewObject, SetObjectKind, then SetObjectFrame or the data, and its
// attributes. It lies on top of the current layer; InsertGroupMember or InsertObjectAtPlace take it
// elsewhere. Copies, groups and what is made from other objects lie nowhere at first and belong to their
// maker, until InsertObject or one of those hands them over.
//
// What an object's shape is stands in ObjectGeometry.h, groups and lists in ObjectGroups.h, the selection in
// ObjectSelection.h, drawing in ObjectDrawing.h, and the messages to owners of objects in ObjectMessages.h.
#pragma once

#include "Core/API/Layers.h"
#include "Core/API/Links.h"
#include "Core/API/ObjectGroups.h"
#include "Core/API/Types.h"

// Kinds of object; stored in documents. 100 more hides an object from display and picking for a while.
constexpr int16_t kObjKindText = 2;
constexpr int16_t kObjKindLine = 3;
constexpr int16_t kObjKindRect = 4;
constexpr int16_t kObjKindRoundRect = 5;
constexpr int16_t kObjKindOval = 6;
constexpr int16_t kObjKindArc = 7;
constexpr int16_t kObjKindPolygon = 9;
constexpr int16_t kObjKindBezier = 10;
constexpr int16_t kObjKindPicture = 18;
constexpr int16_t kObjKindMetafile = 19;
constexpr int16_t kObjKindComposite = 20; // objects in one: members, but drawn and edited as one
constexpr int16_t kObjKindTool = 52;      // served by the module that owns it; also images (owner 'pobj')
constexpr int16_t kObjKindGroup = 99;
constexpr int16_t kObjKindDeleted = 100;
constexpr int16_t kObjKindHidden = 100; // added to a kind

constexpr OwnerCode kOwnerPaint = FourCC("pobj");

// ObjectHeader.flags.
constexpr uint32_t kObjectLocked = 0x2;
constexpr uint32_t kObjectNotPrinted = 0x4;
constexpr uint32_t kObjectHelper = 0x8; // passed over by exports and searches, such as the path of a text
constexpr uint32_t kObjectNotSelectable = 0x20;
constexpr uint32_t kObjectSpread = 0x200;
constexpr uint32_t kObjectChoke = 0x800;
constexpr uint32_t kObjectForeign = 0x2000; // not transformable, refused by most tools
constexpr uint32_t kObjectOverprint = 0x4400;
constexpr uint32_t kObjectEdited = 0x8000; // not drawn, since an editor shows it
constexpr uint32_t kObjectHiddenPath = 0x18000;

// The part of an object that modules read and write in place. The attributes count as references of the
// object: who puts one in retains it and releases the one before.
struct ObjectHeader {
    FixedRect localBounds;
    int16_t kind;
    uint32_t flags;
    AttributeRef fill, pen, lineStyle;
};

// Values that GetObjectInfo and SetObjectInfo know by a number.
constexpr int32_t kInfoDataSize = 1;
constexpr int32_t kInfoOwner = 32;    // OwnerCode of a kObjKindTool object
constexpr int32_t kInfoFirst = 512;   // arc: sweep; rounded rectangle: vertical radius; text: fits its text
constexpr int32_t kInfoSecond = 1024; // arc: start; rounded rectangle: horizontal radius
constexpr int32_t kInfoRotationV = 0x80000; // how far the centre of rotation lies from the centre
constexpr int32_t kInfoRotationH = 0x100000;
constexpr int32_t kInfoStyle = 0x200000;     // AttributeRef of the object style it follows
constexpr int32_t kInfoStyleMask = 0x400000; // kStyle...: what it took from the style

// What ApplyObjectOperation keeps for undo, and reports to those who are linked with the objects.
constexpr int16_t kOperationDelete = 4;
constexpr int16_t kOperationNew = 5;
constexpr int16_t kOperationMove = 6;
constexpr int16_t kOperationResize = 30;
constexpr int16_t kOperationFill = 31;
constexpr int16_t kOperationPen = 32;
constexpr int16_t kOperationOutput = 33; // the flags for printing
constexpr int16_t kOperationLayer = 34;
constexpr int16_t kOperationRotate = 35;
constexpr int16_t kOperationTransform = 36;
constexpr int16_t kOperationGeometry = 37;
constexpr int16_t kOperationLineStyle = 44;
constexpr int16_t kOperationStyle = 45;
constexpr int16_t kOperationText = 57;

// Data of an object whose owner keeps a second record with it, such as the envelope that distorts it.
using ToolDataRef = Reference<struct ToolDataKind>; // 0 for none
using ObjectDataVisitor = void (*)(const void* data, int32_t size, void* context);

struct SavedObjectInfo {
    int32_t size;        // of the block
    int32_t objectCount; // members and all
    int32_t kind;
};

struct ObjectProcs {
    // An empty object on top of the current layer, with the current fill, pen and line style. -1 without
    // memory.
    ObjectRef (*NewObject)();

    // Gives an object its kind and the data that the kind begins with.
    Status (*SetObjectKind)(int16_t kind, ObjectRef object);

    // A group without members that lies nowhere.
    ObjectRef (*NewGroupObject)();

    // The kind as stored: above 100 while the object is hidden. The selection is a group.
    int16_t (*GetObjectKind)(ObjectRef object);

    // Changes the kind and leaves the data as it is.
    void (*ChangeObjectKind)(ObjectRef object, int16_t kind);

    // Puts an object on top of the current layer, which owns it then. A text also becomes the edited text,
    // and one that lies there already only that. -1 when it fails.
    int16_t (*InsertObject)(ObjectRef object);

    // Deletes an object with its members and data at once, wherever it lies.
    void (*DisposeObject)(ObjectRef object);

    // Takes an object out of the document so that undo can bring it back; inside an open change.
    Status (*DeleteObject)(ObjectRef object);

    // A full copy with attributes and members that lies nowhere; -1 without memory. Owners complete their
    // copies at kMsgObjectCopied.
    ObjectRef (*DuplicateObject)(ObjectRef object);

    // An object with all that it uses, as a block that can be stored; null on failure. The caller frees it.
    Status (*SerializeObject)(ObjectRef object, AnyBlock* result);

    // The object of such a block, which may come unchecked from a file; -1 when it holds none.
    ObjectRef (*DeserializeObject)(AnyBlock saved);

    // The same on top of the current layer, fitted to a rectangle.
    ObjectRef (*NewObjectFromData)(AnyBlock saved, const FixedRect* bounds);

    // Checks such a block that comes from a machine of the other byte order; they are alike on all. 0 when it
    // is damaged.
    bool (*SwapObjectBlockBytes)(AnyBlock saved);

    // What such a block holds; zeros when it is damaged.
    void (*GetSavedObjectInfo)(AnyBlock saved, SavedObjectInfo* info);

    // The object's own data. The address holds while the object is locked, and until its data is set or
    // resized.
    void* (*GetObjectData)(ObjectRef object);
    Status (*GetObjectDataSize)(ObjectRef object, int32_t* size);

    // Copies the data; the caller keeps its own. A line takes 16 bytes (its two points), polygons and Bezier
    // paths a PointList. The bounds follow from it. Negative on failure.
    int32_t (*SetObjectPrivateData)(ObjectRef object, const void* data, int32_t size);

    // Keeps the bytes there are; new ones are zero. Fails while the data is locked.
    int32_t (*ResizeObjectData)(ObjectRef object, int32_t size);

    // Keep an object's data in place. They nest. LockObject answers the data, null when there is none.
    void* (*LockObject)(ObjectRef object);
    void (*UnlockObject)(ObjectRef object);

    // A property by its number, kInfo...; 0 for one the object doesn't have.
    int32_t (*GetObjectInfo)(ObjectRef object, int32_t property);
    void (*SetObjectInfo)(ObjectRef object, int32_t value, int32_t property);

    // The address holds as long as the object exists. Null for what is no object.
    ObjectHeader* (*GetObjectHeader)(ObjectRef object);
    uint32_t (*GetObjectFlags)(ObjectRef object);
    void (*SetObjectFlags)(ObjectRef object, uint32_t flags);

    // The name that the user gave. The text is cut to size - 1 characters; 0 when there is none.
    bool (*GetObjectName)(ObjectRef object, char* name, int32_t size);
    void (*SetObjectName)(ObjectRef object, const char* name);

    // Locked objects can be selected, but not changed. For a group, or kSelection, any locked member counts.
    bool (*IsObjectLocked)(ObjectRef object);

    // Whether an object can't be edited: it, a group around it or its layer is locked.
    bool (*IsObjectEditLocked)(ObjectRef object);

    // Whether an object is drawn: neither hidden nor on an invisible layer.
    bool (*IsObjectShown)(ObjectRef object);
    bool (*IsObjectSelectable)(ObjectRef object);

    // Kinds of object that many tools leave alone.
    bool (*IsCompositeObject)(ObjectRef object);
    bool (*IsClippingPath)(ObjectRef object);
    bool (*IsRasterObject)(ObjectRef object);
    bool (*IsLensObject)(ObjectRef object);
    bool (*IsLiveEffectObject)(ObjectRef object);

    // Lets an object be drawn only within the outline of another one, which may lie anywhere; -1 for none.
    Status (*SetClipPathObject)(ObjectRef object, ObjectRef path);
    ObjectRef (*GetClipPathObject)(ObjectRef object);

    // The place in the drawing order, from 1 at the bottom of its layer or group; 0 when it lies nowhere. A
    // position beyond the last is the top.
    int32_t (*GetObjectStackIndex)(ObjectRef object);
    void (*SetObjectStackIndex)(ObjectRef object, int32_t position);

    // Keeps the present state of objects for undo before they change, or a new one after it was made:
    // kOperation... . A list of 0 is the selection.
    Status (*ApplyObjectOperation)(int16_t operation, ObjectList* list);

    // Works out again what depends on an object's data or members: its bounds, its text, the groups around
    // it. Owners are called back. With `redraws` its area is marked too.
    void (*RecalculateObject)(ObjectRef object, bool redraws);

    // Reports a finished change (kOperation..., 0 for any) to those who are linked with the object.
    void (*ReportObjectOperation)(ObjectRef object, int16_t operation);
    void (*MarkObjectChanged)(ObjectRef object, int16_t operation);

    // Bracket around a change of the object's record: 1 before it, 0 after it.
    void (*NotifyObjectChange)(ObjectRef object, bool isBefore);

    // Hands an object that a module made, or that replaced another, over to the links and palettes.
    void (*NoteNewObject)(ObjectRef object);

    // An object that is being edited isn't drawn with the others.
    void (*BeginObjectEdit)(ObjectRef object);
    void (*EndObjectEdit)(ObjectRef object, bool redraws);
    void (*PrepareObjectForEditing)(ObjectRef object);

    // Marks the object's area, or the selection's, for redraw.
    void (*InvalidateObject)(ObjectRef object, bool withHandles);

    // Sends a message to the module that owns the object; 0 when nobody does.
    int32_t (*SendObjectMessage)(ObjectRef object, uint32_t message, void* params);

    // Turns an object of a module into plain ones; -1 when its owner can't.
    Status (*ExpandToolObject)(ObjectRef object, ObjectRef* plain);

    // Turns any object into paths, each of which is reported with kNotifyPathConverted; -1 when it has none.
    ObjectRef (*ConvertToPaths)(ObjectRef object);

    // A temporary path of any shape, to be disposed of by the caller; -1 when it has none.
    ObjectRef (*MakePathCopy)(ObjectRef object);

    // A second record with an object, of the module that owns it; the data is copied.
    bool (*HasObjectToolData)(ObjectRef object);
    Status (*AttachToolData)(ObjectRef object, OwnerCode owner, const void* data, int32_t size);
    ToolDataRef (*GetObjectToolData)(ObjectRef object);
    OwnerCode (*GetToolDataOwner)(ToolDataRef data);
    void* (*GetToolDataPointer)(ToolDataRef data);

    // Takes the record away and answers the original that was chained to the object, -1 for none.
    ObjectRef (*RemoveToolData)(ObjectRef object);

    // Visits every object of the current document, members of groups included. A kind of 0 takes all kinds.
    int32_t (*ForEachObject)(ObjectVisitor visit, void* data, int16_t kind);

    // Visits the data of all objects of an owner, whatever their document: also of deleted ones, and the
    // copies that undo keeps.
    void (*ForEachObjectData)(OwnerCode owner, ObjectDataVisitor visit, void* context);

    // The new reference of an object that was read or pasted; -1 when it didn't come along.
    ObjectRef (*MapObjectReference)(ObjectMapRef map, ObjectRef object);
};

struct ObjectGlobals {
    int16_t internalChangeFlag; // 1 while a module changes objects for its own purposes
    int16_t resizeMode;         // 3 lets a resize scale texts too, 0 and 1 bracket changes of bounds
};

// The "KTR ZV Object Suite", version 1.
struct ObjectSuite {
    // A line, rectangle, rounded rectangle or oval with its frame, at a place of the document; -1 when it
    // fails. A place of null leaves it lying nowhere.
    ObjectRef (*NewShapeObject)(int16_t kind, const FixedRect* frame, const ObjectPlace* place);
};

// The "KTR ZV ObjectAttribute Suite", version 1: an object whose fill makes another one transparent.
struct ObjectAttributeSuite {
    // Makes a rectangle that can become the mask; -1 without memory.
    ObjectRef (*NewMaskObject)(ObjectRef object, const FixedRect* bounds);

    // The object takes the mask over, in place of the one it had.
    Status (*AttachMaskObject)(ObjectRef object, ObjectRef mask);
    void (*RemoveMaskObject)(ObjectRef object);

    // -1 when there is none.
    ObjectRef (*GetMaskObject)(ObjectRef object);

    // Called after an object got a gradient with transparent stops as its fill (0) or pen (1).
    Status (*RefreshTransparency)(ObjectRef object, int16_t which);
};

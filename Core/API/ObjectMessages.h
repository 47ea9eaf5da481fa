// Messages to the modules that own objects of kind kObjKindTool. An owner answers 1 for what it has served;
// what it doesn't answer, the host does itself.
#pragma once

#include "Core/API/Colors.h"
#include "Core/API/ObjectGroups.h"

// Draw an object inside the host's drawing of it: its interior, then its outline.
constexpr uint32_t kMsgDrawObjectFrame = 0;
constexpr uint32_t kMsgDrawObjectFill = 1;
struct DrawObjectParams {
    FixedRect bounds;
    ObjectRef object;
};

// An object was moved or resized, by itself or with its group. The owner fits its data, while the object
// still has its old frame, and may correct the new one.
constexpr uint32_t kMsgResizeObject = 3;
struct ResizeObjectParams {
    ObjectRef object;
    FixedRect* bounds;
};

// The pointer is over an object of the owner.
constexpr uint32_t kMsgSetObjectCursor = 5;

// Handles of the owner's own: drawing them, finding one under a point of the page (its code, or -1), and a
// drag that the owner runs itself.
constexpr uint32_t kMsgHitTestHandle = 56;
constexpr uint32_t kMsgTrackHandle = 57;
constexpr uint32_t kMsgDrawObjectHandles = 76;
struct HandleParams {
    ObjectRef object;
    ZVFixedPoint point;
    int16_t handle;
};

// The outline of an object. The host frees the block.
constexpr uint32_t kMsgGetObjectPolygon = 64;
struct ObjectPolygonParams {
    ObjectRef object;
    int16_t kind; // out: 1 one polygon, 3 a Bezier path
    Block<PointList> points;
    Status status;
};

// A click with the arrow tool; ToolCall.auxData points to the ShortPoint in the view. 1 when the owner took
// it.
constexpr uint32_t kMsgArrowClickObject = 153;

// The owner of tool data distorts points of the outline in place, four for each segment.
constexpr uint32_t kMsgMapObjectPoints = 164;
struct MapPointsParams {
    ObjectRef object;
    ZVFixedPoint* points;
    int32_t segmentCount;
    bool wasMapped;
};

// Data of the other byte order: tool data (params), an object's own (params is the object), or a stored
// record before an object has it.
constexpr uint32_t kMsgSwapToolData = 193;
constexpr uint32_t kMsgSwapObjectBytes = 227;
constexpr uint32_t kMsgSwapObjectData = 0x1d000010;
struct SwapDataParams {
    void* data;
    int32_t size;
};

// Layer toggles of an object that a module keeps a partner for.
constexpr uint32_t kMsgLayerObjectSet = 254;
constexpr uint32_t kMsgLayerObjectCleared = 255;
constexpr uint32_t kNotifyLayerObjectSet = 0x2c00002e;

// The owner reports each colour and each font that an object uses; a result other than 0 ends the walk.
constexpr uint32_t kMsgListObjectResources = 260;
struct ListResourcesParams {
    ObjectRef object;
    int16_t (*colorProcedure)(void* data, const ColorSpec* color, const char* inkName);
    int16_t (*fontProcedure)(void* data, int16_t font);
    void* data;
};

// A transformation was applied to an object, whose matrix has it now. The owner may work the matrix into its
// data and take it away.
constexpr uint32_t kMsgTransformObject = 0xb000003;
struct TransformObjectParams {
    ObjectRef object;
    const Matrix* matrix;
};

// A double click, or the edit command.
constexpr uint32_t kMsgEditObject = 0x300000b;
constexpr uint32_t kMsgEditObjectAlt = 0x300003e;
struct EditObjectParams {
    ObjectRef object;
};

// Whether a point of the page hits an object.
constexpr uint32_t kMsgHitTestObject = 0x1d000001;
struct HitTestObjectParams {
    ZVFixedPoint point;
    ObjectRef object;
    bool wasAnswered;
    bool isHit;
};

// An object's record in a document: written, read into an object that has its kind and frame, or drawn from
// the stream without an object.
constexpr uint32_t kMsgWriteObjectData = 0x1d000002;
constexpr uint32_t kMsgReadObjectData = 0x1d000003;
constexpr uint32_t kMsgDrawObjectData = 0x1d000004;
constexpr uint32_t kMsgPrepareObjectWrite =
    0x1d00000c; // before all are written, while attributes have indexes
struct ObjectDataParams {
    ObjectRef object;
    int32_t size; // of the record in the stream
    StreamRef stream;
    FixedRect area; // to draw in
    Status status;
};

// An object was copied with its data; the owner completes the copy.
constexpr uint32_t kMsgObjectCopied = 0x1d000005;
struct ObjectCopiedParams {
    ObjectRef source;
    ObjectRef copy;
    bool wasAnswered;
};

// The object's data goes; references to attributes in it are released.
constexpr uint32_t kMsgReleaseObjectData = 0x1d000006;

// The area in which an object draws.
constexpr uint32_t kMsgGetObjectBounds = 0x1d000009;
constexpr uint32_t kMsgGetObjectPlacedBounds = 0x1d00000a;
struct ObjectBoundsParams {
    ObjectRef object;
    FixedRect bounds;
};

// What the user calls this kind of object.
constexpr uint32_t kMsgGetObjectTypeName = 0x1d00000b;
struct ObjectTypeNameParams {
    ObjectRef object;
    char name[255];
    bool wasAnswered;
};

// Turning an object into plain ones: doing it, and whether it can be done.
constexpr uint32_t kMsgConvertObject = 0x1d000016;
constexpr uint32_t kMsgCanConvertObject = 0x1d000017;
struct ConvertObjectParams {
    ObjectRef object;
    ObjectRef result;
    bool wasAnswered;
};

// Before a resize the owner keeps the old bounds; -1 lets it forget them.
constexpr uint32_t kMsgPrepareObjectResize = 0x1d000020;

// A drag of one of the host's handles, which the owner may run itself.
constexpr uint32_t kMsgDragObjectHandle = 0x1d000021;
struct DragHandleParams {
    ObjectRef object;
    int16_t handle;
    int16_t flags;
    int32_t state;
    bool wasAnswered;
};

// A text flows around an object: the rectangle to keep free, and the bracket around drawing it for that.
constexpr uint32_t kMsgGetWrapBounds = 0xb000035;
constexpr uint32_t kMsgWrapDrawBegin = 0xb000036;
constexpr uint32_t kMsgWrapDrawEnd = 0xb000037;
struct WrapBoundsParams {
    ObjectRef object;
    FixedRect bounds;
    int32_t hasBounds;
};

// To a running tracker.
constexpr uint32_t kMsgTrackerSelectionChanged = 0x3000034;
constexpr uint32_t kMsgTrackerObjectWillDraw = 0x30000d1;
constexpr uint32_t kMsgTrackerObjectDrawn = 0x30000d2;

// Notifications.

// Whether an object, or the selection, may be changed. A listener sets the answer to 0 to forbid it.
constexpr uint32_t kNotifyMayChangeObject = 0xb00002f;
struct MayChangeParams {
    ObjectRef object;
    int16_t* answer;
};

// An object became a path. A listener may change and resize its points: Block<PointList>*.
constexpr uint32_t kNotifyPathConverted = 0x2c0000f0;

// An operation on a list of objects, null for the selection.
constexpr uint32_t kNotifyObjectListOperation = 0x2c000032;
struct ObjectListOperationParams {
    bool isFinished;
    int16_t operation;
    ObjectList* list;
};

// To modules outside the system, for which the host answers that they aren't loaded: joining paths ('COMB'),
// linked documents ('OLE2') and placed illustrations ('EGIN').
constexpr uint32_t kMsgCombinePaths = 0xb000033;
struct CombinePathsParams {
    int32_t operation; // 3 union, 4 intersection, 10 division
    int32_t inputCount;
    Block<Block<PointList>> inputs;
    Block<int32_t> tags;
    int32_t pieceCount;
    AnyBlock pieces;
    AnyBlock pieceTags;
    int32_t status;
};
constexpr uint32_t kMsgConvertOleObject = 0xb000021;
struct ConvertOleObjectParams {
    ObjectRef result;
    const void* data;
    int32_t size;
    FixedRect bounds;
    Status status;
};
constexpr uint32_t kMsgConvertPlacedIllustration = 241;
constexpr uint32_t kMsgConvertMacroSet = 0xb000020;
struct ConvertMacroSetParams {
    int32_t arguments[3];
    uint8_t flag;
    int16_t result;
};

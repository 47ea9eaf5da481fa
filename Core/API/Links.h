// Links between objects.
//
// A link ties objects together for a module, which gets a message when one of them changes, and may carry
// data of the module's own. It is stored with the document and survives copying. Its flag word tells which
// messages the owner wants: they are the low bits of the message codes.
//
// Moves that the module makes itself are reported too; it deactivates the link meanwhile.
#pragma once

#include "Core/API/Types.h"

using LinkRef = Reference<struct LinkKind>; // -1 and 0 for none
constexpr LinkRef kNoLink{-1};

// Old and new references of objects that were read or pasted.
using ObjectMapRef = Reference<struct ObjectMapKind>;

// Message bits and codes. The messages about a drag come three times: at its begin, while it goes on and at
// its end.
constexpr uint32_t kLinkMessages = 0x6000000;
constexpr uint32_t kMsgObjectChangeBegin = 0x6000001; // a move
constexpr uint32_t kMsgObjectChangeTrack = 0x6000002;
constexpr uint32_t kMsgObjectChangeEnd = 0x6000004;
constexpr uint32_t kMsgObjectsDuplicated = 0x6000008;
constexpr uint32_t kMsgObjectReshapeBegin = 0x6000010; // a resize
constexpr uint32_t kMsgObjectReshapeTrack = 0x6000020;
constexpr uint32_t kMsgObjectReshapeEnd = 0x6000040;
constexpr uint32_t kMsgLinkedObjectEdited = 0x6000080;
constexpr uint32_t kMsgLinkedObjectRemoved = 0x6000100; // taken out of the document, or put back
constexpr uint32_t kMsgLinkedObjectDisposed = 0x6000200;
constexpr uint32_t kMsgLinkedObjectOperation = 0x6000400;
constexpr uint32_t kMsgLinkedObjectSelected = 0x6010000;
constexpr uint32_t kMsgLinkedObjectChanged = 0x6100000;
constexpr uint32_t kMsgLinkedObjectsExchanged = 0x6400000;
struct LinkMessageParams {
    LinkRef link;
    int16_t key;
    uint16_t isReal;  // 0 while only feedback is drawn
    ObjectRef object; // what changed; for moves and resizes also the selection or a group that holds it

    // Moves and resizes: where the object is at the begin; then where it goes, which the owner may correct.
    // It isn't there yet when the end is reported; kMsgLinkedObjectOperation follows when it is.
    FixedRect* bounds;
    int32_t pairCount;
    const struct ObjectPair* pairs; // copies
    int16_t operation;              // kOperation...
    bool isPresent; // kMsgLinkedObjectRemoved: the object is back in the document or entered a group
    bool isSelected;
    ObjectRef other; // the group that the object entered, or the object that takes its place
};
struct ObjectPair {
    ObjectRef original, copy;
};

// A link of a document that was read or pasted is there again; its data may name objects by old references.
constexpr uint32_t kMsgObjectLinkRead = 0x1d000007;
struct ObjectLinkReadParams {
    LinkRef link;
    ObjectMapRef map;
    int32_t pairCount;
    const ObjectPair* pairs; // old and new references
};

// A link's data (params) has the other byte order.
constexpr uint32_t kMsgSwapLinkData = 228;

// Notifications.
constexpr uint32_t kNotifyObjectLinkDisposed = 0x6020000; // LinkRef*

// A connector was rebuilt by a reader; its module joins it to its objects again.
constexpr uint32_t kNotifyRelinkConnector = 0xb00001b;
struct RelinkConnectorParams {
    ObjectRef connector;
    ObjectRef start, end;
    uint8_t succeeded;
};

// Asks the links module for the URLs of an object. The blocks that come back belong to the caller.
constexpr uint32_t kMsgCallUrlTool = 0xb000023;
struct UrlToolParams {
    ObjectRef object;
    AnyBlock urls;
    AnyBlock areas;
    int16_t status;    // other than 0: no blocks
    int32_t operation; // in; the number of links comes back
    AnyBlock more;
    int32_t wantsAreas;
};

// Objects joined by a connector, in a table that the host keeps for the connector module.
struct ConnectorLinkEntry {
    int16_t anchorA, anchorB; // where on each object
    int16_t flexible;
    int16_t reserved;
    ObjectRef objectA, objectB;
    int32_t generation; // how many links away from the objects asked about, from 1
};
static_assert(sizeof(ConnectorLinkEntry) == 20);
using LinkTableRef = Reference<struct LinkTableKind>; // 0 for none

struct LinkProcs {
    // Ties objects together; the data is copied (null for none). `key` tells the owner's links apart. -1
    // without memory.
    LinkRef (*NewObjectLink)(int32_t count, const ObjectRef* objects, OwnerCode owner, uint32_t flags,
                             AnyBlock data, int16_t key);
    bool (*AddToObjectLink)(LinkRef link, int32_t count, const ObjectRef* objects);
    void (*RemoveFromObjectLink)(LinkRef link, int32_t count, const ObjectRef* objects);

    // Dissolves a link with its data, at once.
    void (*RemoveObjectLink)(LinkRef link);

    // An inactive link stays, but reports nothing.
    void (*DeactivateObjectLink)(LinkRef link);
    void (*ActivateObjectLink)(LinkRef link);
    bool (*IsObjectLinkActive)(LinkRef link);

    OwnerCode (*GetObjectLinkOwner)(LinkRef link);
    int16_t (*GetObjectLinkKey)(LinkRef link);

    // The members in the order in which they were given, from 0; -1 when there is no such member.
    int32_t (*CountObjectLinkMembers)(LinkRef link);
    ObjectRef (*GetObjectLinkMember)(LinkRef link, int32_t index);

    // A link's own data, to be written in place. It may move when any is resized.
    void* (*GetObjectLinkData)(LinkRef link);
    int32_t (*GetObjectLinkDataSize)(LinkRef link);
    Status (*ResizeObjectLinkData)(LinkRef link, int32_t size);

    // The links an object takes part in, from 0.
    int32_t (*CountObjectLinks)(ObjectRef object);
    LinkRef (*GetNthObjectLink)(ObjectRef object, int32_t index);

    // The link of an owner and key that an object takes part in; -1 for none.
    LinkRef (*FindObjectLink)(ObjectRef object, OwnerCode owner, int16_t key);

    // Moves an object's links to the one that replaces it, which takes its place as a member.
    void (*TransferObjectLinks)(ObjectRef from, ObjectRef to);

    // One-way references: the next frame of a text, or the original that a converted object was made from. -1
    // for none, which also takes the reference away.
    ObjectRef (*GetNextObject)(ObjectRef object);
    void (*SetNextObject)(ObjectRef object, ObjectRef next);

    // The document's link of objects that texts keep away from, -1 while there is none, and how an object
    // joins it.
    LinkRef (*GetRepelLink)();
    Status (*AddRepelObject)(ObjectRef object, LinkRef* standOff);

    // The table of connectors. An entry is refused when it is there already.
    LinkTableRef (*NewConnectorLinkTable)();
    void (*DisposeConnectorLinkTable)(LinkTableRef table);
    bool (*AddConnectorLink)(const ConnectorLinkEntry* entry, LinkTableRef table);
    bool (*HasConnectorLinks)(ObjectRef object, LinkTableRef table);

    // All entries that reach the objects of a list, through others too, the nearest first. Each is turned so
    // that its objectA is in the list or stands in an entry before it. The caller frees the block; null when
    // there are none.
    Block<ConnectorLinkEntry> (*CollectConnectorLinks)(const struct ObjectList* list, LinkTableRef table,
                                                       int32_t* count);

    // Set an object's entries aside while it is deleted, bring them back, or drop them for good.
    bool (*DetachConnectorLinks)(ObjectRef object, LinkTableRef table);
    bool (*ReattachConnectorLinks)(ObjectRef object, LinkTableRef table);
    void (*ForgetConnectorLinks)(ObjectRef object, LinkTableRef table);

    // Lets two objects change places in the table.
    Status (*ExchangeLinkedObjects)(LinkTableRef table, ObjectRef first, ObjectRef second);

    // The table in a document's stream; a size of 0 when there is nothing to write.
    int32_t (*GetConnectorLinksSize)(LinkTableRef table);
    Status (*WriteConnectorLinks)(LinkTableRef table, StreamRef stream);
    Status (*ReadConnectorLinks)(LinkTableRef table, StreamRef stream);
    void (*SwapConnectorLinks)(LinkTableRef table);
};

struct LinkGlobals {
    int16_t changeTrackingOff; // messages about changes are ignored while it isn't 0
};

// The modules themselves: registry, messages and notifications, listeners, module variables, toolbox, suites.
//
// A module is a record in the host's list; its index there is its toolIndex. Smaller things that get messages
// are all listeners: a toolbox tool, a tracker, a deferred call, an undo entry. Each has a handler, a data
// block of its own, and goes with DisposeListener.
#pragma once

#include "Core/API/HostServices.h"
#include "Core/API/Types.h"
#include "Platform/Windows/Types.h"

// Messages that a module gets about itself, in ToolCall.message.
constexpr uint32_t kMsgInstall = 7;       // register everything; answers a status
constexpr uint32_t kMsgUninstall = 8;     // free what the module keeps; its registrations go by themselves
constexpr uint32_t kMsgPurgeMemory = 55;  // free what can be made again
constexpr uint32_t kMsgAppStarted = 199;  // all modules are installed and the preferences are read
constexpr uint32_t kMsgAddSuites = 232;   // before kMsgInstall: publish suites
constexpr uint32_t kMsgAppQuitting = 234; // windows and preferences still stand
constexpr uint32_t kMsgReloadSuites = 0xb000024; // put the real suite tables back
constexpr uint32_t kMsgUnloadSuites = 0xb000025; // put tables without operations in their place

// Asks for the entry of a plug-in that the module registered; an id it doesn't serve leaves the entry as it
// was.
constexpr uint32_t kMsgGetPluginEntry = 0x5000005;
struct PluginEntryRequest {
    int32_t propertyListId;
    FARPROC entry; // set by the module; the caller knows its type
};

// Messages that a listener gets about itself.
constexpr uint32_t kMsgHandlerInit = 0x2001386; // made; params is its data block, which the maker fills later
constexpr uint32_t kMsgHandlerDispose = 0x2001389; // about to go
constexpr uint32_t kMsgDeferredCallDue = 198;      // its data is read with GetListenerData

// The events of a toolbox tool. The record at params stands at each; its handler answers 1 when it took the
// event.
constexpr uint32_t kMsgToolOptions = 0x3000002;      // the user asks for the tool's options
constexpr uint32_t kMsgToolAdjustCursor = 0x3000004; // ToolPointer
constexpr uint32_t kMsgToolMouseDown = 0x3000005;    // ToolPointer; the handler may track the whole drag
constexpr uint32_t kMsgToolSelect = 0x3000006;       // ToolSelection
constexpr uint32_t kMsgToolDeselect = 0x3000007;     // ToolSelection
constexpr uint32_t kMsgToolKey = 0x3000008;          // ToolKey
constexpr uint32_t kMsgToolDoubleClick = 0x3000009;  // ToolPointer
constexpr uint32_t kMsgToolContextClick = 0x300000a; // ToolPointer, with the point in the view
constexpr uint32_t kMsgToolClickSelectAll = 0x300000c;
constexpr uint32_t kMsgShowToolHelp = 0x300000d;      // answer with ShowHelpText(text, 3)
constexpr uint32_t kMsgToolRefreshCursor = 0x300000f; // set the cursor anew where the mouse is
constexpr uint32_t kMsgToolPointerMoved = 0x3000010;  // ToolPointer
constexpr uint32_t kMsgToolShowName = 0x3000015;      // answer with ShowHelpText(name, 1) and ("", 2)
constexpr uint32_t kMsgGetToolStatusText = 0x3000016; // ToolStatusText
constexpr uint32_t kMsgToolObjectCreated = 0x300001a; // ToolObjectCreated

struct ToolPointer {
    Fixed h, v; // document point, horizontal first
    int16_t modifiers;
    int16_t unused10;
    ZVFixedPoint point;   // the same point, vertical first
    ObjectRef object;     // the object under it, -1 when none
    ShortPoint viewPoint; // in pixels of the view
};
struct ToolSelection {
    ListenerRef tool; // the tool before, or for kMsgToolDeselect the next one
    uint8_t accepted; // set to 0 by a tool that can't be chosen now
};
struct ToolKey {
    int16_t modifiers;
    int16_t character; // code page 1252, see the editor's key codes in Input.h
    int16_t unused4;
    int16_t code; // see kKeyCancel and its like in Input.h
    uint32_t unused8;
    Fixed h, v; // the pointer's document point
};
struct ToolStatusText {
    char* text;      // where to write it, with its terminating zero
    int32_t size;    // room there; a longer text isn't written
    uint8_t written; // set to 1 by the tool
};
struct ToolObjectCreated {
    ObjectRef object; // a receiver refuses the object by setting -1
    int32_t unused4[3];
    int16_t isNew;
};

// Module calls that other modules answer stand in the header of their subject.

// The host's record of one loaded module, in an array at HostGlobals.toolRecords indexed by tool index.
struct ToolRecord {
    uint32_t unused0[2];
    uint32_t toolFlags; // see kToolInstalled and its like
    uint32_t unused12[5];
    AnyBlock privateData; // other modules may read and write it too
    uint8_t unused36[252];
};
static_assert(sizeof(ToolRecord) == 288 && offsetof(ToolRecord, privateData) == 32);

constexpr uint32_t kToolInstalled = 0x10000000;

// What the data block of every toolbox tool begins with; the module's own fields follow.
struct ToolHeader {
    uint32_t unused0[2];
    int16_t toolIndex; // of the module
    int16_t unused10;
    OwnerCode code;
    int16_t objectKind; // the kind of object that the tool makes
    uint8_t flags[2];
    int16_t resourceId; // of the toolbox picture, cursors, menu and options dialog
    int16_t unused22;
    int32_t value; // given at registration: a variant, a text id or a menu id, as the module likes
    uint32_t unused28[2];
};
static_assert(sizeof(ToolHeader) == 36 && offsetof(ToolHeader, value) == 24);

// A module's procedure for one listener's messages, called by the host directly. Answers 1 when it took the
// message.
using ListenerProc = uint8_t (*)(ListenerRef listener, void* auxData, uint32_t message, void* params);
using QueryCallback = int32_t (*)(void* params);

// A value and a data block that the host keeps for a module, one of each for every document.
using VariableRef = Reference<struct VariableKind>;
using PropertyListRangeRef = Reference<struct PropertyListRangeKind>; // a module's registered property lists
using PluginRef = Reference<struct PluginKind>;

// Number fields that a tool shows in the object specification palette, to make or change objects by values.
struct NumericField {
    double value;
    char label[40];
    double minimum, maximum;
    uint8_t enabled, hidden;
    int32_t unit;
};
struct NumericButton {
    uint8_t present;
    char caption[200];
    uint8_t enabled, hidden;
    int32_t detail;
};
struct NumericEntryRecord {
    char title[200];
    NumericField fields[4];
    NumericButton buttons[2];
    int16_t phase;  // 50 open, 51 update, 52 reply, 53 close
    int32_t detail; // which button was pressed: 14 or 19
    uint8_t unused912[8];
};
static_assert(sizeof(NumericField) == 72 && sizeof(NumericButton) == 208);
static_assert(sizeof(NumericEntryRecord) == 920 && offsetof(NumericEntryRecord, phase) == 904);
constexpr uint32_t kMsgNumericEntry = 189;            // NumericEntryRecord, to the palette's module
constexpr uint32_t kMsgNumericEntryReply = 0x300005c; // NumericEntryRecord*, back to the tool

// The suite broker. A suite is a table of operations with a name and a version, provided by the host or a
// module.
struct BasicSuite {
    // Sets the table and answers 0; -1 and a null table when nobody provides the suite at the moment. The
    // table stays valid until it is released.
    Status (*AcquireSuite)(const char* name, int32_t version, const void** suite);

    // Once for each successful acquire, with the same name and version.
    Status (*ReleaseSuite)(const char* name, int32_t version);

    // For the entries of a table that a module puts in place of a withdrawn suite: answers -1.
    Status (*UndefinedSuiteProc)();
};

struct ToolProcs {
    // Keeps a value between limits. A debug build of the host, which doesn't go with released modules, hands
    // it back as it is.
    int32_t (*DebugValueCheck)(int32_t value, int32_t least, int32_t most, int32_t unused, int32_t unused2);

    // The index of the loaded module with a tool code, -1 when none is loaded. Index 0 is never given to a
    // module.
    int16_t (*FindToolIndex)(OwnerCode code);

    // The host's own record of a loaded module; it may be written.
    ToolRecord* (*GetToolEntry)(int16_t toolIndex);

    // Sends a module a message at once and answers its dispatcher's result; -1 when there is no such module.
    // The module may call back, also into the caller.
    int32_t (*CallTool)(int16_t toolIndex, void* auxData, uint32_t message, void* params);

    // The module's private data block: makes it or changes its size, keeping its contents; new bytes are 0.
    Status (*ResizeToolData)(int16_t toolIndex, int32_t size);

    // The address of that block, null when there is none. It moves when the block is resized.
    void* (*GetToolData)(int16_t toolIndex);

    // A handler wraps a module's procedure; it can serve several listeners and goes with the last of them, or
    // with DisposeHandler when none uses it.
    HandlerRef (*NewHandler)(ListenerProc procedure);
    void (*DisposeHandler)(HandlerRef handler);

    // A listener without handler and data.
    ListenerRef (*NewListener)();
    void (*SetListenerHandler)(ListenerRef listener, HandlerRef handler);
    HandlerRef (*GetListenerHandler)(ListenerRef listener);

    // A listener with its handler and a zeroed data block of a size, which may be 0. Gets kMsgHandlerInit.
    ListenerRef (*NewTracker)(ListenerProc procedure, int32_t dataSize);

    // A listener that passes each notification to a window as message 1166 with the notification in wParam.
    ListenerRef (*NewWindowListener)(HWND window);

    // Ends a listener, tracker, tool, tool group or undo entry with its data, after kMsgHandlerDispose.
    void (*DisposeListener)(ListenerRef listener);

    // Makes the data block, zeroed, or changes its size and keeps the contents.
    Status (*ResizeListenerData)(ListenerRef listener, int32_t size);

    // The data may be written in place; its address holds until it is resized.
    void* (*GetListenerData)(ListenerRef listener);
    int32_t (*GetListenerDataSize)(ListenerRef listener);

    // A notification reaches all listeners that subscribed to it before SendNotification returns, also those
    // of the sender. They may write results into its record.
    bool (*SubscribeListener)(uint32_t notification, ListenerRef listener);
    void (*UnsubscribeListener)(uint32_t notification, ListenerRef listener);
    void (*SendNotification)(uint32_t notification, void* params);

    // Calls the handler once with kMsgDeferredCallDue, after the current call of the host has ended; among
    // waiting calls the lower priority value goes first. The data is copied. What it names may be gone by
    // then.
    ListenerRef (*PostDeferredCall)(HandlerRef handler, const void* data, int32_t size, int32_t priority);
    Status (*AppendDeferredCallData)(ListenerRef pendingCall, const void* data, int32_t size);

    // Lets a listener get the mouse, key and editing events of the current document before the chosen tool
    // does, and before the trackers that run already. False when no document is open or it runs already.
    bool (*StartTracker)(ListenerRef tracker);
    void (*StopTracker)(ListenerRef tracker);
    bool (*IsTrackerRunning)(ListenerRef tracker);

    // Sends an event to the document's trackers, the newest first, and then to the chosen tool, until one
    // takes it. False when none did.
    bool (*SendToolEvent)(uint32_t event, void* params);

    // For a question of the host, such as one about a point, that a module hands back: the callback answers
    // it, with 0 when it declines, too.
    int32_t (*DefaultQueryWithCallback)(QueryCallback callback, void* params);
    int32_t (*DefaultPointQueryWithCallback)(QueryCallback callback, int16_t v, int16_t h, int32_t kind,
                                             void* params);

    // Sends an event to one tool, tracker or undo entry.
    bool (*SendToolMessage)(ListenerRef receiver, uint32_t event, void* params);

    // Variables are found by tool code and key. Making one that exists gives the existing one. Find answers 0
    // when there is none. The value is the current document's, or the application's when none is open.
    VariableRef (*NewModuleVariable)(OwnerCode code, int32_t key, int32_t initialValue);
    VariableRef (*NewModuleDataVariable)(OwnerCode code, int32_t key, int32_t initialValue, int32_t dataSize,
                                         const void* initialData);
    VariableRef (*FindModuleVariable)(OwnerCode code, int32_t key);
    int32_t (*GetVariableValue)(VariableRef variable);
    void (*SetVariableValue)(VariableRef variable, int32_t value);
    void* (*GetVariableData)(VariableRef variable); // written in place

    // Toolbox tools. Their data begins with a ToolHeader, which the module completes; dataSize counts it too.
    // 0 when the tool could not be made.
    ListenerRef (*NewTool)(int16_t toolIndex, int32_t resourceId, ListenerProc procedure, int32_t dataSize);

    // The same for a paint tool, which paints through the plug-in entry of a property list.
    ListenerRef (*NewPaintTool)(int16_t toolIndex, OwnerCode code, int32_t propertyListId,
                                ListenerProc procedure, int32_t dataSize);

    // Makes a tool without data of its own and puts it into a group. The value comes back in its ToolHeader.
    Status (*AddToolboxTool)(int16_t toolIndex, OwnerCode code, OwnerCode group, int32_t resourceId,
                             int32_t value, ListenerProc procedure);

    // The same address as GetListenerData.
    ToolHeader* (*GetToolRecord)(ListenerRef tool);

    // Groups are listeners too. The host has 'xobj', 'line', 'oval', 'text', 'bitm', 'utl2' and 'ObTs'.
    ListenerRef (*NewToolGroup)(OwnerCode code, const char* name);
    ListenerRef (*FindToolGroup)(OwnerCode code);
    bool (*AddSubgroup)(ListenerRef parent, ListenerRef group);
    void (*AddToolToGroup)(ListenerRef group, ListenerRef tool);

    // Places a tool in a group that the toolbox shows as one, from 1, and makes it the one shown.
    void (*SetToolGroupMember)(ListenerRef tool, int32_t place);
    void (*SelectToolInGroup)(ListenerRef tool);

    // A tool by its code, 0 when there is none. The host's own are 'ARRW', 'TEXT', 'BEZI', 'MAGN' and 'HAND'.
    ListenerRef (*FindToolboxTool)(OwnerCode code);
    ListenerRef (*FindToolByKind)(int32_t objectKind);
    ListenerRef (*GetCurrentTool)();
    bool (*IsToolOfKind)(ListenerRef tool, OwnerCode kind); // 'pntg' for paint tools

    // Sends kMsgToolDeselect to the tool before and kMsgToolSelect to the new one before it returns.
    void (*SelectTool)(ListenerRef tool);
    void (*LeaveToolMode)();       // back to 'ARRW'
    bool (*IsToolSelectQuiet)();   // a tool that is being chosen must not raise alerts
    void (*CompleteToolAction)();  // after a tool's work: goes back to 'ARRW' unless the user keeps tools
    bool (*IsContinuousLinking)(); // the user's setting for linking text frames one after the other
    void (*UpdateToolbox)();

    // Number fields for a tool, shown by the object specification palette.
    void (*BeginNumericEntry)(NumericEntryRecord* record);
    void (*EndNumericEntry)(NumericEntryRecord* record);

    // Reads the module's property lists first to last: names, menu places and modes of filters and paint
    // tools. 0 when one is missing or damaged. Ids are unique only within a module.
    PropertyListRangeRef (*RegisterPiplRange)(int16_t toolIndex, int32_t first, int32_t last);
    PluginRef (*FindPluginById)(int32_t propertyListId);

    // The suite broker.
    const BasicSuite* (*GetBasicSuite)();

    // Publishes a suite under a module's tool code; the host copies the table.
    Status (*AddSuite)(OwnerCode code, const char* name, int32_t version, const void* table, int32_t size);

    // Puts another table in place of a published one: one without operations to withdraw the suite, the real
    // one to bring it back. Who holds the suite sees the new operations.
    Status (*ReplaceSuite)(OwnerCode code, const char* name, int32_t version, const void* table,
                           int32_t size);
};

struct ToolGlobals {
    HINSTANCE hostInstance;       // the host's resources; its string table is the fallback of every module's
    uint8_t currentToolInterface; // 0 in a host that is too old for the modules
    Block<ToolRecord> toolRecords;
    HostServices* hostServices;
    int16_t keepsTool; // a tool stays chosen after it made an object
};

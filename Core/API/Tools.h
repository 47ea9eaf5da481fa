// The modules themselves: registry, toolbox, calls, handlers, listeners, variables, suites.
#pragma once

#include "Core/API/Types.h"
#include "Platform/Windows/Types.h"

// Messages that a module gets about itself, in ToolCall.message.
constexpr uint32_t kMsgInstall = 7;

// The host's record of one loaded module, in an array at HostGlobals.toolRecords indexed by tool index.
struct ToolRecord {
    uint32_t unused0[2];
    uint32_t toolFlags;
    uint32_t unused12[5];
    AnyBlock privateData; // other modules may read and write it too
    uint8_t unused36[252];
};
static_assert(sizeof(ToolRecord) == 288 && offsetof(ToolRecord, privateData) == 32);

struct ToolProcs {
    // The index of the loaded module with a tool code, -1 when none is loaded. Index 0 is never given to a
    // module.
    int16_t (*FindToolIndex)(OwnerCode code);

    // The host's own record of a loaded module; it may be written.
    ToolRecord* (*GetToolEntry)(int16_t toolIndex);

    // Sends a module a message at once and answers its dispatcher's result; -1 when there is no such module.
    // The module may call back, also into the caller.
    int32_t (*CallTool)(int16_t toolIndex, void* auxData, uint32_t message, void* params);
};

struct ToolGlobals {
    HINSTANCE hostInstance;       // the host's resources; its string table is the fallback of every module's
    uint8_t currentToolInterface; // 0 in a host that is too old for the modules
    Block<ToolRecord> toolRecords;
};

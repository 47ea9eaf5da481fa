// What the host passes with every call of a module.
#pragma once

#include "Core/API/Types.h"

struct HostGlobals;
struct HostProcs;

struct ToolCall {
    AnyBlock privateData; // the module's private data word, as in its ToolRecord
    void* auxData;        // what the caller passed beside the parameters
    char toolName[128];   // zero-terminated
    void* params;         // the message's parameter block; results come back in it
    uint32_t message;
    int16_t toolIndex;
    HostGlobals* hostGlobals;
    HostProcs* hostProcs;
};

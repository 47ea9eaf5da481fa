// The shell that every module carries. The host calls only its entry stdtool; the shell keeps what came with
// the call where all of the module finds it, and hands the call to the module's own DispatchToolCall.
#pragma once

#include "Core/API/HostGlobals.h"
#include "Core/API/HostProcs.h"
#include "Core/API/ToolCall.h"
#include "Platform/Windows/Types.h"

// The call being served, null before the first one. The other three are those of the latest call: a nested
// call leaves its own behind.
extern ToolCall* currentCall;
extern int16_t toolIndex;
extern HostGlobals* hostGlobals;
extern HostProcs* host;

// The module itself, for its resources.
extern HINSTANCE moduleInstance;

// What the module does with a call; supplied by each module. It reads currentCall, and its result goes back
// to the host.
int32_t DispatchToolCall();

// A text passed by value wherever a text pointer is expected. It owns nothing.
class CResString {
public:
    CResString Set(const char* newText) {
        text = newText;
        return *this;
    }

    // Loads a text of the module's string table, or else of the host's, cut to 253 characters. It stays valid
    // until the eighth load after it.
    CResString LoadResString(int32_t id);

    const char* GetResString() const { return text; }
    operator const char*() const { return text; }

private:
    const char* text;
};
static_assert(sizeof(CResString) == sizeof(const char*));

inline CResString LoadResString(int32_t id) {
    return CResString().LoadResString(id);
}

// The private data of the loaded module with a tool code; null when none is loaded.
void* GetToolPrivateData(OwnerCode code);

// Writes the message with which a module refuses a host that is too old, 210 bytes at most.
void BuildOlderVersionMessage(const char* toolName, char* message);

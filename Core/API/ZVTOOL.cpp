#include "Core/API/ZVTOOL.h"

#include "Core/API/EPSExportOptions.h"
#include "Platform/Windows/Modules.h"

#include <cstdio>
#include <cstring>
#include <iterator>

ToolCall* currentCall;
int16_t toolIndex;
HostGlobals* hostGlobals;
HostProcs* host;
HINSTANCE moduleInstance;

[[gnu::constructor]] static void KeepModuleInstance() {
    moduleInstance = GetModuleBeingLoaded();
}

EPSExportOptions& EPSExportOptions::operator=(const EPSExportOptions& source) {
    std::memmove(words, source.words, sizeof words);
    return *this;
}

void BuildOlderVersionMessage(const char* toolName, char* message) {
    std::sprintf(message,
                 "Could not load the tool named %.127s because the Orvane application is an older version.",
                 toolName);
}

namespace {
// Makes a call the current one for as long as it is served; the host may call again meanwhile.
class CallInProgress {
public:
    explicit CallInProgress(ToolCall* call) : outer(currentCall) { currentCall = call; }
    ~CallInProgress() { currentCall = outer; }
    CallInProgress(const CallInProgress&) = delete;
    CallInProgress& operator=(const CallInProgress&) = delete;

private:
    ToolCall* outer;
};
} // namespace

extern "C" [[gnu::visibility("default")]] int32_t stdtool(ToolCall* call) {
    const CallInProgress inProgress(call);
    toolIndex = call->toolIndex;
    hostGlobals = call->hostGlobals;
    host = call->hostProcs;

    if (call->message == kMsgInstall && !hostGlobals->currentToolInterface) {
        char message[256] = {};
        BuildOlderVersionMessage(call->toolName, message);
        host->ShowAlert(message, "OK", "", "");
        return 0;
    }
    return DispatchToolCall();
}

CResString CResString::LoadResString(int32_t id) {
    constexpr int kBuffers = 8;
    static char ring[kBuffers][255];
    static int next = 0;

    char* buffer = ring[next];
    next = (next + 1) % kBuffers;
    buffer[0] = 0;
    if (LoadStringA(moduleInstance, UINT(id), buffer, 254) == 0)
        LoadStringA(hostGlobals->hostInstance, UINT(id), buffer, 254);
    return Set(buffer);
}

void* GetToolPrivateData(OwnerCode code) {
    const int16_t index = host->FindToolIndex(code);
    return index < 0 ? nullptr : host->GetToolEntry(index)->privateData;
}

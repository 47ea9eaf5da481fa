#include "Platform/Host/Ground/Tools/DeferredCalls.h"

#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tools/Build.h"
#include "Platform/Host/Ground/Tools/Listeners.h"

#include <algorithm>
#include <cstring>
#include <vector>

namespace {
struct DeferredCalls {
    struct Call {
        ListenerRef listener;
        int32_t priority;
    };
    std::vector<Call> waiting; // in the order in which they will be made
};

Status AppendDeferredCallData(ListenerRef pendingCall, const void* data, int32_t size) {
    const int32_t before = GetListenerDataSize(pendingCall);
    const Status status = ResizeListenerData(pendingCall, before + size);
    if (status == kNoError)
        std::memcpy(static_cast<char*>(GetListenerData(pendingCall)) + before, data, size_t(size));
    return status;
}
} // namespace

ListenerRef PostDeferredCall(HandlerRef handler, const void* data, int32_t size, int32_t priority) {
    const ListenerRef listener = NewListener();
    SetListenerHandler(listener, handler);
    if (size > 0 && AppendDeferredCallData(listener, data, size) != kNoError) {
        DisposeListener(listener);
        return {};
    }
    auto& waiting = State<DeferredCalls>().waiting;
    const auto place = std::find_if(waiting.begin(), waiting.end(),
                                    [priority](const auto& other) { return other.priority > priority; });
    waiting.insert(place, {listener, priority});
    return listener;
}

void RunDeferredCalls() {
    auto& waiting = State<DeferredCalls>().waiting;
    while (!waiting.empty()) {
        const ListenerRef next = waiting.front().listener;
        waiting.erase(waiting.begin());
        CallListener(next, kMsgDeferredCallDue, nullptr);
        DisposeListener(next);
    }
}

void ForgetDeferredCall(ListenerRef listener) {
    std::erase_if(State<DeferredCalls>().waiting,
                  [listener](const auto& call) { return call.listener == listener; });
}

void BuildDeferredCalls(ToolProcs& procs) {
    procs.PostDeferredCall = PostDeferredCall;
    procs.AppendDeferredCallData = AppendDeferredCallData;
}

#include "Platform/Host/Ground/Tools/Listeners.h"

#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/RefTable.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tools/Build.h"
#include "Platform/Host/Ground/Tools/Modules.h"
#include "Platform/Host/Ground/Tools/Tools.h"
#include "Platform/Windows/User.h"

#include <algorithm>
#include <cstring>
#include <utility>

namespace {
struct Handler {
    ListenerProc procedure;
};
struct Listener {
    HandlerRef handler;
    bool ownsHandler = false;
    AnyBlock data;
    HWND window; // gets notifications in place of a handler
};

struct Listeners {
    RefTable<HandlerKind, Handler> handlers;
    RefTable<ListenerKind, Listener> all;
};

Listener* Find(ListenerRef listener) {
    return State<Listeners>().all.Find(listener);
}
} // namespace

HandlerRef NewHandler(ListenerProc procedure) {
    return State<Listeners>().handlers.Add(std::make_unique<Handler>(Handler{procedure}));
}

static void DisposeHandler(HandlerRef handler) {
    State<Listeners>().handlers.Remove(handler);
}

ListenerRef NewListener() {
    return State<Listeners>().all.Add(std::make_unique<Listener>());
}

void SetListenerHandler(ListenerRef listener, HandlerRef handler) {
    Listener* found = Find(listener);
    if (!found) return;
    if (std::exchange(found->ownsHandler, false)) DisposeHandler(found->handler);
    found->handler = handler;
}

static HandlerRef GetListenerHandler(ListenerRef listener) {
    const Listener* found = Find(listener);
    return found ? found->handler : HandlerRef();
}

ListenerRef NewTracker(ListenerProc procedure, int32_t dataSize) {
    const ListenerRef listener = NewListener();
    Find(listener)->handler = NewHandler(procedure);
    Find(listener)->ownsHandler = true;
    if (dataSize > 0 && ResizeListenerData(listener, dataSize) != kNoError) {
        DisposeListener(listener);
        return {};
    }
    CallListener(listener, kMsgHandlerInit, GetListenerData(listener));
    return listener;
}

ListenerRef NewWindowListener(HWND window) {
    const ListenerRef listener = NewListener();
    Find(listener)->window = window;
    return listener;
}

// Takes a listener out of everything without a word to its handler.
static void Drop(ListenerRef listener) {
    ForgetSubscriptions(listener);
    ForgetDeferredCall(listener);
    ForgetTool(listener);
    StopTracker(listener);
    const Listener* found = Find(listener);
    if (!found) return;
    if (found->ownsHandler) DisposeHandler(found->handler);
    DisposeBlock(found->data);
    State<Listeners>().all.Remove(listener);
}

void DisposeListener(ListenerRef listener) {
    CallListener(listener, kMsgHandlerDispose, GetListenerData(listener));
    Drop(listener);
}

Status ResizeListenerData(ListenerRef listener, int32_t size) {
    Listener* found = Find(listener);
    return found ? ResizeZeroed(found->data, size) : Status(-1);
}

void* GetListenerData(ListenerRef listener) {
    const Listener* found = Find(listener);
    return found ? found->data : nullptr;
}

int32_t GetListenerDataSize(ListenerRef listener) {
    const Listener* found = Find(listener);
    return found && found->data ? GetBlockSize(found->data) : 0;
}

Status ResizeZeroed(AnyBlock& block, int32_t size) {
    const int32_t before = block ? GetBlockSize(block) : 0;
    const Status status = ResizeBlock(&block, size);
    if (status == kNoError && size > before)
        std::memset(static_cast<char*>(static_cast<void*>(block)) + before, 0, size_t(size - before));
    return status;
}

uint8_t CallListener(ListenerRef listener, uint32_t message, void* params, void* auxData) {
    const Listener* found = Find(listener);
    if (!found) return 0;
    if (found->window) return SendMessageA(found->window, kPaletteNotification, message, 0) != 0;
    const Handler* handler = State<Listeners>().handlers.Find(found->handler);
    return handler ? handler->procedure(listener, auxData, message, params) : uint8_t(0);
}

bool ListenerExists(ListenerRef listener) {
    return Find(listener);
}

int16_t ModuleOfListener(ListenerRef listener) {
    const Handler* handler = State<Listeners>().handlers.Find(GetListenerHandler(listener));
    return handler ? ModuleOfProcedure(reinterpret_cast<const void*>(handler->procedure)) : int16_t(0);
}

void DropListenersOf(int16_t toolIndex) {
    const Listeners& listeners = State<Listeners>();
    for (const ListenerRef listener : listeners.all.All())
        if (ModuleOfListener(listener) == toolIndex) Drop(listener);
    for (const HandlerRef handler : listeners.handlers.All()) {
        const auto procedure = reinterpret_cast<const void*>(listeners.handlers.Find(handler)->procedure);
        if (ModuleOfProcedure(procedure) == toolIndex) DisposeHandler(handler);
    }
}

void BuildListeners(ToolProcs& procs) {
    procs.NewHandler = NewHandler;
    procs.DisposeHandler = DisposeHandler;
    procs.NewListener = NewListener;
    procs.SetListenerHandler = SetListenerHandler;
    procs.GetListenerHandler = GetListenerHandler;
    procs.NewTracker = NewTracker;
    procs.NewWindowListener = NewWindowListener;
    procs.DisposeListener = DisposeListener;
    procs.ResizeListenerData = ResizeListenerData;
    procs.GetListenerData = GetListenerData;
    procs.GetListenerDataSize = GetListenerDataSize;
}

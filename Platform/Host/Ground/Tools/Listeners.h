// Everything that has a module's procedure and data of its own: listeners, trackers, tools, deferred calls,
// undo entries.
#pragma once

#include "Core/API/Tools.h"

// Sends a message to a listener's handler; 0 when there is none or the listener is gone. It may dispose of
// itself meanwhile.
uint8_t CallListener(ListenerRef listener, uint32_t message, void* params, void* auxData = nullptr);

bool ListenerExists(ListenerRef listener);

// The module that a listener's handler lies in, 0 for the host.
int16_t ModuleOfListener(ListenerRef listener);

// Operations that modules get too: Core/API/Tools.h tells what they do.
HandlerRef NewHandler(ListenerProc procedure);
ListenerRef NewListener();
void SetListenerHandler(ListenerRef listener, HandlerRef handler);
ListenerRef NewTracker(ListenerProc procedure, int32_t dataSize);
ListenerRef NewWindowListener(HWND window);
void DisposeListener(ListenerRef listener);
Status ResizeListenerData(ListenerRef listener, int32_t size);
void* GetListenerData(ListenerRef listener);
int32_t GetListenerDataSize(ListenerRef listener);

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

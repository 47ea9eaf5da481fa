// Calls that modules put off until the host has finished what it is doing.
#pragma once

#include "Core/API/Tools.h"

// Makes all calls that wait, also those that are posted meanwhile. The host does it after each thing the user
// did.
void RunDeferredCalls();

// Operations that modules get too: Core/API/Tools.h tells what they do.
ListenerRef PostDeferredCall(HandlerRef handler, const void* data, int32_t size, int32_t priority);

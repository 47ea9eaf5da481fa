// The parts of the Tools domain, which BuildTools puts together, and what they do for each other.
#pragma once

#include "Core/API/Tools.h"

void BuildModules(ToolProcs& procs);
void BuildListeners(ToolProcs& procs);
void BuildNotifications(ToolProcs& procs);
void BuildDeferredCalls(ToolProcs& procs);
void BuildTrackers(ToolProcs& procs);
void BuildVariables(ToolProcs& procs);
void BuildToolbox(ToolProcs& procs);
void BuildPropertyLists(ToolProcs& procs);
void BuildSuites(ToolProcs& procs);

// Changes a block's size and fills what is new with zeros; makes it when it is null.
Status ResizeZeroed(AnyBlock& block, int32_t size);

// Disposes of all listeners whose procedures lie in a module, without telling them.
void DropListenersOf(int16_t toolIndex);

// A listener is gone: take it out of what each part keeps.
void ForgetSubscriptions(ListenerRef listener);
void ForgetDeferredCall(ListenerRef listener);
void ForgetTool(ListenerRef listener);

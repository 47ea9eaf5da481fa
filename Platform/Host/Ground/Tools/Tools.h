#pragma once

#include "Core/API/Tools.h"

// Operations that modules get too: Core/API/Tools.h tells what they do.
bool SubscribeListener(uint32_t notification, ListenerRef listener);
void SendNotification(uint32_t notification, void* params);
bool IsTrackerRunning(ListenerRef tracker);
bool StartTracker(ListenerRef tracker);
void StopTracker(ListenerRef tracker);
bool SendToolMessage(ListenerRef receiver, uint32_t event, void* params);
bool SendToolEvent(uint32_t event, void* params);
VariableRef NewModuleVariable(OwnerCode code, int32_t key, int32_t initialValue);
void SetVariableValue(VariableRef variable, int32_t value);

#pragma once

#include "Core/API/Tools.h"

// Operations that modules get too: Core/API/Tools.h tells what they do.
bool SubscribeListener(uint32_t notification, ListenerRef listener);
void SendNotification(uint32_t notification, void* params);
bool IsTrackerRunning(ListenerRef tracker);
bool StartTracker(ListenerRef tracker);
void StopTracker(ListenerRef tracker);

// Undo numbers its changes, and ends the trackers that began after the newest one: what they are making must
// become a change itself, or nothing could take it back.
constexpr uint32_t kNoChange = UINT32_MAX; // for trackers that undo itself begins
void NoteChangesOfTrackers(uint32_t (*newestChange)());
void EndTrackersBegunAfter(uint32_t change);
bool SendToolMessage(ListenerRef receiver, uint32_t event, void* params);
bool SendToolEvent(uint32_t event, void* params);
VariableRef NewModuleVariable(OwnerCode code, int32_t key, int32_t initialValue);
void SetVariableValue(VariableRef variable, int32_t value);

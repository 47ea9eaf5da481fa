// How far the encoders are, in the host's status line. They count their steps only while a display is on.
#pragma once

#include "TOOLPROJ/kits/owners/Scopes.h"

// The host's display, from 0 to 100, as long as it lives. Displays nest.
class ProgressDisplay {
public:
    ProgressDisplay();
    ~ProgressDisplay();
    ProgressDisplay(const ProgressDisplay&) = delete;
    ProgressDisplay& operator=(const ProgressDisplay&) = delete;

private:
    char text[128] = {};
};

// Meanwhile steps and texts are left out, and the count stays as it is.
class SilentSteps {
public:
    SilentSteps();

private:
    const ReplacedValue<int32_t> displays;
};

bool IsProgressOn();

// Begins to count anew, or adds steps that are yet to come.
void SetProgressTotal(int64_t steps);
void AddToProgressTotal(int64_t steps);

// Shows one of the module's texts, which may have a place for a number.
void ShowProgressText(int32_t textId, int32_t number = 0);

// Counts steps that are done; kUserCanceled when the user wants to stop.
Status NextProgressValue(int64_t steps = 1);

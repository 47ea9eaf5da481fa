// What the status line says, for whoever looks at it.
#pragma once

#include "Core/API/Alerts.h"

#include <string>

// The three areas of the status line as they are now, area from 1: a name, what it does, and what the tool
// waits for.
constexpr int32_t kStatusLineAreas = 3;
std::string StatusLineText(int32_t area);

// Puts back at its end what the status line shows, for who only wants to know what a module would show there.
class StatusLineStays {
public:
    StatusLineStays();
    ~StatusLineStays();
    StatusLineStays(const StatusLineStays&) = delete;
    StatusLineStays& operator=(const StatusLineStays&) = delete;

private:
    std::string areas[kStatusLineAreas];
};

// How often something was refused with a beep since the host started.
int HeardBeeps();

// A part of BuildAlerts.
// Operations that modules get too: Core/API/Alerts.h tells what they do.
void ShowHelpText(const char* text, int32_t area);
bool HandleHelpMode(const char* text);
bool FormatStatusPoint(const ZVFixedPoint* point, char* text, int32_t size);

void BuildStatusLine(AlertProcs& procs);

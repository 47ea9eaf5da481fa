// In help mode a click explains instead of acting; modules ask HandleHelpMode of Core/API/Alerts.h.
#pragma once

// The command that begins it, and that alone still acts in it.
constexpr char kHelpModeCommand[] = "What Is This?";

bool IsHelpMode();
void SetHelpMode(bool isOn);

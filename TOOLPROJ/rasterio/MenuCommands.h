// The commands of the Acquire and Export menus, and what they need to be enabled.
#pragma once

#include "Core/API/Menus.h"

Status RunFormatCommand(int32_t command);
void UpdateFormatCommand(const MenuCommand& command);
void ShowFormatCommandHelp(int32_t command);

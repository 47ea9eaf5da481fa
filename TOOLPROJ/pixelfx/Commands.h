// The module's two menu commands, which aren't filters: they change the selection of the raster document that
// is being edited.
#pragma once

#include "Core/API/Types.h"

void RegisterMenuCommands();

// These take the number of a command; others do nothing.
void RunMenuCommand(int32_t command);
void UpdateMenuCommand(int32_t command, MenuRef item);
void ShowMenuCommandHelp(int32_t command);

constexpr int32_t kFeatherCommand = 1;
constexpr int32_t kColorRangeCommand = 2;

void RunFeather(int16_t toolIndex);
void RunColorRange(int16_t toolIndex);

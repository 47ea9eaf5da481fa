// The module's texts, which lie in Texts.rc.
#pragma once

#include "Core/API/Dialogs.h"

// The buffer holds 80 bytes.
void LoadModuleText(char* text, int32_t id);

// Answers a dialog's question for an item's tip with a text of the module.
uint8_t GiveItemTip(DialogItemTip& tip, int32_t text);

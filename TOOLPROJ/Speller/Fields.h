// The text fields of the module's dialogs.
#pragma once

#include "Core/API/ZVTOOL.h"

#include <string>

inline void AddTextField(HWND dialog, int16_t item) {
    const DialogItemSpec field{.item = item, .kind = kItemText};
    host->AddNumberItem(dialog, &field);
}

inline std::string TextOfItem(HWND dialog, int32_t item) {
    char text[256];
    host->GetDialogItemText(dialog, item, text, sizeof text);
    return text;
}

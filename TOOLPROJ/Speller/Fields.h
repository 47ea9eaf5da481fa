// The text fields of the module's dialogs.
#pragma once

#include "Core/API/ZVTOOL.h"
#include "Platform/Windows/Kernel/CodePages.h"
#include "Platform/Windows/User.h"
#include "Platform/Windows/User/NameFields.h"

#include <string>

// A correction may have letters of any alphabet.
inline void TakeAllLetters(HWND dialog, int32_t item) {
    SendMessageA(host->GetDialogItemWindow(dialog, item), EM_HOLDNAME, TRUE, 0);
}

inline void AddTextField(HWND dialog, int16_t item) {
    const DialogItemSpec field{.item = item, .kind = kItemText};
    host->AddNumberItem(dialog, &field);
    TakeAllLetters(dialog, item);
}

// Western letters as texts have them, others in UTF-8.
inline std::string TextOfItem(HWND dialog, int32_t item) {
    char text[256];
    host->GetDialogItemText(dialog, item, text, sizeof text);
    const std::string western = FromUnicode(FromUTF8(NameToUTF8(text)));
    return NameToUTF8(western) == NameToUTF8(text) ? western : text;
}

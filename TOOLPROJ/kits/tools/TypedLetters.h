// Fields for letters of one alphabet, of which the field's font tells which it is.
#pragma once

#include "Core/API/ZVTOOL.h"
#include "Platform/Windows/User.h"
#include "Platform/Windows/User/NameFields.h"

inline uint8_t CharacterSetIn(HWND dialog, int32_t item) {
    LOGFONTA font{};
    const LRESULT handle = SendMessageA(host->GetDialogItemWindow(dialog, item), WM_GETFONT, 0, 0);
    GetObjectA(HGDIOBJ(uint32_t(handle)), sizeof font, &font);
    return font.lfCharSet;
}

inline void ShowLetters(HWND dialog, int32_t item, const char* text, uint8_t characterSet) {
    SendMessageA(host->GetDialogItemWindow(dialog, item), EM_USECHARSET, characterSet, 0);
    host->SetDialogItemText(dialog, item, text);
}

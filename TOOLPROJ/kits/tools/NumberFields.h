// The numbers of a dialog that is about to be confirmed.
#pragma once

#include "Core/API/Dialogs.h"
#include "Core/API/ZVTOOL.h"

#include <span>

inline bool IsFieldEmpty(HWND dialog, int32_t field) {
    char text[2] = {};
    host->GetDialogItemText(dialog, field, text, sizeof text);
    return !*text;
}

// Whether the numbers can be taken; otherwise the user is told why. The host lets empty fields pass: here
// those of `needed` have to be filled in.
inline bool ValidateNumbers(HWND dialog, std::span<const int32_t> needed) {
    for (const int32_t field : needed) {
        if (!IsFieldEmpty(dialog, field)) continue;
        host->SetDialogItemText(dialog, field, "-"); // which the host refuses, unless nobody can get at it
        const bool isTaken = host->ValidateDialogEntries(dialog);
        host->SetDialogItemText(dialog, field, "");
        if (!isTaken) return false;
    }
    return host->ValidateDialogEntries(dialog);
}

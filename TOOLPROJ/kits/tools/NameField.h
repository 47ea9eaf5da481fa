// Fields for the names that people give to styles, gradients, objects and the like.
#pragma once

#include "Core/API/ZVTOOL.h"
#include "Platform/Windows/User.h"
#include "Platform/Windows/User/NameFields.h"

// Letters of all alphabets fit in. The name has no more bytes than the longest one.
inline void AddNameField(HWND dialog, int16_t item, size_t longest) {
    const DialogItemSpec name{.item = item, .kind = kItemText, .maximum = int32_t(longest) * kFixedOne};
    host->AddNumberItem(dialog, &name);
    SendMessageA(host->GetDialogItemWindow(dialog, item), EM_HOLDNAME, TRUE, 0);
}

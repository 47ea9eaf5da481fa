// What a dialog keeps besides what every window does.
#pragma once

#include "Platform/Windows/User/Window.h"

namespace user {

struct DialogState {
    DLGPROC procedure = nullptr;
    intptr_t messageResult = 0, user = 0; // DWLP_MSGRESULT and DWLP_USER
    HFONT font;
    bool ownsFont = false;
    SIZE units{}; // four units across and eight down, in pixels
    int defaultId = 0;
    HWND focus;         // the control that had it when the dialog was left
    HWND disabledOwner; // by running this dialog
    bool isModal = false;
    bool ended = false;
    intptr_t result = 0;
    bool accepted = false; // in the place of a person (Reaction.cpp)

    DialogState() = default;
    DialogState(const DialogState&) = delete;
    ~DialogState() {
        if (ownsFont) DeleteObject(font);
    }
};

// The button that Return presses while none has the focus.
int DefaultId(HWND dialog);

// Draws the button that Return presses as such.
void MarkDefaultButton(HWND dialog);

} // namespace user

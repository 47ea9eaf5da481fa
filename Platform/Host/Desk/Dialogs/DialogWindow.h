// Dialogs as windows, and how their messages reach the module.
#pragma once

#include "Core/API/Dialogs.h"
#include "Core/API/Palettes.h"

// Registers the window classes that the modules' dialog templates name.
void RegisterDialogClasses();

// Sends a dialog message to the procedure that serves a dialog. A dialog that the host doesn't run gets it as
// the Windows message kPaletteDialogMessage.
bool SendDialogMessage(HWND dialog, int32_t item, uint32_t message, void* data);

// Makes the host serve a dialog's controls, whoever made the dialog.
void ServeDialog(HWND dialog);

// An item was clicked or its value was chosen.
void HitItem(HWND dialog, int32_t item);

// Gives a dialog made by the host its procedure and user data.
void AttachDialog(HWND dialog, DialogProc procedure, void* userData, bool isModal);

// A palette's frame holds the pages with the items, and may serve them. Palettes fill this in.
struct PaletteFrames {
    bool (*isFrame)(HWND window) = [](HWND) { return false; };
    DialogProc (*procedureAround)(HWND page) = [](HWND) { return DialogProc(); };
};
extern PaletteFrames paletteFrames;

// Gives the keys to an item of a modal dialog when none has them: the dialog hears of keys by its items.
void KeepKeysIn(HWND dialog);

// Where a control lies in its dialog.
RECT PlaceInParent(HWND child);
ShortRect ToShort(const RECT& place);
RECT ToRect(const ShortRect& place);

int16_t ModifiersNow();

// Operations that modules get too: Core/API/Palettes.h tells what they do.
HWND CreateModelessDialog(const DialogRecord* record, int32_t left, int32_t top);

// Operations that modules get too: Core/API/Dialogs.h tells what they do.
void* GetDialogUserData(HWND dialog);
intptr_t GetWindowData(HWND window, int32_t index);
int32_t RunModalDialog(const DialogRecord* record);

// What the person at the screen does, written down by a test or the command line.
#pragma once

#include "Platform/Windows/Types.h"

#include <string>
#include <vector>

// For the next dialog or menu that opens and has no answer yet: acts, separated by commas.
//
//     101=2.5            gives item 101 this value: types it, checks it or chooses the entry
//     press 1000         clicks on an item
//     menu 12            chooses a command from the menu
//     picture a.png      saves a picture of the dialog
//     cancel
//
// Afterwards what is still open is accepted as it is.
void AnswerNextWindow(const std::string& acts);

// Types a value into an item, checks it or chooses the entry. When a person couldn't, this answers a sentence
// that says why, with the item's name.
std::string GiveItemValue(HWND control, const std::string& name, const std::string& value);

bool CancelDialog(HWND dialog);

// Whether one was cancelled since dialogs without an answer are (CancelDialogs in Alerts.h).
bool WasDialogCanceled();

// One sentence for each act that the person couldn't do.
const std::vector<std::string>& ScriptProblems();

// Lets the script act from now on. In dialogs without an answer the person gives the settings (Settings.h)
// whose names he reads there, or whose item's number he knows.
void StartScript();

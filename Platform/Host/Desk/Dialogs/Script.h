// What the person at the screen does, as the command line says it.
#pragma once

#include "Platform/Windows/Types.h"

#include <string>
#include <vector>

// Types a value into an item, checks it or chooses the entry. When a person couldn't, this answers a sentence
// that says why, with the item's name.
std::string GiveItemValue(HWND control, const std::string& name, const std::string& value);

// Lines up the letters for the field with the focus; or answers why a person can't type them.
std::string QueueText(const std::string& text);

// A dialog that refuses a number tells its range, but not which field is meant: the focus is there. Empty
// when what stands there isn't out of range.
std::string WhyFocusIsRefused();

bool CancelDialog(HWND dialog);

// After a dialog: names the fonts that it has replaced, when it was accepted without an answer.
void TellWhatWentUnseen();

// As if none had been open, nor any of them refused a value.
void ForgetDialogs();

// Whether one was cancelled since dialogs without an answer are (CancelDialogs in Alerts.h).
bool WasDialogCanceled();

// One sentence for each act that the person couldn't do.
const std::vector<std::string>& ScriptProblems();

// Lets the script act from now on. In dialogs without an answer the person gives the settings (Settings.h)
// whose names he reads there, or whose item's number he knows.
void StartScript();

// The commands that check texts word by word with the user.
#pragma once

void CheckDocumentCommand();
void CheckSelectionCommand();
void ContinueCheckCommand();

bool CanCheckSelection();
bool CanContinueCheck();

// What a stopped check leaves in each document.
void CreateContinueState();

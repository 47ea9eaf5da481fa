// The buttons of the palette's Text page.
#pragma once

void FindCommand();
void ChangeCommand();
void ChangeAllCommand();

// Whether a match was shown, and the user has left its text since.
bool HasLeftMatch();

// The application's main window, which owns its dialogs and palettes.
#pragma once

void OpenMainWindow();
void CloseMainWindow(); // with all that it owns

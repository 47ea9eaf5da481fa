// The main window as a person sees it: menu bar, toolbox, status line, documents, palettes and dialogs, and
// the pointer. All of that is read from what the host keeps, at the moment when somebody looks; nothing in
// the host calls the frame or tells it of changes.
#pragma once

// Windows open at the corner of the screen, over the menus and tools. This gives each new one a place: beside
// the toolbox for a document, to the right of that for a palette, and the middle for a dialog that wants an
// answer.
void PlaceNewWindows();

// Writes a PNG picture. The window grows to hold what is open.
bool SaveMainWindowPicture(const char* path);

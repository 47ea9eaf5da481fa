// Menus on the screen: the open ones and the menu bar.
#pragma once

#include "Platform/Windows/User/Window.h"

namespace user {

LRESULT MenuWindowProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);

// Shows a menu until the person has chosen or left it. Answers the command, 0 for none. One that hangs from a
// menu bar has a position there; others have -1.
UINT TrackMenu(HMENU menu, POINT point, UINT flags, HWND owner, int positionInBar);
HMENU MenuOf(HWND menuWindow);
std::vector<RECT> PlacesOf(HWND menuWindow); // of its items

HWND OpenMenu();   // the foremost one, 0 when none is open
HWND FirstMenu();  // from which the others were opened
bool LeaveMenus(); // without a choice; false when none is open

// ---- MenuBar.cpp

void DrawMenuBarItems(HDC dc, const Window& window, const RECT& bar);
// A press on the bar; the point is in the window with its frame.
void OpenMenuBar(Window& window, POINT point);

// Clicks the next item on the way to the command that the person wants. Answers false when there is no such
// way.
bool GoTowardCommand();
void SetWantedCommand(int command); // 0 for none
int ChosenCommand();                // the latest one
void NoteChosenCommand(int command);

} // namespace user

// The person at the screen, of which there is none: a script or a test acts here instead, through the
// messages that a real mouse and keyboard give.
//
// A function returns when the program has dealt with the act and with all that came of it, such as a dialog
// that a click opened. It answers false when a person couldn't have done it: there is no such control, or it
// is hidden or disabled.
#pragma once

#include "Platform/Windows/Types.h"

#include <functional>
#include <string>
#include <vector>

// Writes a picture of a window with its frame, its children, and the menus and lists that hang from it. A
// hidden window has none.
bool SaveWindowPicture(HWND window, const char* pngPath);

// Writes a picture of the screen where a window lies: the window, others over it from the back to the front,
// and the pointer with its cursor.
bool SaveScreenPicture(HWND window, const std::vector<HWND>& over, const char* pngPath);

namespace person {
int CountBeeps(); // since the program's start

// ---- Acts

enum Button { kLeftButton, kRightButton };
enum KeysHeld { kNoKeys = 0, kShift = 1, kControl = 2, kAlt = 4 };

// Points are in the window's client area. Other windows that lie over it are no hindrance.
bool ClickAt(HWND window, POINT point, Button button = kLeftButton, int keysHeld = kNoKeys);
// Presses the button at the first point, moves through all the others, and lets go at the last.
bool Drag(HWND window, const std::vector<POINT>& points, int keysHeld = kNoKeys);
bool Click(HWND dialog, int id); // the middle of a control

// Keys go to the window with the focus.
bool PressKey(int virtualKey, int keysHeld = kNoKeys);
bool TypeText(const std::string& text);
// For all that is typed from then on: the keyboard's character set, as in LOGFONT. That of DEFAULT_CHARSET
// has all letters, in UTF-8, for fields that hold names.
void UseKeyboard(BYTE characterSet);
// Clicks into an edit control, or the edit part of a combo box, and types over all that it holds.
bool TypeInto(HWND dialog, int id, const std::string& text);
// Chooses a row of a list box or a combo box.
bool ChooseRow(HWND dialog, int id, int row);
// Chooses an item of the menu that is open, or of the active window's menu bar.
bool ChooseMenuItem(int command);

// Time passes; what the program has yet to do happens first, then what it does with timers.
void Wait(int milliseconds);

// ---- Acts that wait
//
// These only line up what the hand does. It happens as the program looks for input, or at the latest in Work.

// What is known of the pointer beyond its pixel.
struct Pen {
    double fractionX = 0, fractionY = 0; // of a pixel, -0.5 to 0.5
    double pressure = 0;                 // 0 to 1; 0 when none is told
};
Pen PenNow();
bool IsPressed(int virtualKey); // without letting the next act happen
BYTE KeyboardSet();             // the character set of what was typed last, as in LOGFONT

// A place in a window's client area, or beyond it: the window gets the message all the same.
struct Place {
    HWND window;
    double x, y;
    double pressure = 0;
};
void QueueMove(const Place& place, int milliseconds);
void QueuePress(const Place& place, Button button = kLeftButton, bool isSecond = false);
void QueueRelease(const Place& place, Button button = kLeftButton);
void QueueKey(int virtualKey, bool isPress);
void QueueCharacter(char character);
void QueueRest(int milliseconds);
bool HasActsWaiting();
bool IsLetterNext(); // whoever takes letters can wait with what they bring about until there are no more
void Work();

// A loop has looked for input in vain. Functions that answer without asking the queue say so with this.
void NoteWaiting();

// Called in place of the reaction when a loop follows the mouse and no act waits, again and again while it
// does; it may line some up. When it doesn't, a button that is down is released.
void SetMoreActs(std::function<void()> moreActs);

HMENU ShownMenu(HWND window);                   // 0 when the window is no open menu
RECT PlaceInMenuBar(HWND window, int position); // of an item, on the screen

// ---- Reacting

// Called when a loop waits for input and there is none: an open dialog or menu (the window given), or a drag
// that goes on until the button is released. The function acts for the person; when it answers false, or
// there is none, an open dialog is accepted with its default button, a menu is left, and a button is
// released. A loop that still has nothing to end it ends the program with a message. Answers the one that was
// set before.
using Reaction = std::function<bool(HWND window)>;
Reaction SetReaction(Reaction reaction);
} // namespace person

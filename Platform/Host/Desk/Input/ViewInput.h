// Mouse and keys in the current document's view, on their way to trackers, the chosen tool and the arrow.
#pragma once

#include "Core/API/Input.h"
#include "Platform/Windows/Types.h"

#include <cstdint>
#include <string>

// False for a message that is neither of the mouse nor of the keys.
bool TakeViewInput(UINT message, WPARAM wParam);

// Characters and shortcuts since the application started: those that something took, and the others. Keys
// such as Escape may find nothing to do.
struct KeyCounts {
    int taken = 0, inVain = 0;
};
KeyCounts CountKeys();

// The person does nothing for a moment: what was put off is done.
void Idle();

// While a tool follows the pointer, it keeps the view up to date. Otherwise nobody looks, and it is painted
// only before input comes, or by this before a picture of it is taken.
void PaintForPicture();

// Where the pointer is, as the event of a tool.
ToolPointer PointerEvent(bool findsObject);

// In help mode a press only tells what it would do; false otherwise.
bool IsPressExplained(const ToolPointer& pointer);

// The parts of TakeViewInput.
bool TakeMouseMessage(UINT message, WPARAM buttons);
bool TakeKeyMessage(UINT message, WPARAM key);
bool IsShortcut(WPARAM key); // with the modifiers that are held

// What a character key enters: bytes in the font that is typed in, which another one takes the place of when
// it lacks the letter. Nothing while only half of a letter has come.
std::string TakeTypedLetter(char character);
void ShowContextMenu(int16_t modifiers);

void BuildContextMenu(struct MenuProcs& procs);
void BuildPolygonTool();

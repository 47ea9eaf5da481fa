// From what the person does to messages.
//
// An act waits until the program looks for input: a loop that only asks whether the button is still down sees
// one act after the other, as it would with a real mouse, and so does one that looks through the queue.
#pragma once

#include "Platform/Windows/User/Person.h"
#include "Platform/Windows/User/Window.h"

#include <array>

namespace user {

struct Act {
    enum Kind { kMove, kPress, kRelease, kRest } kind;
    int key = 0;           // VK_LBUTTON and so on for the mouse
    char character = 0;    // what the key writes, for one that no key of the keyboard writes
    BYTE characterSet = 0; // of the keyboard for that, as in LOGFONT
    bool second = false;   // the second press of a double click
    HWND top{};            // whose windows the mouse is over
    POINT point{};         // on the screen
    HWND over{};           // gets the mouse's message wherever the point lies
    person::Pen pen{};
    int milliseconds = 0; // that pass before it
};
void AddAct(const Act& act);

// The next act happens: its message is in the queue then. Answers false when there was none.
bool TakeAct();
bool HasActs();
bool HasLetterNext();

// Takes the next message of mouse or keyboard that fits out of the queue, or leaves it there. What the
// message brings with it (activating, the cursor) is done when it is taken.
bool NextInput(MSG& message, const Window* window, UINT first, UINT last, bool remove);

// The next message of any kind that is there already. WM_PAINT is answered until the window is drawn.
bool NextMessage(MSG& message, Window* window, UINT first, UINT last, bool remove);
void ForgetMessagesOf(HWND window);

// ---- Reaction.cpp

// Nothing is left to do for a loop that waits for a message. Whoever sits at the screen acts, or time passes;
// when neither can end the loop, the program ends.
void ActOrEnd();
// The same for a loop that goes on until the mouse button is released.
void ActWhilePressed();
// The next message of the mouse, for a loop that follows it until the button is released.
MSG NextWhilePressed();

// A loop looked for input in vain, or something happened.
void NoteIdlePoll();
void NoteProgress();

// Lets the program do all that it can with what the person did. Does nothing while a loop that follows the
// mouse asks what comes next: that loop takes the acts itself. Answers false then.
bool LetProgramWork();

} // namespace user

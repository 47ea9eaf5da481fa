// Typing that runs out of room. The text's editor ends then and leaves its object selected, so what the user
// types on must reach nothing, least of all the command that deletes objects.
#pragma once

void WatchTyping();  // something was typed
void ForgetTyping(); // the user has seen where he is, and clicked

// Whether keys are still meant for a text that was left: the selection is as it was then.
bool HasTypingRunOut();

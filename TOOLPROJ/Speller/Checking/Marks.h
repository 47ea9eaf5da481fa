// The marks of misspelled words, which the host and the texts on paths draw.
#pragma once

#include <cstdint>

// Marks the word of the edited text that a key is about to end or leave, if it is misspelled.
void MarkWordAtCaret(uint8_t key);
// Tells that the user's words change, and has the marks of the current page drawn anew.
void NoteDictionaryChange();

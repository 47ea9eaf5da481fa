#pragma once

#include <cstdint>
#include <string>

// Replaces the selection of the edited text as one undoable step, and answers the length of what stands there
// now. With `addToList` the same word is corrected while it is typed from now on.
int32_t ReplaceSelectedWord(std::string replacement, bool addToList);

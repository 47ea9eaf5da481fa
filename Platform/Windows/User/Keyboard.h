// The keys of a keyboard and what they write.
#pragma once

namespace user {

constexpr int kCharacterKey = 0xE7; // a press that brings its character along

struct KeyPress {
    int key;
    bool shift;
};
// The key that writes a character; kCharacterKey when there is none.
KeyPress KeyFor(char character);
// 0 for a key that writes nothing.
char CharacterFor(int key, bool shift, bool control, bool capsLock);

} // namespace user

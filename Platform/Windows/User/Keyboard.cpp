#include "Platform/Windows/User/Keyboard.h"

#include "Platform/Windows/User/Messages.h"

#include <cctype>
#include <cstdint>

namespace user {
namespace {
constexpr struct {
    int key;
    char plain, shifted;
} kKeys[] = {
    {VK_SPACE, ' ', ' '},    {VK_TAB, '\t', '\t'},   {VK_RETURN, '\r', '\r'}, {VK_BACK, '\b', '\b'},
    {VK_ESCAPE, 27, 27},     {'0', '0', ')'},        {'1', '1', '!'},         {'2', '2', '@'},
    {'3', '3', '#'},         {'4', '4', '$'},        {'5', '5', '%'},         {'6', '6', '^'},
    {'7', '7', '&'},         {'8', '8', '*'},        {'9', '9', '('},         {0xBA, ';', ':'},
    {0xBB, '=', '+'},        {0xBC, ',', '<'},       {0xBD, '-', '_'},        {0xBE, '.', '>'},
    {0xBF, '/', '?'},        {0xC0, '`', '~'},       {0xDB, '[', '{'},        {0xDC, '\\', '|'},
    {0xDD, ']', '}'},        {0xDE, '\'', '"'},      {VK_MULTIPLY, '*', '*'}, {VK_ADD, '+', '+'},
    {VK_SUBTRACT, '-', '-'}, {VK_DECIMAL, '.', '.'}, {VK_DIVIDE, '/', '/'},
};
bool IsLetter(int character) {
    return (character >= 'A' && character <= 'Z') || (character >= 'a' && character <= 'z');
}
} // namespace

KeyPress KeyFor(char character) {
    if (character == '\n') character = '\r';
    if (IsLetter(character)) return {character & ~0x20, character < 'a'};
    for (const auto& key : kKeys)
        if (key.plain == character || key.shifted == character) return {key.key, key.plain != character};
    return {kCharacterKey, false};
}

char CharacterFor(int key, bool shift, bool control, bool capsLock) {
    if (IsLetter(key)) return control ? char(key & 0x1F) : shift != capsLock ? char(key) : char(key | 0x20);
    if (key >= VK_NUMPAD0 && key < VK_NUMPAD0 + 10) return char('0' + key - VK_NUMPAD0);
    for (const auto& entry : kKeys)
        if (entry.key == key && (!control || entry.plain < ' ')) return shift ? entry.shifted : entry.plain;
    return 0;
}
} // namespace user

// Letters of keyboards for other languages, which the font that is typed in may lack.
#include "Platform/Host/Desk/Commands/TypingFont.h"
#include "Platform/Host/Desk/Input/ViewInput.h"
#include "Platform/Host/Ground/Fonts/Fonts.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Windows/Gdi/CharacterSets.h"
#include "Platform/Windows/User/Person.h"

#include <utility>

namespace {
struct Keyboard {
    std::string letter; // its first byte, when it has two
    // The font that was changed for a letter, and the one that came in its place.
    int16_t given = 0, chosen = 0;
};

} // namespace

std::string TakeTypedLetter(char character) {
    Keyboard& keyboard = State<Keyboard>();
    const BYTE set = person::KeyboardSet();
    keyboard.letter += character;
    if (keyboard.letter.size() == 1 && gdi::IsLeadByte(character, set)) return "";
    const std::string typed = std::exchange(keyboard.letter, "");
    const int16_t font = TypingFont();
    if (!font) return typed;
    const int16_t wanted = font == keyboard.chosen ? keyboard.given : font;
    const FontRun run = SetLetter(gdi::Decode(typed, set)[0], wanted, font);
    if (run.font != font) TypeInFont(run.font);
    keyboard.given = wanted;
    keyboard.chosen = run.font;
    return run.characters;
}

// Letters of keyboards for other languages, which the font that is typed in may lack.
#include "Platform/Host/Desk/Commands/TypingFont.h"
#include "Platform/Host/Desk/Input/ViewInput.h"
#include "Platform/Host/Document/Text/Editing.h"
#include "Platform/Host/Document/Text/Records.h"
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

// Signs such as ₽ and ₂ are in few fonts, so what is typed beside one gets the font of the letters round
// it.
int16_t FontRoundSigns(int16_t font) {
    const auto isOfSigns = [](int16_t one) { return ShownFace(one).charSet == gdi::FURTHER_LETTERS_CHARSET; };
    const TextRecord* const text = GivenOrEdited(nullptr);
    if (!text || text->savedStyle || !isOfSigns(font)) return font;
    const TextRuns runs = ReadRuns(*text);
    const std::string_view characters = CharactersOf(*text);
    for (const int step : {-1, 1})
        for (int32_t at = step < 0 ? text->selectionStart - 1 : text->selectionEnd;
             at >= 0 && at < text->length && characters[size_t(at)] != '\r'; at += step)
            if (const int16_t other = runs[RunAt(runs, at)].style.font; !isOfSigns(other)) return other;
    return font;
}
} // namespace

std::string TakeTypedLetter(char character) {
    Keyboard& keyboard = State<Keyboard>();
    const BYTE set = person::KeyboardSet();
    keyboard.letter += character;
    if (keyboard.letter.size() == 1 && gdi::IsLeadByte(character, set)) return "";
    const std::string typed = std::exchange(keyboard.letter, "");
    const int16_t font = TypingFont();
    if (!font) return typed;
    const int16_t round = FontRoundSigns(font);
    const int16_t wanted = round == font && font == keyboard.chosen ? keyboard.given : round;
    const FontRun run = SetLetter(gdi::Decode(typed, set)[0], wanted, font);
    if (run.font != font) TypeInFont(run.font);
    keyboard.given = wanted;
    keyboard.chosen = run.font;
    return run.characters;
}

// The colours of shapes and texts.
#include "Platform/Host/Desk/Commands/Coloring.h"
#include "Platform/Host/Desk/Dialogs/LineEnds.h"
#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Document/Objects/Changes.h"
#include "Platform/Host/Ground/Tables.h"
#include "Program/Scenes/Player.h"

#include <algorithm>

namespace {
std::optional<PickedColor> PaintOf(const std::string& word) {
    const std::optional<PickedColor> color = ColorOf(word);
    if (!color && host->GetPaintEditDocument()) throw Failure("In paint mode there is always a colour.");
    return color;
}

void Fill(Player& player, const Words& words) {
    player.ChooseColor(false, PaintOf(words[0]));
}

size_t LineEndsOf(const std::string& word) {
    const std::vector<std::string> names = LineEndNames();
    const auto found = std::ranges::find(names, Plain(word), Plain);
    if (found == names.end())
        throw Failure("There are no line ends \"" + word + "\"; there are: " + Listed(names) + ".");
    return size_t(found - names.begin());
}

void Pen(Player& player, const Words& words) {
    constexpr double kWidest = 1000;
    const std::optional<PickedColor> color = PaintOf(words[0]);
    const double width = words.size() > 1 ? NumberOf(words[1], 0, kWidest) : 0;
    const std::optional<size_t> ends = words.size() > 2 ? std::optional(LineEndsOf(words[2])) : std::nullopt;
    Change("Pen", [&] {
        const std::optional<ColorsFor> whom = player.ChooseColor(true, color);
        if (words.size() > 1 && whom) ChooseLine(ToFixed(width), ends, *whom);
    });
}

void Box(Player&, const Words& words) {
    if (ChooseTextBox(ColorOf(words[0])) == Outcome::kNothingThere) throw Failure("No text is selected.");
}
} // namespace

Acts ColorActs() {
    return {
        {"fill", "COLOUR", 1, 1, Act::kAtRest, Fill},
        {"pen", "COLOUR [WIDTH [ARROW]]", 1, 3, Act::kAtRest, Pen},
        {"box", "COLOUR", 1, 1, Act::kAtRest, Box},
    };
}

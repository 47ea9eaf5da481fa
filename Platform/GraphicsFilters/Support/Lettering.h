// Texts with letters that no text of the host can hold.
#pragma once

#include "Platform/GraphicsFilters/Support/Writer.h"

namespace filters {

// Words with such letters are shapes, and what lies between them stays text. All of it stands where it would
// as one text.
struct Lettering {
    std::vector<Text> texts;
    std::vector<std::pair<Path, StreamColour>> shapes;
};
Lettering TakeApart(const Text& text, Faces& faces);

} // namespace filters

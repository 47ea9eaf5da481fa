// Where a line stands in its room, and how it fills that.
#pragma once

#include "Platform/Host/Document/Text/Layout.h"
#include "Platform/Host/Document/Text/Lines/Characters.h"

// Moves a line from its indent to where its paragraph's alignment puts it in a width from there. `placed` has
// all characters of the text.
void Align(const TextRecord& text, const TextRuns& runs, const ParagraphFormat& format,
           const PlacedCharacters& placed, double width, TextLine& line);

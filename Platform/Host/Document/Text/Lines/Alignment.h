// Where a line stands in its room, and how it fills that.
#pragma once

#include "Platform/Host/Document/Text/Layout.h"

// Moves a line from its indent to where its paragraph's alignment puts it in a width from there.
void Align(const TextRecord& text, const ParagraphFormat& format, double width, TextLine& line);

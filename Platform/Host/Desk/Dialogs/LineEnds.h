// The arrowheads and other line ends from which the user chooses.
#pragma once

#include "Core/API/Attributes.h"

#include <string>
#include <vector>

// As their menu has them: "None", "Start", "End", "Both", "Hollow > Start" ...
std::vector<std::string> LineEndNames();

// Gives a line style those of a name, by its place in the list; needs a current view.
void SetLineEnds(LineStyleDescription& style, size_t name);

// Opens the menu. The style that comes back has the pen; -1 when the user left the menu.
AttributeRef ChooseLineEnds(HWND owner, const PenRecord& pen, int16_t left, int16_t bottom);

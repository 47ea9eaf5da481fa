// Acts of scenes by chance, made of what there is at the moment: objects, tools, commands, open palettes.
#pragma once

#include "Platform/Windows/Types.h"
#include "Program/Random/Testing/Chance.h"

#include <string>
#include <vector>

// One or more lines that belong together; none when the choice fell on something that can't be used now.
std::string NextAct(Chance& chance);

// For a dialog or a menu that has opened.
std::string NextAnswer(Chance& chance, HWND window);

std::vector<HWND> OpenPalettes();

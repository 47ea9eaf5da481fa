// Drawings by chance, with what exporters find hard: gradients, dashes and wide lines, words and pictures,
// groups within each other, clips in clips, what is half transparent and what is turned.
#pragma once

#include "Program/Random/Testing/Chance.h"

#include <string>

// The scene that draws one on a page of kDrawingSide points a side. Nothing is selected at its end.
constexpr int kDrawingSide = 300;
std::string RandomDrawing(Chance& chance);

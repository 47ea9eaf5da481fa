// Soft random clouds in one plane: a square is halved again and again, each new corner being the mean of its
// neighbours moved by chance. One seed always gives the same clouds.
#pragma once

#include <cstdint>

void GeneratePlasma(uint32_t seed, int32_t rows, int32_t columns, uint8_t* map);

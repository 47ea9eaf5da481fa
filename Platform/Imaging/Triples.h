// Rows of three bytes a pixel, the most usual ones, in loops that take many pixels at once.
#pragma once

#include <cstddef>
#include <cstdint>

// A plane's row is `count` bytes, and the three lie one after the other.
void SplitTriples(const uint8_t* triples, size_t count, uint8_t* planes);
void JoinTriples(const uint8_t* planes, size_t count, uint8_t* triples);

// The first byte of each pixel changes places with the last.
void ReverseTriples(uint8_t* triples, size_t count);

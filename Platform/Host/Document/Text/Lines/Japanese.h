// How Japanese letters of two bytes behave in lines.
#pragma once

#include <cstdint>

constexpr uint8_t kNeverBeginsLine = 0x1;
constexpr uint8_t kNeverEndsLine = 0x2;
constexpr uint8_t kTurnsWithLine = 0x4; // in vertical lines, as roman letters do
constexpr uint8_t kIsStop = 0x8;        // these two stand at the upper right of their square there
constexpr uint8_t kIsSmallKana = 0x10;

uint8_t JapaneseTraits(char first, char second);

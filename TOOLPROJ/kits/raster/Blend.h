// The blend modes that change some properties of a colour and keep the others.
//
// RGB pixels are three bytes; chroma pixels are two, the a and b planes of a Lab image, neutral at 128. Hue,
// Saturation and Luminosity take that one property from the paint colour, Color takes hue and saturation. In
// the modes Hue and Saturation grey pixels stay as they are, and grey paint has no hue to give.
//
// How much of the change counts is a mask byte for each pixel or one opacity, 0 to 255. The paint is one
// colour, or is looked up for each pixel by its index byte.
#pragma once

#include <cstdint>

using BlendRowsMasked = void(int32_t rows, int32_t pixels, const uint8_t* source, int32_t sourceRowBytes,
                             const uint8_t* mask, int32_t maskRowBytes, uint8_t* destination,
                             int32_t destinationRowBytes, const uint8_t* paint);
extern BlendRowsMasked* const BlendHueRowsMasked;
extern BlendRowsMasked* const BlendSaturationRowsMasked;
extern BlendRowsMasked* const BlendColorRowsMasked;
extern BlendRowsMasked* const BlendLuminosityRowsMasked;
extern BlendRowsMasked* const BlendChromaHueRowsMasked;
extern BlendRowsMasked* const BlendChromaSaturationRowsMasked;

using BlendRowsOpacity = void(int32_t rows, int32_t pixels, const uint8_t* source, int32_t sourceRowBytes,
                              uint8_t* destination, int32_t destinationRowBytes, const uint8_t* paint,
                              uint8_t opacity);
extern BlendRowsOpacity* const BlendHueRowsOpacity;
extern BlendRowsOpacity* const BlendSaturationRowsOpacity;
extern BlendRowsOpacity* const BlendColorRowsOpacity;
extern BlendRowsOpacity* const BlendLuminosityRowsOpacity;
extern BlendRowsOpacity* const BlendChromaHueRowsOpacity;
extern BlendRowsOpacity* const BlendChromaSaturationRowsOpacity;

// The table holds 256 red, then 256 green, then 256 blue values.
using BlendRowsTable = void(int32_t rows, int32_t pixels, const uint8_t* source, int32_t sourceRowBytes,
                            const uint8_t* index, int32_t indexRowBytes, uint8_t* destination,
                            int32_t destinationRowBytes, const uint8_t* table, uint8_t opacity);
extern BlendRowsTable* const BlendHueRowsTableOpacity;
extern BlendRowsTable* const BlendSaturationRowsTableOpacity;
extern BlendRowsTable* const BlendColorRowsTableOpacity;
extern BlendRowsTable* const BlendLuminosityRowsTableOpacity;

using BlendChromaRowsTable = void(int32_t rows, int32_t pixels, const uint8_t* source, int32_t sourceRowBytes,
                                  const uint8_t* index, int32_t indexRowBytes, uint8_t* destination,
                                  int32_t destinationRowBytes, const uint8_t* aTable, const uint8_t* bTable,
                                  uint8_t opacity);
extern BlendChromaRowsTable* const BlendChromaHueRowsTableOpacity;
extern BlendChromaRowsTable* const BlendChromaSaturationRowsTableOpacity;

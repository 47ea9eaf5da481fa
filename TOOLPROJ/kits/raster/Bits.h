// Rectangles of one-bit pixels: bitmap images, selections and brush masks.
//
// A byte holds eight pixels, the leftmost in its highest bit; a set bit is black (painted, selected). A
// rectangle starts at the bit (offset mod 8) of the byte given, in each of its rows; where there is no
// offset, at the highest bit. Bits outside the rectangle stay as they are. The paint is black, or white with
// kPaintWhite in the flags.
#pragma once

#include <cstdint>

constexpr uint8_t kPaintWhite = 0x80;

// Bytes are 0 for black and 255 for white; from bytes, below 128 is black. PackBitRows fills up the last byte
// of each row with white.
void UnpackBitRows(int32_t rows, int32_t pixels, const uint8_t* bits, int32_t bitsRowBytes, uint8_t* bytes,
                   int32_t bytesRowBytes, int32_t offset);
void PackBitRows(int32_t rows, int32_t pixels, const uint8_t* bytes, int32_t bytesRowBytes, uint8_t* bits,
                 int32_t bitsRowBytes);

void CopyBitRows(int32_t rows, int32_t pixels, const uint8_t* source, int32_t sourceRowBytes,
                 int32_t sourceOffset, uint8_t* destination, int32_t destinationRowBytes,
                 int32_t destinationOffset);
void FillBitRows(int32_t rows, int32_t pixels, uint8_t* bits, int32_t rowBytes, int32_t offset,
                 uint8_t flags);
void InvertBitRows(int32_t rows, int32_t pixels, uint8_t* bits, int32_t rowBytes, int32_t offset);

// Writes 255 into the bytes of the black pixels (with kPaintWhite), else of the white ones; the others stay.
void MarkBytesFromBits(int32_t rows, int32_t pixels, const uint8_t* bits, int32_t bitsRowBytes,
                       int32_t offset, uint8_t* bytes, int32_t bytesRowBytes, uint8_t flags);

// Keeps the black pixels that touch a white one above, below, left or right, and the first and last row;
// beyond the sides all is white. Writes whole bytes, and nothing when there are fewer than three rows or
// pixels.
void OutlineBitMask(int32_t rows, int32_t pixels, const uint8_t* source, uint8_t* destination,
                    int32_t sourceRowBytes, int32_t destinationRowBytes);

// Normal mode: the paint counts where the mask byte is 128 or more.
void PaintBitsFromMask(int32_t rows, int32_t pixels, const uint8_t* mask, int32_t maskRowBytes, uint8_t* bits,
                       int32_t bitsRowBytes, int32_t offset, uint8_t flags);
void MaskSelectBitRows(int32_t rows, int32_t pixels, const uint8_t* base, int32_t baseRowBytes,
                       int32_t baseOffset, const uint8_t* mask, int32_t maskRowBytes, const uint8_t* paint,
                       int32_t paintRowBytes, int32_t paintOffset, uint8_t* destination,
                       int32_t destinationRowBytes, int32_t destinationOffset);

// Dissolve mode: the paint counts where the threshold pattern lies below the weight. The pattern, 128 x 128
// bytes, covers the image like tiles, shifted by the seed; x and y are the rectangle's place in the image.
void DissolveSelectBitRows(int32_t rows, int32_t pixels, const uint8_t* base, int32_t baseRowBytes,
                           int32_t baseOffset, const uint8_t* weights, int32_t weightRowBytes,
                           const uint8_t* paint, int32_t paintRowBytes, int32_t paintOffset,
                           uint8_t* destination, int32_t destinationRowBytes, int32_t destinationOffset,
                           int32_t seed, int32_t x, int32_t y, const uint8_t* pattern);
void DissolvePaintBitRows(int32_t rows, int32_t pixels, const uint8_t* weights, int32_t weightRowBytes,
                          uint8_t* bits, int32_t bitsRowBytes, int32_t offset, uint8_t flags, int32_t seed,
                          int32_t x, int32_t y, const uint8_t* pattern);
void DissolveBitRows(int32_t rows, int32_t pixels, const uint8_t* source, int32_t sourceRowBytes,
                     int32_t sourceOffset, const uint8_t* weights, int32_t weightRowBytes,
                     uint8_t* destination, int32_t destinationRowBytes, int32_t destinationOffset,
                     uint8_t flags, int32_t seed, int32_t x, int32_t y, const uint8_t* pattern);
void DissolveCopyBitRows(int32_t rows, int32_t pixels, const uint8_t* source, int32_t sourceRowBytes,
                         int32_t sourceOffset, uint8_t* destination, int32_t destinationRowBytes,
                         int32_t destinationOffset, uint8_t flags, uint8_t weight, int32_t seed, int32_t x,
                         int32_t y, const uint8_t* pattern);

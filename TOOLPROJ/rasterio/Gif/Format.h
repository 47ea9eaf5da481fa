// The bytes and bits of a GIF file that its writer and its reader both know.
#pragma once

#include <cstdint>

// What begins a block, and the labels of extensions.
constexpr uint8_t kGifExtension = 0x21, kGifImageDescriptor = 0x2C, kGifTrailer = 0x3B;
constexpr uint8_t kGifPlainText = 0x01, kGifControl = 0xF9, kGifComment = 0xFE, kGifApplication = 0xFF;

// Flags of the screen and of an image.
constexpr uint8_t kGifHasTable = 0x80, kGifTableSize = 0x07;
constexpr uint8_t kGifEightBitColors = 0x70;                // of the screen
constexpr uint8_t kGifInterlaced = 0x40, kGifSorted = 0x20; // of an image

// Flags of a graphic control extension.
constexpr uint8_t kGifHasTransparentIndex = 0x01, kGifWaitsForUser = 0x02;
constexpr uint8_t kGifDisposal = 0x1C, kGifKeep = 0x04, kGifRestoreBackground = 0x08,
                  kGifRestorePrevious = 0x0C;

constexpr uint32_t CountGifTableEntries(uint8_t flags) {
    return flags & kGifHasTable ? 2u << (flags & kGifTableSize) : 0;
}

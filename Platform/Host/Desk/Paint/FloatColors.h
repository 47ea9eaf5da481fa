// The colours that floating pixels take from an image.
#pragma once

#include "Core/API/ImageDocs.h"

#include <cstdint>
#include <vector>

std::vector<uint8_t> OpacityIn(ImageRef image, const PixelRect& area);

// Some colours of an image, without the white that they lie over where it is transparent. Brushes reach also
// those behind a soft edge, from inside. What is almost transparent tells its colour but roughly, and what
// isn't seen not at all: there the colours beside it go on.
std::vector<uint8_t> ColorsWithoutWhite(const ImageDoc& image, int32_t channel, const PixelRect& area,
                                        const std::vector<uint8_t>& opacity);

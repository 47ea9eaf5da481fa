// Which pixels of a partly transparent image are seen, and how.
#pragma once

#include "Core/API/PixelMap.h"
#include "Platform/Host/Document/Views/Images.h"

#include <cstdint>
#include <vector>

// The pixels of an image that aren't wholly transparent.
struct Coverage {
    std::vector<PixelRect> pieces; // runs in rows; those that repeat below each other are one
    PixelRect bounds{INT32_MAX, INT32_MAX, 0, 0};
    bool isSolid = true;         // all within the bounds are opaque
    bool letsMuchThrough = true; // unlike a picture that was cut out

    Coverage(const PSPixelMap& mask, int32_t height, int32_t width);
    explicit Coverage(const PixelRect& all) : pieces{all}, bounds(all) {}
};

// Pixels of an image whose corner is at (left, top).
struct Pieces {
    std::vector<PixelRect> pieces;
    int32_t top, left;
};

// As one path, on a page of so many pixels to a point.
void LowerPieces(int32_t kind, const Pieces& image, double scale);
void BeginClip(const Pieces& image, double scale);

bool LetsMuchThrough(const RgbImage& image);

// Whether some pixels beside and below each other hardly cover what lies beneath. Along a sharp edge there is
// but one.
bool FadesOut(const RgbImage& image);

// Of nothing but black and white.
bool IsShadow(const PSPixelMap& image, const PSPixelMap* mask);

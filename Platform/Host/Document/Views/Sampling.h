// Pictures on a device whose pixels lie otherwise than theirs. A pixel of the device shows the mean of what
// lies under it, but never of less than a pixel's size, so that those of an enlarged picture run into each
// other.
#pragma once

#include "Core/API/PixelMap.h"
#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Document/Views/Images.h"

// The whole pixels that a rectangle touches after a transformation, by more than the drift; at most so far
// away.
PixelRect BoundsAfter(const Affine& affine, const PixelRect& rect, double most, double drift = 0);

// How a picture ends where its outline runs through pixels of the device.
enum class PictureEdge {
    kNone,   // it doesn't: whoever gets it cuts it off
    kSoft,   // they are covered in part
    kStepped // they are covered when their middle is
};

class Sampler {
public:
    // For a picture of this size. An enlarged one shows its pixels when it isn't smooth.
    Sampler(const Affine& toPicture, int32_t height, int32_t width, PictureEdge edge, bool isSmooth);

    // What an area of the device needs of the picture.
    PixelRect PartFor(const PixelRect& area) const;
    // The side of a square of the device that needs no more of the picture than a core can keep at hand.
    int32_t BlockSide() const;

    // Draws an area of the device into a picture of the device whose corner is at its `top` and `left`. The
    // part has all that it needs.
    void Sample(const RgbImage& part, const PixelRect& area, RgbImage& drawn) const;

private:
    // In one direction of the picture.
    struct Direction {
        int32_t length; // pixels
        double step;    // of them under one of the device
    };
    struct Span {
        int64_t from, to; // in units of which a pixel has kUnits
    };
    static constexpr int32_t kUnits = 256;

    Span SpanAt(double place, const Direction& direction) const;
    double CoverAt(PathPoint place) const;
    bool IsOneToOne() const;
    void Copy(const RgbImage& part, const PixelRect& area, RgbImage& drawn) const;
    template <size_t kSamples, bool kIsOpaque>
    void SampleAs(const RgbImage& part, const PixelRect& area, RgbImage& drawn) const;

    const Affine toPicture;
    const Direction across, down;
    const PictureEdge edge;
    const bool isSmooth;
};

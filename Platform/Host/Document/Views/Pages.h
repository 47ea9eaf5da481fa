// Pictures of pages, layers and objects.
#pragma once

#include "Platform/Host/Document/Objects/Model.h"
#include "Platform/Windows/Gdi/Surface.h"

#include <algorithm>
#include <functional>
#include <memory>
#include <string>

// Draws what is visible of a page into the current view, layer by layer.
void DrawPage(const Page& page);
void DrawPage(const Page& page, const std::function<void(ObjectRef)>& draw);

// Pixels; what goes beyond is cut off.
constexpr int kLongestSide = 1 << 14;

// Pixels a point, across and down.
struct PictureScale {
    PictureScale(double scale) : h(scale), v(scale) {}
    PictureScale(double across, double down) : h(across), v(down) {}

    double h, v;
};

// Everything that the function draws into the current view, as a picture of an area of the document.
std::shared_ptr<Surface> Picture(const FixedRect& area, const PictureScale& scale, COLORREF ground,
                                 const std::function<void()>& draw);

// The nearest whole number of pixels, and the scale at which the area fills them: no ground shows through the
// last column and row.
SIZE PictureSize(const FixedRect& area, const PictureScale& scale);
PictureScale ScaleToFill(const FixedRect& area, const PictureScale& scale);
void FillPicture(const std::shared_ptr<Surface>& picture, COLORREF ground);

// More on such a picture, or on a part of it, with what lies above and to the left of that left out.
void DrawOnPicture(const std::shared_ptr<Surface>& picture, const FixedRect& area, const PictureScale& scale,
                   const std::function<void()>& draw, int rowsAbove = 0, int columnsBefore = 0);

// What is transparent shows in a picture that is drawn on white and on black: the ground differs there.
// Colours that are multiplied with their ground differ as well, but not all three of them; they are there on
// white alone, so that is where the colours are to be taken from. Those that lighten their ground leave white
// as it is, so they get as little opacity as can be. Pixels are 0xXXrrggbb.
inline uint8_t OpacityOf(uint32_t onWhite, uint32_t onBlack) {
    constexpr int kNearlyWhite = 250;
    int least = 255, most = 0, darkest = 255;
    for (const int shift : {0, 8, 16}) {
        const int level = int(onWhite >> shift & 0xff), through = level - int(onBlack >> shift & 0xff);
        least = std::min(least, through), most = std::max(most, through), darkest = std::min(darkest, level);
    }
    return uint8_t(255 - std::max(0, darkest < kNearlyWhite ? least : most));
}

// A picture with its own opacity: 0 where nothing was drawn.
struct RgbImage;
RgbImage PictureWithOpacity(const FixedRect& area, const PictureScale& scale,
                            const std::function<void()>& draw);
RgbImage PictureWithOpacity(const Surface& onWhite, const Surface& onBlack); // of the same size

FixedRect PageArea(const Page& page);

// Where an object may leave a mark on its page: the tips of its corners and its letters lie outside of its
// bounds.
FixedRect ReachOf(const Object& object);
bool MayReach(ObjectRef object, const FixedRect& area);

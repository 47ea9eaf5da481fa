// Pictures of pages, layers and objects.
#pragma once

#include "Platform/Host/Document/Objects/Model.h"
#include "Platform/Windows/Gdi/Surface.h"

#include <functional>
#include <memory>
#include <string>

// Draws what is visible of a page into the current view, layer by layer.
void DrawPage(const Page& page);
void DrawPage(const Page& page, const std::function<void(ObjectRef)>& draw);

// Pixels; what goes beyond is cut off.
constexpr int kLongestSide = 30000;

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

// A picture with its own opacity: 0 where nothing was drawn.
struct RgbImage;
RgbImage ImageOf(const Surface& picture);
RgbImage PictureWithOpacity(const FixedRect& area, const PictureScale& scale,
                            const std::function<void()>& draw);

FixedRect PageArea(const Page& page);

// Whether an object may leave a mark there.
bool MayReach(ObjectRef object, const FixedRect& area);

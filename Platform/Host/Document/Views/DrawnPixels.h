// Drawing that changes the pixels of a view's device, and not only puts shapes on them.
#pragma once

#include "Core/API/Drawing.h"
#include "Core/API/PixelMap.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

class Surface;
struct View;

// Whether the view's shapes and pictures end as pixels, and nobody has taken them over.
bool DrawsPixels(const View& view);

// Where pixels of the device lie on the page, and the nearest ones to an area.
FixedRect AreaOfPixels(const PixelRect& pixels, const ViewSettings& settings);
PixelRect PixelsOfArea(const FixedRect& area, const ViewSettings& settings);

// Of the page, what the device shows now, or the exporter takes; none when that isn't known.
std::optional<FixedRect> SeenArea(const View& view);

// The pixels that an area and the lines around it touch, which are never thinner than a pixel, as far as the
// context shows them.
PixelRect ShownPixels(const FixedRect& area, const ViewSettings& settings);

// What is drawn on these pixels of the device shows on what was there before, on each as far as its level
// says.
using LevelsOfPixels = std::function<std::vector<uint8_t>(const Surface& drawn)>;
void DrawOnPixels(const PixelRect& place, const std::function<void()>& draw, const LevelsOfPixels& levels);

// What would be drawn on these pixels, alone on a clear surface.
std::shared_ptr<Surface> DrawnApart(const PixelRect& place, bool isSmooth, const std::function<void()>& draw);

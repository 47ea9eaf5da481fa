// How objects become raster images.
#pragma once

#include "Core/API/ImageDocs.h"
#include "Core/API/Views.h"
#include "Platform/Host/Document/Views/Images.h"

#include <optional>

struct Document;

// What holds while nobody says otherwise; an export sets it for its time.
struct RenderDefaults {
    double dotsPerInch = 72;
    int32_t width = 0; // of an image in pixels, whatever resolution that takes
    bool isSmooth = true;
    bool isExact = false; // somebody asked for this size; else it is the document's own
    std::optional<ImageMode> mode;
    std::optional<bool> hasPaper;
    bool isSelection = false; // the file holds no more than the selected objects, and so do previews in it
};

// Dots per inch for an image of an area of the document.
double WantedResolution(const Document& document, const FixedRect& area);

// Plans in millimetres can lie on a page of ten metres. Its picture shows all of it, with as many dots as are
// of use; usual pages and photographs keep theirs.
double MostDotsPerInch(const FixedRect& area, bool isDrawing);

// An image of its own for the pixels, in the mode RGB, grey, indexed (216 even colours) or bitmap. It keeps
// their opacity where colours can be mixed; they lie over white then.
Status MakeImage(const RgbImage& pixels, ImageMode mode, double dotsPerInch, ImageRef* result);

// Operations that modules get too: Core/API/Views.h tells what they do.
void DisposeRenderer(RendererRef renderer);
Status DrawPageArea(RendererRef renderer, PageRef page, const FixedRect* area, int32_t options,
                    int32_t unused);
Status CreateRenderer(RendererRef* renderer, int32_t kind, int32_t resolution);

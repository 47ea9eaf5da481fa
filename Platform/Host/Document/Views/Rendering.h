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
    bool isSmooth = true;
    bool isExact = false; // somebody asked for this resolution; else it is the document's own
    std::optional<ImageMode> mode;
    std::optional<bool> hasPaper;
};

// RenderRequest.renderFlag: without the paper, so that what is transparent stays so.
constexpr int32_t kRenderWithoutPaper = 0x40;

// Dots per inch for the pictures of a document.
double WantedResolution(const Document& document);

// Plans in millimetres can lie on a page of ten metres. Its picture shows all of it, with as many dots as are
// of use; photographs keep theirs.
double MostDotsPerInch(const FixedRect& area, bool isDrawing);

// An image of its own for the pixels, in the mode RGB, grey, indexed (216 even colours) or bitmap. It keeps
// their opacity where colours can be mixed; they lie over white then.
Status MakeImage(const RgbImage& pixels, ImageMode mode, double dotsPerInch, ImageRef* result);

// Operations that modules get too: Core/API/Views.h tells what they do.
void DisposeRenderer(RendererRef renderer);
Status DrawPageArea(RendererRef renderer, PageRef page, const FixedRect* area, int32_t options,
                    int32_t unused);
Status CreateRenderer(RendererRef* renderer, int32_t kind, int32_t resolution);

// Pages as pixels, and the renderer with which exporters have pages drawn.
#include "Platform/Host/Document/Views/Rendering.h"
#include "Platform/Host/Document/Layers/Layers.h"
#include "Platform/Host/Document/Views/Device.h"
#include "Platform/Host/Document/Views/Exporting.h"
#include "Platform/Host/Document/Views/Images.h"
#include "Platform/Host/Document/Views/ObjectImages.h"
#include "Platform/Host/Document/Views/Pages.h"
#include "Platform/Host/Document/Views/Procs.h"
#include "Platform/Host/Document/Views/View.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tools/Suites.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <utility>

namespace {
constexpr int32_t kScreenResolution = 72;

struct Renderer {
    int32_t kind, resolution;
    int32_t (*filter)(ObjectRef object, void* data) = nullptr;
    void* filterData = nullptr;
    COLORREF background = 0xffffff;
    int32_t mode = 0, offset = 0, quality = 3;
    int32_t antialiasing = 4;
    int32_t fringe = 0;
};
struct Renderers {
    std::map<int32_t, Renderer> byReference;
    int32_t made = 0;
};

Renderer* Find(RendererRef reference) {
    auto& renderers = State<Renderers>().byReference;
    const auto found = renderers.find(reference.value);
    return found == renderers.end() ? nullptr : &found->second;
}
} // namespace

Status CreateRenderer(RendererRef* reference, int32_t kind, int32_t resolution) {
    constexpr int32_t kWithoutTransparency = 4;
    if (kind == kWithoutTransparency) CurrentView().DrawFor(Purpose::OpaqueExporter());
    Renderers& renderers = State<Renderers>();
    *reference = {++renderers.made};
    renderers.byReference[reference->value] = {kind, resolution > 0 ? resolution : kScreenResolution};
    return kNoError;
}

void DisposeRenderer(RendererRef reference) {
    State<Renderers>().byReference.erase(reference.value);
}

namespace {
// The area is in pixels of the view's resolution.
FixedRect InPoints(const FixedRect& area) {
    const int32_t resolution = CurrentView().record.resolution;
    const double scale = resolution ? double(kScreenResolution) / resolution : 1;
    const auto points = [=](Fixed side) { return ToFixed(ToPoints(side) * scale); };
    return {points(area.top), points(area.left), points(area.bottom), points(area.right)};
}

template <bool kWithText>
Status DrawPageArea(RendererRef reference, PageRef pageReference, const FixedRect* area, int32_t, int32_t) {
    const Renderer* renderer = Find(reference);
    const Page* page = FindPage(pageReference);
    if (!renderer || !page) return kBadParameter;
    const Purpose purpose = CurrentView().purpose;
    const auto drawPage = [&](const std::function<void(ObjectRef)>& draw) {
        purpose.GoesToExporter() ? DrawPageForExporter(*page, ExportedObjects::Printed, draw)
                                 : DrawPage(*page, draw);
    };
    if (renderer->filter) {
        const auto isWanted = [=](ObjectRef object) {
            return renderer->filter(object, renderer->filterData) == 1;
        };
        ObjectImages images(*page, {isWanted, area ? InPoints(*area) : PageArea(*page), renderer->background,
                                    renderer->antialiasing > 0, renderer->fringe, !kWithText});
        drawPage([&](ObjectRef object) { images.Draw(object); });
        return kNoError;
    }
    // Shapes that reach into the area go on whole: who takes them, or the device, cuts them off.
    drawPage([&](ObjectRef object) {
        if (area && !MayReach(object, InPoints(*area))) return;
        if (!purpose.IsForExporter() || IsLayerPrintableOnPage(page->reference, GetObjectLayer(object)))
            DrawObject(object);
    });
    return kNoError;
}

void SetObjectFilter(RendererRef reference, int32_t (*filter)(ObjectRef, void*), void* data) {
    if (Renderer* renderer = Find(reference)) {
        renderer->filter = filter;
        renderer->filterData = data;
    }
}
void SetRendererMode(RendererRef reference, int32_t mode) {
    if (Renderer* renderer = Find(reference)) renderer->mode = mode;
}
void SetRendererOffset(RendererRef reference, int32_t offset) {
    if (Renderer* renderer = Find(reference)) renderer->offset = offset;
}
void SetRendererQuality(RendererRef reference, int32_t quality) {
    if (Renderer* renderer = Find(reference)) renderer->quality = quality;
}
void SetRendererBackground(RendererRef reference, const ColorSpec* color) {
    if (Renderer* renderer = Find(reference)) renderer->background = ColorOf(*color);
}
void SetRendererAntialiasing(RendererRef reference, int32_t edges, int32_t text, int32_t level) {
    if (Renderer* renderer = Find(reference)) renderer->antialiasing = edges || text ? level : 0;
}
// Images that aren't clipped to their object's bounds take no more of the margin than smoothed edges need.
void SetRendererClipping(RendererRef reference, int32_t clips, int32_t margin) {
    constexpr int32_t kWidestFringe = 1;
    if (Renderer* renderer = Find(reference))
        renderer->fringe = clips ? 0 : std::clamp(margin, 0, kWidestFringe);
}

Status RenderPageImage(PageRef reference, const PSPixelMap* image, const PSPixelMap* mask, int32_t antialias,
                       Fixed scale) {
    const Page* page = FindPage(reference);
    if (!page) return kBadParameter;
    bool& isSmooth = State<RenderDefaults>().isSmooth;
    const bool wasSmooth = std::exchange(isSmooth, antialias != 0);
    const FixedRect area = PageArea(*page);
    // The page fills the image, however its size was rounded.
    const auto filling = [&](int32_t sidePixels, Fixed side) {
        const double points = std::max(ToPoints(side), 1e-3);
        return std::abs(points * ToPoints(scale) - sidePixels) < 1 ? sidePixels / points : ToPoints(scale);
    };
    const PictureScale filled{filling(image->bounds.right - image->bounds.left, area.right),
                              filling(image->bounds.bottom - image->bounds.top, area.bottom)};
    RgbImage pixels = PictureWithOpacity(area, filled, [&] {
        const OwnDrawing paper(CurrentView().purpose.PictureOnNothing());
        DrawPage(*page);
    });
    isSmooth = wasSmooth;
    const int32_t height = std::min(pixels.height, image->bounds.bottom - image->bounds.top);
    const int32_t width = std::min(pixels.width, image->bounds.right - image->bounds.left);
    const std::vector<uint8_t> opacity = pixels.opacity;
    pixels.LayOn(255);
    const auto at = [](const PSPixelMap& map, int32_t y, int32_t x) {
        return map.baseAddr + ptrdiff_t(y) * map.rowBytes + ptrdiff_t(x) * map.colBytes;
    };
    for (int32_t y = 0; y < height; y++)
        for (int32_t x = 0; x < width; x++) {
            const size_t place = size_t(y) * size_t(pixels.width) + size_t(x);
            for (int32_t c = 0; c < 3; c++)
                at(*image, y, x)[ptrdiff_t(c) * image->planeBytes] = pixels.pixels[place * 3 + size_t(c)];
            if (mask) *at(*mask, y, x) = opacity[place];
        }
    return kNoError;
}
} // namespace

Status DrawPageArea(RendererRef renderer, PageRef page, const FixedRect* area, int32_t options,
                    int32_t unused) {
    return DrawPageArea<false>(renderer, page, area, options, unused);
}

void BuildRendering(ViewProcs& procs) {
    procs.RenderPageImage = RenderPageImage;

    auto& suite = HostSuite<ViewDrawSuite>("KTR ZV View Draw Suite", 1);
    suite.CreateRenderer = CreateRenderer;
    suite.DisposeRenderer = DisposeRenderer;
    suite.DrawPageArea = DrawPageArea;
    suite.DrawPageAreaWithText = DrawPageArea<true>;
    suite.SetObjectFilter = SetObjectFilter;
    suite.SetRendererMode = SetRendererMode;
    suite.SetRendererOffset = SetRendererOffset;
    suite.SetRendererQuality = SetRendererQuality;
    suite.SetRendererBackground = SetRendererBackground;
    suite.SetRendererAntialiasing = SetRendererAntialiasing;
    suite.SetRendererClipping = SetRendererClipping;
    hostGlobals->hostServices->viewDraw = &suite;
}

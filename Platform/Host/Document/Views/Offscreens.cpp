// Drawing buffers in memory: pictures of 1 to 24 bits that the current view draws into.
#include "Platform/Host/Document/Images/ColorRows.h"
#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Document/Views/Procs.h"
#include "Platform/Host/Document/Views/View.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Host/Ground/RefTable.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Unbuilt.h"
#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/Gdi/Surface.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <optional>

namespace {
struct Offscreen {
    int32_t height = 0, width = 0, depth = 0;
    ZVFixedPoint origin{}; // of the frame in the document
    HDC context;
    HBITMAP bitmap;
    uint8_t* pixels = nullptr;
    PSPixelMap target{}; // pixels of the caller's that take the picture, if it has an address
    std::optional<OwnDrawing> asItLooks;

    int32_t RowBytes() const { return (width * depth + 31) / 32 * 4; }
    ~Offscreen() {
        DeleteDC(context);
        DeleteObject(bitmap);
    }
};
struct Offscreens : RefTable<OffscreenKind, Offscreen> {};

constexpr int32_t kScreenDepth = 24;
constexpr int32_t kMostSide = 30000;

Offscreen* Find(OffscreenRef offscreen) {
    return State<Offscreens>().Find(offscreen);
}

// The 216 colours whose components are multiples of 51, then greys.
const RGBQUAD* GetHostPalette() {
    static const std::array<RGBQUAD, 256> palette = [] {
        std::array<RGBQUAD, 256> colors{};
        for (int i = 0; i < 216; ++i)
            colors[size_t(i)] = {uint8_t(i % 6 * 51), uint8_t(i / 6 % 6 * 51), uint8_t(i / 36 * 51), 0};
        for (int i = 216; i < 256; ++i) {
            const uint8_t gray = uint8_t((i - 215) * 255 / 41);
            colors[size_t(i)] = {gray, gray, gray, 0};
        }
        return colors;
    }();
    return palette.data();
}

Status Make(int32_t height, int32_t width, int32_t depth, OffscreenRef* reference) {
    *reference = {};
    if (height < 1 || width < 1 || height > kMostSide || width > kMostSide) return kBadParameter;
    auto made = std::make_unique<Offscreen>();
    made->height = height;
    made->width = width;
    made->depth = depth;
    struct {
        BITMAPINFOHEADER header;
        RGBQUAD colors[256];
    } info{};
    info.header = {sizeof(BITMAPINFOHEADER), width, -height, 1, WORD(depth), BI_RGB, 0, 0, 0, 0, 0};
    if (depth == 8) std::copy_n(GetHostPalette(), 256, info.colors);
    if (depth == 1) info.colors[0] = {255, 255, 255, 0}; // a set bit is black
    made->context = CreateCompatibleDC(nullptr);
    void* bits = nullptr;
    made->bitmap = CreateDIBSection(made->context, reinterpret_cast<BITMAPINFO*>(&info), DIB_RGB_COLORS,
                                    &bits, nullptr, 0);
    if (!made->bitmap) return kOutOfMemory;
    SelectObject(made->context, made->bitmap);
    made->pixels = static_cast<uint8_t*>(bits);
    *reference = State<Offscreens>().Add(std::move(made));
    return kNoError;
}
} // namespace

Status NewOffscreen(const FixedRect* frame, int32_t depth, OffscreenRef* offscreen) {
    const auto pixels = [](Fixed from, Fixed to) {
        return int32_t((int64_t(to) - from + kFixedOne - 1) >> 16);
    };
    if (depth == 0) depth = kScreenDepth;
    if (depth != 1 && depth != 8 && depth != 16 && depth != 24) return kBadParameter;
    const Status status =
        Make(pixels(frame->top, frame->bottom), pixels(frame->left, frame->right), depth, offscreen);
    if (status == kNoError) Find(*offscreen)->origin = {frame->top, frame->left};
    return status;
}

static PSPixelMap MapOf(const Offscreen& offscreen) {
    const PixelRect bounds = {0, 0, offscreen.height, offscreen.width};
    const int32_t rowBytes = offscreen.RowBytes(), depth = offscreen.depth;
    if (depth == 24) return {1, bounds, kRgbMode, rowBytes, 3, -1, offscreen.pixels + 2}; // blue comes first
    const ImageMode mode = depth == 1 ? kBitmapMode : kIndexedMode;
    return {1, bounds, mode, rowBytes, std::max(depth / 8, 1), 1, offscreen.pixels};
}

// Between the buffer and the caller's own pixels.
static void PutPixels(const Offscreen& offscreen, bool toCaller) {
    const PSPixelMap own = MapOf(offscreen);
    ConvertPixelMap(toCaller ? &own : &offscreen.target, toCaller ? &offscreen.target : &own, nullptr);
}

static Status NewOffscreenForPixels(const PSPixelMap* pixels, OffscreenRef* offscreen) {
    const PixelRect& bounds = pixels->bounds;
    const Status status = Make(bounds.bottom - bounds.top, bounds.right - bounds.left, 24, offscreen);
    if (status != kNoError) return status;
    Find(*offscreen)->target = *pixels;
    PutPixels(*Find(*offscreen), false);
    return kNoError;
}

bool LockOffscreen(OffscreenRef reference) {
    Offscreen* const offscreen = Find(reference);
    if (!offscreen) return false;
    if (offscreen->target.imageMode == kGrayMode)
        offscreen->asItLooks.emplace(CurrentView().purpose.PictureIn(DrawnInks::None)); // a mask
    PushDrawingPort(offscreen->context, 0, 1);
    CurrentView().settings.origin = offscreen->origin;
    return true;
}

void UnlockOffscreen(OffscreenRef reference) {
    Offscreen* const offscreen = Find(reference);
    if (!offscreen) return;
    offscreen->asItLooks.reset();
    PopDrawingPort(0);
    if (offscreen->target.baseAddr) PutPixels(*offscreen, true);
}

static HDC GetOffscreenContext(OffscreenRef offscreen) {
    return Find(offscreen) ? Find(offscreen)->context : HDC();
}

void GetOffscreenPixelMap(OffscreenRef offscreen, PSPixelMap* pixels) {
    *pixels = Find(offscreen) ? MapOf(*Find(offscreen)) : PSPixelMap{};
}

static void SetOffscreenColors(OffscreenRef offscreen, const RGBQUAD* colors) {
    if (Find(offscreen)) SetDIBColorTable(Find(offscreen)->context, 0, 256, colors);
}

static void SetOffscreenAntialiasing(OffscreenRef offscreen, int32_t level) {
    if (Find(offscreen)) SetAntialiasing(Find(offscreen)->context, level > 0);
}

void DisposeOffscreen(OffscreenRef offscreen) {
    State<Offscreens>().Remove(offscreen);
}

void BuildOffscreens(OffscreenProcs& procs) {
    procs.NewOffscreen = NewOffscreen;
    procs.NewOffscreenForPixels = NewOffscreenForPixels;
    procs.DisposeOffscreen = DisposeOffscreen;
    procs.SetOffscreenAntialiasing = SetOffscreenAntialiasing;
    procs.SetOffscreenColors = SetOffscreenColors;
    procs.GetHostPalette = GetHostPalette;
    procs.LockOffscreen = LockOffscreen;
    procs.UnlockOffscreen = UnlockOffscreen;
    procs.GetOffscreenContext = GetOffscreenContext;
    procs.GetOffscreenPixelMap = GetOffscreenPixelMap;
    // No module here makes pictures, so any that comes is empty.
    procs.GetPictureFrame = [](PictureRef, FixedRect* frame) { *frame = {}; };
    DoesNothing(procs.DrawPicture);
}

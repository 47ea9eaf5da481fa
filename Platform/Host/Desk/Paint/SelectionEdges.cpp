#include "Platform/Host/Desk/Paint/SelectionEdges.h"

#include "Platform/Host/Desk/Paint/PaintMode.h"
#include "Platform/Host/Desk/Paint/Selection.h"
#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Document/Images/PaintDocuments.h"
#include "Platform/Host/Document/Views/Window.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/Kernel.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>
#include <utility>

namespace {
constexpr int32_t kDash = 4;
constexpr uint32_t kStep = 100; // milliseconds for a pixel of the way

// Pixels of the view or an image within a rectangle, 1 for the selected ones; all around nothing is selected.
struct Bitmap {
    PixelRect bounds{};
    std::vector<uint8_t> pixels;

    explicit Bitmap(const PixelRect& bounds)
        : bounds(bounds),
          pixels(IsEmpty(bounds) ? 0
                                 : size_t(bounds.bottom - bounds.top) * size_t(bounds.right - bounds.left)) {}
    size_t IndexOf(int32_t y, int32_t x) const {
        return size_t(y - bounds.top) * size_t(bounds.right - bounds.left) + size_t(x - bounds.left);
    }
    bool Has(int32_t y, int32_t x) const {
        return y >= bounds.top && x >= bounds.left && y < bounds.bottom && x < bounds.right;
    }
    bool At(int32_t y, int32_t x) const { return Has(y, x) && pixels[IndexOf(y, x)]; }
};

struct EdgePixel {
    int32_t y, x;
    int32_t way; // along the edge
};

// The edges are traced again only when the selection or its place in the view has changed.
struct TracedEdges {
    std::optional<Channel> mask;
    ShortPoint floatPosition{};
    std::array<double, 9> toView{};
    std::vector<EdgePixel> pixels;
    uint32_t step = 0; // shown everywhere, also where only a part is painted again
};

struct DraggedEdges {
    int32_t down = 0, right = 0;
};

uint32_t StepNow() {
    return GetTickCount() / kStep % (2 * kDash);
}

Bitmap SelectedInImage(const PaintDocument& document, const Channel& mask) {
    const ImageDocInfo& info = document.info;
    const bool isFloating = info.selectionKind == kSelectionFloating;
    const int32_t down = isFloating ? info.floatPosition.v : 0, right = isFloating ? info.floatPosition.h : 0;
    const ShortRect& around = info.selectionBounds;
    Bitmap selected(
        Intersect({around.top, around.left, around.bottom, around.right}, {0, 0, info.height, info.width}));
    const PixelRect& part = selected.bounds;
    if (IsEmpty(part)) return selected;
    selected.pixels =
        Pixels(mask, {part.top - down, part.left - right, part.bottom - down, part.right - right});
    for (uint8_t& pixel : selected.pixels) pixel = pixel >= 128;
    return selected;
}

POINT Through(const double* matrix, double x, double y) {
    return {LONG(std::floor(x * matrix[0] + y * matrix[3] + matrix[6])),
            LONG(std::floor(x * matrix[1] + y * matrix[4] + matrix[7]))};
}

// A pixel of the view is selected when any of the image under it is. All of those are found through the one
// in its middle and through those at the selection's edge.
Bitmap SelectedInView(const ImageDocInfo& info, const Bitmap& selected) {
    const ShortRect around = PixelsInView(info, selected.bounds);
    ShortRect view;
    GetViewRect(&view);
    Bitmap shown(Intersect({around.top, around.left, around.bottom, around.right},
                           {view.top, view.left, view.bottom, view.right}));
    for (int32_t y = shown.bounds.top; y < shown.bounds.bottom; ++y)
        for (int32_t x = shown.bounds.left; x < shown.bounds.right; ++x) {
            const POINT middle = Through(info.viewToDocument, x + 0.5, y + 0.5);
            shown.pixels[shown.IndexOf(y, x)] = selected.At(middle.y, middle.x);
        }
    const PixelRect& part = selected.bounds;
    for (int32_t y = part.top; y < part.bottom; ++y)
        for (int32_t x = part.left; x < part.right; ++x) {
            if (!selected.pixels[selected.IndexOf(y, x)]) continue;
            if (selected.At(y, x - 1) && selected.At(y, x + 1) && selected.At(y - 1, x) &&
                selected.At(y + 1, x))
                continue;
            const POINT place = Through(info.documentToView, x + 0.5, y + 0.5);
            if (shown.Has(place.y, place.x)) shown.pixels[shown.IndexOf(place.y, place.x)] = 1;
        }
    return shown;
}

// Follows each edge clockwise, from side to side of its pixels.
std::vector<EdgePixel> Trace(const Bitmap& shown) {
    constexpr struct {
        int32_t y, x;
    } kOutwards[] = {{-1, 0}, {0, 1}, {1, 0}, {0, -1}}; // top, right, bottom, left
    constexpr uint8_t kHasPlace = 2, kHasTop = 4;
    std::vector<uint8_t> passed(shown.pixels.size());
    std::vector<EdgePixel> edges;
    const auto follow = [&](const int32_t firstY, const int32_t firstX) {
        int32_t y = firstY, x = firstX, side = 0, way = 0;
        do {
            uint8_t& marks = passed[shown.IndexOf(y, x)];
            if (!(marks & kHasPlace)) edges.push_back({y, x, way});
            marks |= uint8_t(kHasPlace | (side == 0 ? kHasTop : 0));
            const auto out = kOutwards[side], along = kOutwards[(side + 1) % 4];
            if (!shown.At(y + along.y, x + along.x) && !shown.At(y + along.y + out.y, x + along.x + out.x)) {
                side = (side + 1) % 4;
                continue;
            }
            y += along.y, x += along.x, ++way;
            if (shown.At(y + out.y, x + out.x)) y += out.y, x += out.x, side = (side + 3) % 4;
        } while (y != firstY || x != firstX || side != 0);
    };
    for (int32_t y = shown.bounds.top; y < shown.bounds.bottom; ++y)
        for (int32_t x = shown.bounds.left; x < shown.bounds.right; ++x)
            if (shown.At(y, x) && !shown.At(y - 1, x) && !(passed[shown.IndexOf(y, x)] & kHasTop))
                follow(y, x);
    return edges;
}

bool IsSame(const Channel& mask, const Channel& other) {
    if (mask.Height() != other.Height() || mask.Width() != other.Width()) return false;
    for (int32_t tile = 1; tile <= mask.CountTiles(); ++tile)
        if (!mask.SharesTile(other, tile)) return false;
    return true;
}

const TracedEdges& TraceEdges(const PaintDocument& document, const Channel& mask) {
    TracedEdges& traced = State<TracedEdges>();
    const ImageDocInfo& info = document.info;
    const auto toView = std::to_array(info.documentToView);
    if (traced.mask && traced.toView == toView && traced.floatPosition.v == info.floatPosition.v &&
        traced.floatPosition.h == info.floatPosition.h && IsSame(mask, *traced.mask))
        return traced;
    traced = {mask, info.floatPosition, toView, Trace(SelectedInView(info, SelectedInImage(document, mask))),
              traced.step};
    return traced;
}
} // namespace

void DrawSelectionEdges(HDC context, const PaintDocument& document, const RECT& area) {
    const std::optional<Channel> mask = SelectedShape(document);
    if (!mask) return;
    const TracedEdges& edges = TraceEdges(document, *mask);
    const auto [down, right] = State<DraggedEdges>();
    const double* toView = document.info.documentToView;
    const auto across = int32_t(std::lround(right * toView[0] + down * toView[3])),
               along = int32_t(std::lround(right * toView[1] + down * toView[4]));
    for (const EdgePixel& edge : edges.pixels) {
        const int32_t y = edge.y + along, x = edge.x + across;
        if (y >= area.top && y < area.bottom && x >= area.left && x < area.right)
            SetPixel(context, x, y,
                     (uint32_t(edge.way) + edges.step) / kDash % 2 ? RGB(255, 255, 255) : RGB(0, 0, 0));
    }
}

void ShowDraggedEdges(DocumentRef document, int32_t down, int32_t right) {
    const DraggedEdges now{down, right}, before = std::exchange(State<DraggedEdges>(), now);
    const PaintDocument* painted = FindPaintDocument(document);
    if (!painted || painted->info.selectionKind == kSelectionNone) return;
    const ShortRect& around = painted->info.selectionBounds;
    for (const DraggedEdges& place : {before, now})
        RedrawPaintArea(document, {around.top + place.down, around.left + place.right,
                                   around.bottom + place.down, around.right + place.right});
    RefreshDocumentWindow();
}

void MarchSelectionEdges() {
    const DocumentRef document = GetPaintEditDocument();
    const PaintDocument* edited = FindPaintDocument(document);
    uint32_t& step = State<TracedEdges>().step;
    if (!edited || !edited->info.edgesShown || step == StepNow()) return;
    step = StepNow();
    const ShortRect& around = edited->info.selectionBounds;
    RedrawPaintArea(document, {around.top, around.left, around.bottom, around.right});
}

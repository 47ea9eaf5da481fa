#include "Platform/Host/Document/Views/PagePicture.h"
#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Document/Views/ClipPaths.h"
#include "Platform/Host/Document/Views/Pages.h"
#include "Platform/Host/Document/Views/Rendering.h"
#include "Platform/Host/Document/Views/View.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Host/Ground/State.h"

#include <algorithm>
#include <cmath>
#include <utility>

// Only the pieces of a page that somebody wants are painted. All pictures share the memory, since a page with
// process inks has several.
constexpr int32_t kPieceSide = 1024;
constexpr size_t kMostPieces = 96; // 384 MB

PagePicture::PagePicture(const Page& page, const PixelRect& area, double scale, COLORREF background,
                         bool isSmooth)
    : page(page), area(area), scale(scale), background(background), isSmooth(isSmooth) {}

PagePicture::~PagePicture() {
    for (const auto& [corner, piece] : pieces) uses->erase(piece.use);
}

RgbImage PagePicture::Part(const PixelRect& place, size_t count) {
    RgbImage part;
    part.height = std::min(place.bottom - place.top, kLongestSide);
    part.width = std::min(place.right - place.left, kLongestSide);
    part.pixels.resize(size_t(part.height) * size_t(part.width) * 3);
    const PixelRect shown{place.top, place.left, place.top + part.height, place.left + part.width};
    const auto startOf = [](int32_t at, int32_t first) { return at - (at - first) % kPieceSide; };
    for (int32_t top = startOf(shown.top, area.top); top < shown.bottom; top += kPieceSide)
        for (int32_t left = startOf(shown.left, area.left); left < shown.right; left += kPieceSide) {
            const PixelRect piece = Intersect({top, left, top + kPieceSide, left + kPieceSide}, area);
            const PixelRect common = Intersect(piece, shown);
            const Surface& picture = PieceWith(piece, count);
            for (int32_t y = common.top; y < common.bottom; ++y) {
                const uint32_t* from = picture.Row(y - top) + (common.left - left);
                uint8_t* to = &part.pixels[(size_t(y - shown.top) * size_t(part.width) +
                                            size_t(common.left - shown.left)) *
                                           3];
                for (int32_t x = common.left; x < common.right; ++x, ++from)
                    for (const int shift : {16, 8, 0}) *to++ = uint8_t(*from >> shift);
            }
        }
    return part;
}

const Surface& PagePicture::PieceWith(const PixelRect& place, size_t count) {
    const Corner corner(place.top, place.left);
    if (const auto known = pieces.find(corner); known != pieces.end())
        uses->splice(uses->begin(), *uses, known->second.use);
    else {
        if (uses->size() >= kMostPieces) {
            const Use oldest = uses->back();
            uses->pop_back();
            oldest.page->pieces.erase(oldest.piece);
        }
        auto picture = std::make_shared<Surface>(place.right - place.left, place.bottom - place.top);
        FillPicture(picture, background);
        pieces[corner] = {picture, 0, uses->insert(uses->begin(), {this, corner})};
    }
    Piece& piece = pieces[corner];
    if (piece.painted < count) Paint(piece, place, count);
    return *piece.picture;
}

void PagePicture::Paint(Piece& piece, const PixelRect& place, size_t count) {
    constexpr PixelAnchor kPage{};
    bool& drawsSmoothly = State<RenderDefaults>().isSmooth;
    const bool wasSmooth = std::exchange(drawsSmoothly, isSmooth);
    const OwnDrawing pixels(CurrentView().purpose.Picture());
    while (piece.painted < count) {
        const std::optional<PixelAnchor> own = items[piece.painted].anchor;
        size_t end = piece.painted + 1;
        while (end < count && !own && !items[end].anchor) ++end;
        const PixelAnchor& anchor = own ? *own : kPage;
        const auto draw = [&] {
            const std::optional<Matrix>& axes = page.document->axes;
            ViewSettings& settings = CurrentView().settings;
            settings.hasAxes = axes.has_value();
            if (axes) settings.axes = *axes;
            std::vector<ObjectRef> objects;
            for (; piece.painted < end; ++piece.painted)
                if (Reaches(items[piece.painted], place)) objects.push_back(items[piece.painted].object);
            DrawOutOfGroups(objects);
        };
        DrawOnPicture(piece.picture, anchor.point, scale, draw, place.top - anchor.row,
                      place.left - anchor.column);
    }
    drawsSmoothly = wasSmooth;
}

bool PagePicture::Reaches(Item& item, const PixelRect& place) const {
    const Object* object = FindObject(item.object);
    if (!object) return false;
    if (page.document->axes) return true;
    constexpr double kThinLine = 1; // pixel
    if (!item.reach) item.reach = PixelsOf(OuterBounds(*object), scale, kThinLine);
    return !IsEmpty(Intersect(*item.reach, place));
}

PixelRect PixelsOf(const FixedRect& rect, double scale, double fringe) {
    const auto before = [&](Fixed side) { return int32_t(std::floor(ToPoints(side) * scale - fringe)); };
    const auto behind = [&](Fixed side) { return int32_t(std::ceil(ToPoints(side) * scale + fringe)); };
    return {before(rect.top), before(rect.left), behind(rect.bottom), behind(rect.right)};
}

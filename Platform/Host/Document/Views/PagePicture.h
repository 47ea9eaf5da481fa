// How a page looks up to one of its objects. Each picture goes on from the one before, so that many of them
// cost no more than painting the page once.
#pragma once

#include "Core/API/PixelMap.h"
#include "Platform/Host/Document/Objects/Model.h"
#include "Platform/Host/Document/Views/Images.h"
#include "Platform/Windows/Gdi/Surface.h"

#include <iterator>
#include <list>
#include <map>
#include <memory>
#include <optional>
#include <utility>
#include <vector>

// A point of the page, and the pixel on whose corner it is drawn.
struct PixelAnchor {
    FixedRect point; // without a size
    int32_t row, column;
};

class PagePicture {
public:
    // The area is in pixels, of which `scale` make a point.
    PagePicture(const Page& page, const PixelRect& area, double scale, COLORREF background, bool isSmooth);
    PagePicture(const PagePicture&) = delete;
    PagePicture& operator=(const PagePicture&) = delete;
    ~PagePicture();

    // On top of those before. One without an anchor lies where it does on the page.
    void Add(ObjectRef object, const std::optional<PixelAnchor>& anchor = {}) {
        items.push_back({object, anchor, {}});
    }
    // All that another picture has got since.
    void AddFrom(const PagePicture& other) {
        items.insert(items.end(), other.items.begin() + std::ssize(items), other.items.end());
    }
    size_t CountObjects() const { return items.size(); }

    // A part of the area with so many of the objects. What goes beyond kLongestSide is cut off.
    RgbImage Part(const PixelRect& place, size_t count);

private:
    struct Item {
        ObjectRef object;
        std::optional<PixelAnchor> anchor;
        std::optional<PixelRect> reach; // found when it is needed
    };

    using Corner = std::pair<int32_t, int32_t>; // the top left pixel of a piece
    struct Use {
        PagePicture* page;
        Corner piece;
    };

    // A piece of the area, with the first `painted` of the objects.
    struct Piece {
        std::shared_ptr<Surface> picture;
        size_t painted = 0;
        std::list<Use>::iterator use;
    };

    const Surface& PieceWith(const PixelRect& place, size_t count);
    void Paint(Piece& piece, const PixelRect& place, size_t count);
    bool Reaches(Item& item, const PixelRect& place) const;

    const Page& page;
    const PixelRect area;
    const double scale;
    const COLORREF background;
    const bool isSmooth;
    std::vector<Item> items;
    std::map<Corner, Piece> pieces;

    using Uses = std::list<Use>; // of the pieces of all pictures, the latest first
    static inline const std::shared_ptr<Uses> allUses = std::make_shared<Uses>();
    const std::shared_ptr<Uses> uses = allUses; // it stays as long as any picture does
};

// The pixels that a rectangle of the page touches.
PixelRect PixelsOf(const FixedRect& rect, double scale, double fringe = 0);

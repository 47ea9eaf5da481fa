// A page for an exporter that chooses which objects it wants as pixels. Each such object reaches
// DrawViewImage as an opaque image of the page within the object's bounds, outside of any object's bracket.
// The members of a group that isn't chosen are asked for one by one.
#pragma once

#include "Core/API/PixelMap.h"
#include "Platform/Host/Document/Objects/Model.h"
#include "Platform/Windows/Gdi/Surface.h"

#include <functional>
#include <memory>
#include <optional>
#include <unordered_map>
#include <vector>

constexpr int32_t kOverhang = 16; // how far letters and corners may reach beyond an object's bounds

struct ObjectImageRules {
    std::function<bool(ObjectRef)> isWanted;
    FixedRect area; // of the page; images end there
    COLORREF background;
    bool isSmooth;
    int32_t fringe;         // pixels around an object's bounds
    bool showsFinishedPage; // else an image has nothing of what lies above its object
};

class ObjectImages {
public:
    ObjectImages(const Page& page, ObjectImageRules rules);
    ObjectImages(const ObjectImages&) = delete;
    ~ObjectImages();

    // For each object of the page's layers, from the bottom up.
    void Draw(ObjectRef object) { Draw(object, 0); }

private:
    // A point of the page, and the pixel on whose corner it is drawn.
    struct Anchor {
        FixedRect point; // without a size
        int32_t row, column;
    };
    struct Item {
        ObjectRef object;
        PixelRect bounds;
        std::optional<Anchor> anchor;
    };

    void List(const Object& object);
    void Draw(ObjectRef object, size_t end);
    void HandOn(PixelRect place, size_t end);
    void Paint(const std::shared_ptr<Surface>& surface, const PixelRect& place, size_t first, size_t end);
    std::shared_ptr<Surface> Ground(const PixelRect& place) const;
    std::optional<Anchor> AnchorOf(const Object& object) const;
    PixelRect PixelsOf(const Object& object) const;
    PixelRect PixelsOf(const FixedRect& rect, double fringe) const;
    FixedRect PointsOf(const PixelRect& rect) const;

    const Page& page;
    const ObjectImageRules rules;
    const double scale;
    const PixelRect area;
    std::vector<Item> items;                  // what is painted, in its order
    std::unordered_map<int32_t, size_t> ends; // by object: how many of them make the page up to it
    std::shared_ptr<Surface> picture;         // of the whole area, with the first `painted` of them
    size_t painted = 0;
    HDC nowhere; // takes what the exporter lets through
};

// A page for an exporter that chooses which objects it wants as pixels. Each such object reaches
// DrawViewImage as an opaque image of the page within the object's bounds, outside of any object's bracket.
// The members of a group that isn't chosen are asked for one by one.
#pragma once

#include "Platform/Host/Document/Views/PagePicture.h"

#include <functional>
#include <optional>
#include <unordered_map>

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
    void NotePlaces(const Object& object);
    void List(const Object& object);
    bool StandsElsewhere(const Object& object) const;
    void Draw(ObjectRef object, size_t end);
    void HandOn(PixelRect place, size_t end);
    std::optional<PixelAnchor> AnchorOf(const Object& object) const;
    PixelRect TouchedPixels(const Object& object) const;

    const Page& page;
    const ObjectImageRules rules;
    const double scale;
    const PixelRect area;
    std::vector<std::pair<ObjectRef, FixedRect>> places; // of all that may be shown
    PagePicture picture;                                 // of all that may be shown
    std::unordered_map<int32_t, size_t> ends;            // by object: how many of them make the page up to it
    HDC nowhere;                                         // takes what the exporter lets through
};

// A set of whole pixels, kept as rectangles.
#pragma once

#include "Platform/Windows/Gdi/Regions.h"
#include <vector>

struct pixman_region32;

namespace gdi {

inline bool IsEmpty(const RECT& r) {
    return r.left >= r.right || r.top >= r.bottom;
}
RECT Intersection(const RECT& a, const RECT& b);
RECT Moved(const RECT& r, int dx, int dy);
// Sizes may be negative. What no 32-bit number can hold stops at the largest.
RECT BoxAt(int x, int y, int width, int height);
// A box measured from the lowest row of a picture up, as one from its top down, and the other way round.
RECT Flipped(const RECT& box, int pictureHeight);

class Area {
public:
    Area();
    explicit Area(const RECT& rectangle);
    explicit Area(const std::vector<RECT>& rectangles);
    Area(const Area& other);
    Area(Area&& other) noexcept;
    Area& operator=(Area other) noexcept;
    ~Area();

    // RGN_COPY takes the other one.
    void Combine(const Area& other, int mode);
    void Move(int dx, int dy);

    bool Empty() const;
    RECT Box() const;
    int Complexity() const;
    bool Meets(const RECT& rectangle) const;
    friend bool operator==(const Area& a, const Area& b);

    // From top to bottom, and from left to right where they are level.
    std::vector<RECT> Rectangles() const;

private:
    pixman_region32* region;
};

} // namespace gdi

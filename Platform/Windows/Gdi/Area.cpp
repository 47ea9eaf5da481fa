#include "Platform/Windows/Gdi/Area.h"
#include <algorithm>
#include <pixman.h>
#include <utility>

namespace gdi {

// Areas end where coordinates do, so that sizes and moves of theirs stay in 32 bits.
constexpr int kLimit = 1 << 27;

static pixman_box32_t FromRect(const RECT& r) {
    const auto cut = [](int value) { return std::clamp(value, -kLimit, kLimit); };
    return {cut(r.left), cut(r.top), std::max(cut(r.left), cut(r.right)),
            std::max(cut(r.top), cut(r.bottom))};
}

static RECT ToRect(const pixman_box32_t& box) {
    return {box.x1, box.y1, box.x2, box.y2};
}

RECT Intersection(const RECT& a, const RECT& b) {
    const RECT common{std::max(a.left, b.left), std::max(a.top, b.top), std::min(a.right, b.right),
                      std::min(a.bottom, b.bottom)};
    return IsEmpty(common) ? RECT{} : common;
}

RECT Moved(const RECT& r, int dx, int dy) {
    return {r.left + dx, r.top + dy, r.right + dx, r.bottom + dy};
}

static int Sum(int64_t a, int64_t b) {
    return int(std::clamp<int64_t>(a + b, INT32_MIN, INT32_MAX));
}

RECT BoxAt(int x, int y, int width, int height) {
    return {x, y, Sum(x, width), Sum(y, height)};
}

RECT Flipped(const RECT& box, int pictureHeight) {
    return {box.left, Sum(pictureHeight, -int64_t(box.bottom)), box.right,
            Sum(pictureHeight, -int64_t(box.top))};
}

Area::Area() : region(new pixman_region32) {
    pixman_region32_init(region);
}

Area::Area(const RECT& rectangle) : region(new pixman_region32) {
    const pixman_box32_t box = FromRect(rectangle);
    pixman_region32_init_with_extents(region, &box);
}

Area::Area(const std::vector<RECT>& rectangles) : region(new pixman_region32) {
    std::vector<pixman_box32_t> boxes(rectangles.size());
    std::transform(rectangles.begin(), rectangles.end(), boxes.begin(), FromRect);
    pixman_region32_init_rects(region, boxes.data(), int(boxes.size()));
}

Area::Area(const Area& other) : Area() {
    pixman_region32_copy(region, other.region);
}

Area::Area(Area&& other) noexcept : region(std::exchange(other.region, nullptr)) {}

Area& Area::operator=(Area other) noexcept {
    std::swap(region, other.region);
    return *this;
}

Area::~Area() {
    if (region) pixman_region32_fini(region);
    delete region;
}

void Area::Combine(const Area& other, int mode) {
    switch (mode) {
    case RGN_AND:
        pixman_region32_intersect(region, region, other.region);
        break;
    case RGN_OR:
        pixman_region32_union(region, region, other.region);
        break;
    case RGN_XOR: {
        Area onlyThere = other;
        onlyThere.Combine(*this, RGN_DIFF);
        Combine(other, RGN_DIFF);
        Combine(onlyThere, RGN_OR);
        break;
    }
    case RGN_DIFF:
        pixman_region32_subtract(region, region, other.region);
        break;
    default:
        *this = other;
    }
}

void Area::Move(int dx, int dy) {
    pixman_region32_translate(region, std::clamp(dx, -kLimit, kLimit), std::clamp(dy, -kLimit, kLimit));
}

bool Area::Empty() const {
    return !pixman_region32_not_empty(region);
}

RECT Area::Box() const {
    return Empty() ? RECT{} : ToRect(*pixman_region32_extents(region));
}

int Area::Complexity() const {
    return Empty() ? NULLREGION : pixman_region32_n_rects(region) == 1 ? SIMPLEREGION : COMPLEXREGION;
}

bool Area::Meets(const RECT& rectangle) const {
    pixman_box32_t box = FromRect(rectangle);
    return pixman_region32_contains_rectangle(region, &box) != PIXMAN_REGION_OUT;
}

bool operator==(const Area& a, const Area& b) {
    return pixman_region32_equal(a.region, b.region);
}

std::vector<RECT> Area::Rectangles() const {
    int count = 0;
    const pixman_box32_t* const boxes = pixman_region32_rectangles(region, &count);
    std::vector<RECT> all(static_cast<size_t>(count));
    std::transform(boxes, boxes + count, all.begin(), ToRect);
    return all;
}

} // namespace gdi
